#pragma once

#include <QFrame>

class QCheckBox;
class QHBoxLayout;
class QLabel;

/// The heading of a group of fields, on a rule line. It starts with an accent mark, or with a check box when
/// the group folds or switches off.
class CGroupHeading : public QFrame
{
    Q_OBJECT
    Q_PROPERTY(QString text READ text WRITE setText)
    Q_PROPERTY(bool checkable READ isCheckable WRITE setCheckable)

public:
    explicit CGroupHeading(QWidget* parent = nullptr);
    explicit CGroupHeading(const QString& text, QWidget* parent = nullptr);

    QString text() const;
    void setText(const QString& text);
    bool isCheckable() const;
    void setCheckable(bool checkable);
    /// The box of a checkable heading; it carries the text then.
    QCheckBox* checkBox() const { return m_checkBox; }

    /// Puts a note or a button right behind the text, or with Qt::AlignRight at the end of the line.
    void addWidget(QWidget* widget, Qt::Alignment side = Qt::AlignLeft);

private:
    QHBoxLayout* m_layout;
    QLabel* m_mark;
    QLabel* m_title;
    QCheckBox* m_checkBox;
    int m_leftWidgets = 3; ///< how many stand before the free space
};
