#pragma once

#include <QLayout>

class QBoxLayout;

/// A row of a toolbar that wraps into a further line when it is too narrow. Items keep the size they ask for;
/// a stretch takes what is left of its line.
class CWrapLayout : public QLayout
{
    Q_OBJECT

public:
    explicit CWrapLayout(QWidget* parent = nullptr);
    ~CWrapLayout() override;

    /// Makes a row of a form wrap: all that it holds moves into a new CWrapLayout inside it.
    static void wrap(QBoxLayout* row);

    void addItem(QLayoutItem* item) override;
    int count() const override;
    QLayoutItem* itemAt(int index) const override;
    QLayoutItem* takeAt(int index) override;

    Qt::Orientations expandingDirections() const override;
    bool hasHeightForWidth() const override;
    int heightForWidth(int width) const override;
    QSize sizeHint() const override;
    QSize minimumSize() const override;
    void setGeometry(const QRect& rect) override;

private:
    struct Line {
        QList<QLayoutItem*> items;
        QSize size{0, 0};
        int stretches = 0;
    };
    QList<Line> linesFor(int width) const;

    QList<QLayoutItem*> m_items;
};
