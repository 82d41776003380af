#pragma once

#include <QFrame>
#include <QGridLayout>

/// One titled panel of the gallery: rows of controls, one column per state.
class Card : public QFrame
{
    Q_OBJECT

public:
    explicit Card(const QString& title);

    /// The states a control can be shown in; Normal stays a live control, the others are pictures of it.
    enum State { Normal, Hover, Pressed, Focus, Disabled };

    void addStates(const QStringList& captions, int nameWidth, int stateWidth);
    /// Puts a widget into the column of the row, counted from 0.
    void add(QWidget* widget, int row, int column);
    void addCaption(const QString& text, int row);

    /// The widget as it looks in the state; takes the widget. The mouse is over the part, if one is given.
    static QWidget* inState(QWidget* widget, State state, QWidget* mousePart = nullptr);

    QGridLayout* grid() const { return m_grid; }

private:
    QGridLayout* m_grid;
};
