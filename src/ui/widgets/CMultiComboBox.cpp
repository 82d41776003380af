/*
 * Lets the user choose several device types from a popup of check rows and shows each choice as a
 * chip in the box. Rows and chips share an id: m_rows finds the row, and m_chips holds the current
 * choice. A click on a row adds or removes its chip, and closing a chip unchecks its row. After a
 * change SetTextState() shows "All" if no chip is left, and ShowText() fits the least width to the
 * chips.
 */
#include "CMultiComboBox.h"

#include "CCustomText.h"
#include "CMultiListWidget.h"
#include "CustomCheck.h"

#include <QApplication>
#include <QFrame>
#include <QHBoxLayout>
#include <QKeyEvent>
#include <QLabel>
#include <QListWidget>
#include <QMouseEvent>
#include <QPushButton>

namespace
{
constexpr int BoxWidth = 220;
constexpr int BoxHeight = 32;
constexpr int BoxMargins = 34; ///< all beside the chips
constexpr int RowHeight = 31;
constexpr int RowEndGap = 10;
constexpr int LeastChipWidth = 54; ///< where there is no room, a long name keeps its first letters
} // namespace

CMultiComboBox::CMultiComboBox(QWidget* parent)
    : QWidget(parent), m_chipLayout(new QHBoxLayout), m_popup(new CMultiListWidget(this))
{
    setObjectName(QStringLiteral("CMultiComboBoxClass"));
    setFixedHeight(BoxHeight);
    setMinimumWidth(BoxWidth);
    setSizePolicy(QSizePolicy::Maximum, QSizePolicy::Fixed); // as wide as its chips, where there is room
    m_frame = new QFrame(this);
    m_frame->setObjectName(QStringLiteral("MultiComFrame"));
    m_frame->setFocusPolicy(Qt::TabFocus);
    auto* outer = new QHBoxLayout(this);
    outer->setContentsMargins(0, 0, 0, 0);
    outer->addWidget(m_frame);

    m_allLabel = new QLabel(tr("All"), m_frame);
    m_allLabel->setFixedHeight(24);
    m_allLabel->setStyleSheet(QStringLiteral("QLabel{font-size:12px;}"));
    auto* dropBtn = new QPushButton(m_frame);
    dropBtn->setObjectName(QStringLiteral("btnMultiCom"));
    dropBtn->setFixedSize(20, 20);
    dropBtn->setFocusPolicy(Qt::NoFocus);

    auto* row = new QHBoxLayout(m_frame);
    row->setContentsMargins(0, 0, 0, 0);
    row->setSpacing(3);
    row->addSpacing(5);
    row->addLayout(m_chipLayout);
    row->addWidget(m_allLabel);
    row->addStretch();
    row->addWidget(dropBtn);
    m_chipLayout->setSpacing(2);

    // The flags make the popup a window of its own, but this widget stays its parent, which
    // CMultiListWidget needs to recognise a press on the box.
    m_popup->setWindowFlags(Qt::Popup | Qt::FramelessWindowHint | Qt::NoDropShadowWindowHint);
    m_popup->hide();
    connect(dropBtn, &QPushButton::clicked, this, &CMultiComboBox::OnBtnClicked);
}

CMultiComboBox::~CMultiComboBox() = default;

void CMultiComboBox::addItem(int id, const QString& text)
{
    auto* check = new CustomCheck(id, text, this);
    m_rows.insert(id, check);
    connect(check, qOverload<bool, int, const QString&>(&CustomCheck::clicked), this,
            &CMultiComboBox::OnCheckClicked);
    auto* item = new QListWidgetItem(m_popup->list());
    item->setData(Qt::UserRole, id);
    // The same height is used in OnBtnClicked() to work out how high the popup must be.
    item->setSizeHint(QSize(0, RowHeight));
    m_popup->list()->setItemWidget(item, check);
}

void CMultiComboBox::setFilterCondition(const stFilterCondition& condition)
{
    // Not removeChip(), which would emit sigCancelClicked for each chip.
    clearChips();
    SetAllCheckState(false);
    const struct {
        bool chosen;
        QString text;
    } types[] = {{condition.m_bIpc, QStringLiteral("IPC")},
                 {condition.m_bNvr, QStringLiteral("NVR")},
                 {condition.m_bDisplayControl, tr("Display Control")},
                 {condition.m_bDoorStation, tr("Access Control/Door Station")},
                 {condition.m_bIndoorStation, tr("Indoor Station")},
                 {condition.m_bOthers, tr("Others")}};
    // The id is the place in the table above, counted for types that are not chosen too: NVR is 1
    // and Others is 5. The rows have to be added with the same ids, or the wrong ones get checked.
    int id = 0;
    for (const auto& type : types) {
        if (type.chosen) {
            addChip(id, type.text);
            SetSelCheckState(id, true);
        }
        ++id;
    }
    SetTextState();
    ShowText();
}

