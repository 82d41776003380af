#pragma once

#include <QComboBox>

class QCheckBox;
class QLineEdit;
class QListWidget;

/// Combo box with check rows under a search row; the checked texts show joined by ";".
/// A row with the text "All" comes first and stands for all others. No page shows it.
class MultiSelectComboBox : public QComboBox
{
    Q_OBJECT

public:
    explicit MultiSelectComboBox(QWidget* parent = nullptr);

    void addItem(const QString& text, const QVariant& userData = QVariant());
    void addItems(const QStringList& texts);
    void clearItems();
    int itemCount() const;

    void setItemChecked(int row, bool checked);
    void setAllChecked(bool checked);
    void uncheckAll();
    void resetSelection();
    void checkItemsInText(const QString& text);
    void checkItemByText(const QString& text);
    void checkItemsInList(const QStringList& texts);

    QStringList currentTextList() const;
    QList<bool> currentSelection() const;

    void setSearchPlaceholderText(const QString& text);
    void setDisplayPlaceholderText(const QString& text);
    void setSearchBarHidden(bool hidden);

    void hidePopup() override;

signals:
    void selectionChange(const QList<bool>& checked);

public slots:
    void stateChange(int state);
    void onSearch(const QString& text);
    void slotItemClicked(int row);
    void slotPopupCtrl();

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;
    void wheelEvent(QWheelEvent* event) override;

private:
    void addSearchRow();
    QCheckBox* checkBox(int row) const;

    QListWidget* m_list;
    QLineEdit* m_display;
    QLineEdit* m_search;
    bool m_searchHidden = true;
    bool m_popupAllowed = true; ///< false between a click that closed the list and its release
};
