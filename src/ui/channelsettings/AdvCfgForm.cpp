/*
 * Builds what surrounds the settings pages: the menu on the left, then the channel row, the page
 * stack and the button bar, and a wait overlay for the whole dialog. The pages come later through
 * addPage(), which also moves the bar's buttons back to the end of the Tab order. One
 * ADV_MENU_TYPE_E value ties a page together, as the id of its menu button and as its key in
 * m_pages.
 */
#include "AdvCfgForm.h"

#include "widgets/CResultBanner.h"
#include "widgets/CustomBaseComboBox.h"
#include "widgets/Fields.h"
#include "widgets/FormGrid.h"
#include "widgets/TextRoom.h"
#include "widgets/WaitWidget.h"

#include <QBoxLayout>
#include <QButtonGroup>
#include <QLineEdit>
#include <QPushButton>
#include <QScrollArea>
#include <QStackedWidget>

/// What the dialog has beside the buttons of its pages.
static constexpr int PageWidth = 1058;

AdvCfgForm::AdvCfgForm(QWidget* dialog)
{
    // Widgets join the dialog in the order in which the Tab key is to visit them.
    auto* layout = new QHBoxLayout(dialog);
    layout->setContentsMargins(0, 32, 0, 0);
    layout->setSpacing(0);
    layout->addWidget(makeMenu(dialog));
    auto* right = new QVBoxLayout;
    layout->addLayout(right, 1);
    right->addWidget(makeChannelRow());
    m_stack = named<QStackedWidget>("oFunctionWgt");
    right->addWidget(m_stack, 1);
    right->addWidget(makeButtonBar());

    overlay = new WaitWidget(false, false, true, false);
    overlay->setParentWidget(dialog);
}

QWidget* AdvCfgForm::makeMenu(QWidget* dialog)
{
    auto* menu = named<QFrame>("oBasicCfgMenu");
    menu->setFixedWidth(142);
    auto* column = new QVBoxLayout(menu);
    column->setContentsMargins(0, 0, 0, 0);
    column->setSpacing(0);
    pageButtons = new QButtonGroup(dialog);
    // The order here is the order from top to bottom. The type becomes the button's id, so
    // idClicked() hands the dialog the page type.
    const QPair<ADV_MENU_TYPE_E, QString> entries[] = {
        {ADV_MENU_IMAGE, tr("Image")},
        {ADV_MENU_ENCODING, tr("Encoding")},
        {ADV_MENU_OSD, tr("OSD")},
        {ADV_MENU_AUDIO, tr("Audio")},
        {ADV_MENU_MOTION, tr("Motion Detection")},
        {ADV_MENU_SERVER, tr("Intelligent Server")},
    };
    for (const auto& [type, text] : entries) {
        QPushButton* button = makeButton("oCfgBtn", text);
        button->setFixedHeight(36);
        button->setCheckable(true);
        pageButtons->addButton(button, type);
        column->addWidget(button);
    }
    column->addStretch();
    tipWithOwnTexts(menu);
    widenForPageButtons(menu);
    // Comes after widenForPageButtons(), so that a menu width changed there counts. With the 142
    // set above, the dialog is 1058 + 142 = 1200 wide.
    dialog->setFixedSize(PageWidth + menu->minimumWidth(), 660);
    return menu;
}

QWidget* AdvCfgForm::makeChannelRow()
{
    oChannelFrame = named<QFrame>("oChannelFrame");
    oChannelFrame->setFixedHeight(50);
    auto* row = new QHBoxLayout(oChannelFrame);
    row->setContentsMargins(FormGrid::SideMargin, 0, FormGrid::SideMargin, 0);
    row->setSpacing(FormGrid::BlockGap);
    // Returns the block around label and field, so that a caller can hide both at once, as the
    // dialog does with oNameFrame.
    const auto addBlock = [row](const QString& label, QWidget* field) {
        auto* block = new QWidget;
        block->setFixedSize(FormGrid::BlockWidth, FormGrid::FieldHeight);
        FormGrid::addField(FormGrid::make(1, block), 0, 0, label, field);
        row->addWidget(block);
        return block;
    };
    oIDCmb = makeField<CustomBaseComboBox>("oIDCmb");
    addBlock(tr("Current Channel"), oIDCmb);
    oNameEdt = makeField<QLineEdit>("oNameEdt");
    oNameFrame = addBlock(tr("Channel Name"), oNameEdt);
    oNameFrame->setObjectName("oNameFrame");
    row->addStretch();
    return oChannelFrame;
}

QWidget* AdvCfgForm::makeButtonBar()
{
    // The leading :: picks the free function; without it this method would call itself.
    QFrame* bar = ::makeButtonBar();
    auto* row = static_cast<QHBoxLayout*>(bar->layout());
    banner = named<CResultBanner>("oReportFrame");
    banner->setDuration(2000);
    row->addWidget(banner, 1);
    row->addWidget(oCopyBtn = makeButton("oCopyBtn", tr("Copy To")));
    row->addWidget(oGetParBtn = makeButton("oGetParBtn", tr("Get Configuration")));
    row->addWidget(oRedefaultBtn = makeButton("oRedefaultBtn", tr("Restore Default")));
    row->addWidget(oSaveBtn = makeButton("oSaveBtn", tr("Save")));
    tipWithOwnTexts(bar);
    return bar;
}

void AdvCfgForm::addPage(ADV_MENU_TYPE_E type, QWidget* page)
{
    QScrollArea* area = makeScrollArea(page);
    keepWheelForScrolling(page);
    m_stack->addWidget(area);
    m_pages.insert(type, area);

    // The page has joined the dialog after the button bar, but the keyboard is to reach it before.
    QWidget* last = oCopyBtn->window()->previousInFocusChain();
    // The focus chain is a ring, so the window's predecessor is its last widget. Widgets that take
    // no focus, or pass it to a proxy, are skipped to find a real Tab stop.
    while (last->focusPolicy() == Qt::NoFocus || last->focusProxy())
        last = last->previousInFocusChain();
    for (QPushButton* button : {oCopyBtn, oGetParBtn, oRedefaultBtn, oSaveBtn}) {
        QWidget::setTabOrder(last, button);
        last = button;
    }
}

void AdvCfgForm::showPage(ADV_MENU_TYPE_E type)
{
    // Checking a button from code does not emit idClicked(), so this does not lead back into the
    // dialog's handler.
    pageButtons->button(type)->setChecked(true);
    QWidget* const page = m_pages.value(type);
    // Compared before the switch, since the two are equal afterwards. Showing the same page again
    // keeps its result.
    if (m_stack->currentWidget() != page)
        banner->clear(); // the last result was that of another page
    m_stack->setCurrentWidget(page);
}

void AdvCfgForm::setOffered(ADV_MENU_TYPE_E type, bool offered)
{
    // Hides the button alone: the page stays in the stack, and showPage() can still show it.
    pageButtons->button(type)->setVisible(offered);
}
