#pragma once

#include "configure/ImageRules.h"

#include <QWidget>

class QComboBox;

/// The cell that chooses the type of a scene. For "Custom" it takes a name of the user's in its place.
class CCustomSceneContent : public QWidget
{
    Q_OBJECT

public:
    CCustomSceneContent();

    void fillSceneTypes(const ImageRules::Choices& types);
    void setScene(int type, const QString& customName);
    /// Nothing while the template has a type that the box doesn't offer.
    std::optional<int> type() const { return m_type; }
    /// What was typed last, or else the text of the type that was chosen last.
    QString customName() const { return m_strText; }

signals:
    void pressed();

public slots:
    void onContentIDChanged(int index);
    void onContentEdited();

protected:
    void mousePressEvent(QMouseEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;

private:
    bool isItemText(const QString& text) const;
    void showText(const QString& text);

    QComboBox* m_combo;
    std::optional<int> m_type; ///< the box itself has no current item while it takes a name
    QString m_strText;
};
