#pragma once

#include "model/Records.h"

#include <QHash>
#include <QMap>
#include <QWidget>

class CCustomText;
class CMultiListWidget;
class CustomCheck;
class QFrame;
class QHBoxLayout;
class QLabel;

/// Device-type selector of the filter bar: the chosen types stand in the box as chips, a popup offers all.
class CMultiComboBox : public QWidget
{
    Q_OBJECT

public:
    explicit CMultiComboBox(QWidget* parent = nullptr);
    ~CMultiComboBox() override;

    void addItem(int id, const QString& text);
    /// The chosen types, id to chip.
    QMap<int, CCustomText*> getSelectedMap() const { return m_chips; }
    /// Shows a saved condition without emitting a signal.
    void setFilterCondition(const stFilterCondition& condition);

signals:
    /// The user checked or unchecked a row.
    void sigCheckClicked();
    /// The user removed a chip.
    void sigCancelClicked();

public slots:
    void OnBtnClicked();
    void OnCheckClicked(bool checked, int id, const QString& text);
    void OnTextClosed(int id, const QString& text);
    /// Empties the box and its list.
    void OnClearText();
    void SetAllCheckState(bool checked);
    void SetSelCheckState(int id, bool checked);
    void SetTextState();
    void ShowText();

protected:
    void mousePressEvent(QMouseEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;

private:
    void addChip(int id, const QString& text);
    void removeChip(int id);
    void clearChips();

    QHash<int, CustomCheck*> m_rows;
    QMap<int, CCustomText*> m_chips; ///< in the order in which they are shown
    QFrame* m_frame;
    QHBoxLayout* m_chipLayout;
    QLabel* m_allLabel;
    CMultiListWidget* m_popup;
};