void CMultiComboBox::OnBtnClicked()
{
    // The same call opens and closes the popup.
    if (m_popup->isVisible()) {
        m_popup->hide();
        return;
    }
    QListWidget* list = m_popup->list();
    // The style can give the list a border, so it is applied before the margins are read.
    list->ensurePolished();
    const QMargins frame = list->contentsMargins();
    int width = BoxWidth;
    // The widest row decides, but never less than the box's least width: a row of 230 gives 240,
    // one of 150 leaves 220. Six rows make a height of 186 plus the margins.
    for (const CustomCheck* row : qAsConst(m_rows))
        width = qMax(width, row->sizeHint().width() + RowEndGap);
    m_popup->setFixedSize(width, list->count() * RowHeight + frame.top() + frame.bottom());
    m_popup->move(mapToGlobal(QPoint(0, height())));
    m_popup->show();
    m_popup->raise();
    // The popup takes the mouse without telling the frame, which would stay in its hover look.
    QEvent leave(QEvent::Leave);
    QApplication::sendEvent(m_frame, &leave);
    if (QWidget* first = list->itemWidget(list->item(0)))
        first->setFocus();
}

void CMultiComboBox::OnCheckClicked(bool checked, int id, const QString& text)
{
    // Unchecking runs through removeChip(), so sigCancelClicked goes out before sigCheckClicked.
    if (!checked)
        removeChip(id);
    else if (!m_chips.contains(id))
        addChip(id, text);
    SetTextState();
    ShowText();
    emit sigCheckClicked();
}

void CMultiComboBox::OnTextClosed(int id, const QString&)
{
    removeChip(id);
    SetSelCheckState(id, false);
    SetTextState();
    ShowText();
}

void CMultiComboBox::OnClearText()
{
    clearChips();
    // The list owns the row widgets and drops them when it is cleared, so the pointers to them
    // must go as well.
    m_rows.clear();
    m_popup->list()->clear();
    SetTextState();
}

void CMultiComboBox::SetAllCheckState(bool checked)
{
    for (CustomCheck* row : qAsConst(m_rows))
        row->setChecked(checked);
}

void CMultiComboBox::SetSelCheckState(int id, bool checked)
{
    // An id without a row gives null and is passed over.
    if (CustomCheck* row = m_rows.value(id))
        row->setChecked(checked);
}

void CMultiComboBox::SetTextState()
{
    m_allLabel->setVisible(m_chips.isEmpty());
}

void CMultiComboBox::ShowText()
{
    int least = BoxMargins;
    // Each chip may shrink to 54, or to its own width if that is less. Five long names need 34 + 5
    // * (54 + 2) = 314; chips of 80, 40 and 90 need 188, so the box keeps its 220.
    for (CCustomText* chip : qAsConst(m_chips)) {
        chip->show();
        chip->setMinimumWidth(qMin(chip->sizeHint().width(), LeastChipWidth));
        least += chip->minimumWidth() + m_chipLayout->spacing();
    }
    setMinimumWidth(qMax(BoxWidth, least));
}

void CMultiComboBox::mousePressEvent(QMouseEvent*)
{
    // Presses that no child widget takes arrive here, so the whole box works like the drop button.
    OnBtnClicked();
}

void CMultiComboBox::keyPressEvent(QKeyEvent* event)
{
    // The frame has the keyboard focus and leaves its keys to this widget.
    if (event->key() == Qt::Key_Space || event->key() == Qt::Key_Down)
        OnBtnClicked();
    else
        QWidget::keyPressEvent(event);
}

void CMultiComboBox::addChip(int id, const QString& text)
{
    auto* chip = new CCustomText(id, text, m_frame);
    connect(chip, &CCustomText::closebtn, this, &CMultiComboBox::OnTextClosed);
    m_chips.insert(id, chip);
    m_chipLayout->addWidget(chip);
}

void CMultiComboBox::removeChip(int id)
{
    // The chip's own button can be what removes it, so it has to live until that click is over.
    if (CCustomText* chip = m_chips.take(id)) {
        chip->hide();
        chip->deleteLater();
    }
    // The chip has left m_chips by now, so a receiver that calls getSelectedMap() sees the new
    // choice.
    emit sigCancelClicked();
}

void CMultiComboBox::clearChips()
{
    for (CCustomText* chip : qAsConst(m_chips)) {
        // Deletion waits for the event loop; hiding takes the chip out of sight and out of the
        // layout's reckoning at once.
        chip->hide();
        chip->deleteLater();
    }
    m_chips.clear();
}

#include "moc_CMultiComboBox.cpp"
