#pragma once

#include "widgets/FormGrid.h"

#include <QList>
#include <QString>

#include <cstdint>
#include <functional>

class QComboBox;
class QDateTimeEdit;
class QFrame;
class QPushButton;
class QScrollArea;
class QVBoxLayout;

// What the forms of the channel settings and their motion pages are made of.

template <class Widget>
Widget* named(const QString& name)
{
    auto* widget = new Widget;
    widget->setObjectName(name);
    return widget;
}

/// A field in the size of the form grid.
template <class Widget>
Widget* makeField(const QString& name, int width = FormGrid::FieldWidth)
{
    auto* field = named<Widget>(name);
    field->setFixedSize(width, FormGrid::FieldHeight);
    return field;
}

/// A combo box whose open list shows the entry under the mouse as a tooltip.
QComboBox* makeCombo(const QString& name);
/// Return in a field doesn't press it.
QPushButton* makeButton(const QString& name, const QString& text);
/// An empty button bar with its row.
QFrame* makeButtonBar();
QScrollArea* makeScrollArea(QWidget* content);
/// The wheel scrolls the page. A box or slider that passes under the mouse changes only if it has the focus.
void keepWheelForScrolling(const QWidget* page);
/// Lets a date or time be typed as it is shown. The edit goes on to the next part by itself after a full one,
/// and a separator that is typed then would take it one part too far.
void acceptTypedSeparators(QDateTimeEdit* edit);
/// The layout of a page, with its margins.
QVBoxLayout* makePageLayout(QWidget* page);
/// A number with the label of its range behind it.
QWidget* withRange(QWidget* edit, QWidget* rangeLabel);
/// Gives the labels and buttons in it their own texts as tooltips: a translation may not fit their width.
void tipWithOwnTexts(const QWidget* form);

// Combo boxes carry the device's codes as item data.

/// Replaces the items; none is current afterwards.
void fillCodes(QComboBox* combo, const QList<uint32_t>& codes,
               const std::function<QString(uint32_t)>& textOf);
/// Leaves the box without a current item when it doesn't list the code.
void selectCode(QComboBox* combo, uint32_t code);
/// A box without a current item leaves the field as it is: the device's value may be one that it doesn't
/// list.
void takeCode(const QComboBox* combo, uint32_t& field);
