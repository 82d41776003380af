/*
 * Builds a configuration dialog with a menu at the left, the network page beside it and a button
 * bar below the page. The three parts come from helpers of their own and meet in the grid of the
 * dialog. Nothing is connected: the menu entries do not switch pages and the buttons do nothing,
 * as just the look is wanted. The dialog is returned without a parent and not shown here.
 */
#include "Cards.h"

#include "widgets/CustomBaseComboBox.h"
#include "widgets/DialogEx.h"
#include "widgets/IpWidget.h"

#include <QGridLayout>
#include <QIcon>
#include <QLabel>
#include <QPushButton>

namespace
{
QFrame* sideMenu()
{
    auto* menu = new QFrame;
    menu->setObjectName("oBasicCfgMenu");
    menu->setFixedWidth(142);
    auto* layout = new QVBoxLayout(menu);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(0);
    for (const char* name :
         {"Device Name", "Time", "DST", "Network", "DNS", "Port", "VRP", "SNMP", "ONVIF"}) {
        auto* button = new QPushButton(name);
        button->setObjectName("oCfgBtn");
        button->setFixedHeight(36);
        button->setCheckable(true);
        // Works only after setCheckable, since a button that is not checkable ignores it. The
        // entry has to match the page built by networkPage. The text is compared as a QString,
        // because == on name would compare pointers.
        button->setChecked(button->text() == "Network");
        layout->addWidget(button);
    }
    // Nine buttons of 36 take 324, and the stretch fills the rest of the height.
    layout->addStretch();
    return menu;
}

QComboBox* combo(const QString& text, bool enabled)
{
    auto* box = new CustomBaseComboBox;
    box->addItem(text);
    box->setFixedSize(160, 30);
    box->setEnabled(enabled);
    return box;
}

IpWidget* address(const QString& text)
{
    auto* widget = new IpWidget;
    widget->setText(text);
    widget->setFixedSize(160, 30);
    return widget;
}

QWidget* networkPage()
{
    auto* page = new QWidget;
    auto* grid = new QGridLayout(page);
    grid->setContentsMargins(30, 20, 30, 20);
    grid->setHorizontalSpacing(24);
    grid->setVerticalSpacing(12);
    const QList<QPair<QString, QWidget*>> fields{{"IP Obtain Mode", combo("Static IP Address", true)},
                                                 {"IP Address", address("192.168.1.42")},
                                                 {"Subnet Mask", address("255.255.255.0")},
                                                 {"Gateway", address("192.168.1.1")}};
    for (int row = 0; row < fields.size(); ++row) {
        grid->addWidget(new QLabel(fields[row].first), row, 0);
        grid->addWidget(fields[row].second, row, 1);
    }
    // A second pair of columns beside the first field; its combo box is disabled to show that look
    // too.
    grid->addWidget(new QLabel("Port Type"), 0, 2);
    grid->addWidget(combo("Copper Port", false), 0, 3);
    // An empty row 4 and an empty column 4 take the spare room and keep the fields at the top
    // left.
    grid->setRowStretch(fields.size(), 1);
    grid->setColumnStretch(4, 1);
    return page;
}

QFrame* buttonBar()
{
    auto* bar = new QFrame;
    bar->setObjectName("oBottomFrm");
    auto* layout = new QHBoxLayout(bar);
    layout->setContentsMargins(10, 10, 14, 8);
    layout->setSpacing(10);
    layout->addStretch();
    for (const char* name : {"oSaveBtn", "oCancelBtn"}) {
        // The count tells which button is being made: with just the stretch in the layout it is 1
        // and gives "Save", for the second button it is 2 and gives "Close".
        auto* button = new QPushButton(layout->count() == 1 ? "Save" : "Close");
        button->setObjectName(name);
        button->setFixedSize(80, 30);
        layout->addWidget(button);
    }
    return bar;
}
} // namespace

QWidget* sidePagesDialog()
{
    auto* dialog = new DialogEx;
    dialog->setResizable(false);
    dialog->setWindowTitle("Basic Configuration (192.168.1.42)");
    dialog->setMinimumSize(818, 438);
    auto* layout = new QGridLayout(dialog);
    layout->setContentsMargins(0, 30, 0, 0);
    layout->setSpacing(0);
    // The menu spans both rows, so the button bar starts to the right of it.
    layout->addWidget(sideMenu(), 0, 0, 2, 1);
    layout->addWidget(networkPage(), 0, 1);
    layout->addWidget(buttonBar(), 1, 1);
    // Spare room goes to the cell of the page; the menu keeps its width and the bar its height.
    layout->setRowStretch(0, 1);
    layout->setColumnStretch(1, 1);
    return dialog;
}
