/*
 * Puts a button inside a line edit and reports when the left mouse button goes down and up on it.
 * Showing the password is up to the receiver of the signal.
 */
#include "CPswdBtn.h"

#include <QHBoxLayout>
#include <QLineEdit>
#include <QMouseEvent>

CPswdBtn::CPswdBtn(QLineEdit* edit, QWidget* parent) : QPushButton(parent)
{
    setFixedSize(24, 24);
    setStyleSheet(QStringLiteral("border:none"));
    setFocusPolicy(Qt::NoFocus);
    setCursor(Qt::PointingHandCursor);

    auto* layout = new QHBoxLayout;
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addStretch();
    layout->addWidget(this);
    // This makes the button a child of the edit, in place of the parent passed in.
    edit->setLayout(layout);
    edit->setTextMargins(0, 1, width(), 1);
}

void CPswdBtn::setFramedStyle()
{
    setFixedSize(30, 18);
    setStyleSheet(QStringLiteral("border:1px solid #000000"));
}

void CPswdBtn::mousePressEvent(QMouseEvent* event)
{
    // The base class is not called, so a press leads to no clicked().
    if (event->button() == Qt::LeftButton)
        emit sigMouseLeftBtnPress(true);
}

void CPswdBtn::mouseReleaseEvent(QMouseEvent* event)
{
    if (event->button() == Qt::LeftButton)
        emit sigMouseLeftBtnPress(false);
}

#include "moc_CPswdBtn.cpp"
