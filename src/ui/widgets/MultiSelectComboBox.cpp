/*
 * Puts check boxes into the list of a combo box and shows the ticked texts in its read-only edit.
 * Row 0 holds the search edit and the check boxes follow from row 1, so row numbers here count the
 * search row. Each change of a box goes through stateChange(), which matches the "All" row with
 * the others, rewrites the display and emits selectionChange(). A click on the display reaches the
 * popup through eventFilter(), and hidePopup() decides whether the next release may open it again.
 */
#include "MultiSelectComboBox.h"

#include <QCheckBox>
#include <QLineEdit>
#include <QListWidget>
#include <QMouseEvent>
#include <QSignalBlocker>
#include <QVBoxLayout>
#include <QWheelEvent>

namespace
{
constexpr int SearchRow = 0;
constexpr int AllRow = 1;
} // namespace

MultiSelectComboBox::MultiSelectComboBox(QWidget* parent)
    : QComboBox(parent), m_list(new QListWidget), m_display(new QLineEdit), m_search(new QLineEdit(this))
{
    m_search->setPlaceholderText(tr("Search"));
    m_search->setClearButtonEnabled(true);
    connect(m_search, &QLineEdit::textChanged, this, &MultiSelectComboBox::onSearch);
    addSearchRow();

    m_display->setReadOnly(true);
    m_display->setContextMenuPolicy(Qt::NoContextMenu);
    m_display->installEventFilter(this);
    m_display->setStyleSheet(QStringLiteral("QLineEdit:disabled{background:rgb(233,233,233);}"));

    // QComboBox wants the model of a convenience view such as QListWidget set before the view
    // itself.
    setModel(m_list->model());
    setView(m_list);
    setLineEdit(m_display);
    connect(this, qOverload<int>(&QComboBox::activated), this, &MultiSelectComboBox::slotItemClicked);
}

void MultiSelectComboBox::addSearchRow()
{
    // The list deletes the widget of a removed row; the search edit only lodges in it.
    auto* holder = new QWidget;
    auto* layout = new QVBoxLayout(holder);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addWidget(m_search);
    auto* item = new QListWidgetItem(m_list);
    item->setSizeHint(m_search->sizeHint());
    m_list->setItemWidget(item, holder);
}

QCheckBox* MultiSelectComboBox::checkBox(int row) const
{
    // The search row gives null here, so callers that may be handed row 0 have to test the result;
    // loops from AllRow on don't.
    return row > SearchRow ? qobject_cast<QCheckBox*>(m_list->itemWidget(m_list->item(row))) : nullptr;
}

void MultiSelectComboBox::addItem(const QString& text, const QVariant& userData)
{
    auto* item = new QListWidgetItem(m_list, userData.toInt());
    auto* box = new QCheckBox(text, this);
    m_list->setItemWidget(item, box);
    connect(box, &QCheckBox::stateChanged, this, &MultiSelectComboBox::stateChange);
}

void MultiSelectComboBox::addItems(const QStringList& texts)
{
    for (const QString& text : texts)
        addItem(text);
}

void MultiSelectComboBox::clearItems()
{
    m_display->clear();
    // Taken out of its holder first, or clear() would delete the search edit together with the
    // row.
    m_search->setParent(this);
    m_list->clear();
    addSearchRow();
    m_search->setPlaceholderText(tr("Search........."));
    // The row is new and starts visible, so the hidden state has to be set again.
    m_list->setRowHidden(SearchRow, m_searchHidden);
}

int MultiSelectComboBox::itemCount() const
{
    return qMax(m_list->count() - 1, 0);
}

void MultiSelectComboBox::setItemChecked(int row, bool checked)
{
    QCheckBox* box = checkBox(row);
    if (!box)
        return;
    if (box->text() == tr("All"))
        setAllChecked(checked);
    else
        box->setChecked(checked);
}

void MultiSelectComboBox::setAllChecked(bool checked)
{
    // Each box that really changes runs stateChange(). Ticking "All" in row 1 sets the others
    // quietly, so the rest of the loop then changes nothing and sends no more signals.
    for (int row = AllRow; row < m_list->count(); ++row)
        checkBox(row)->setChecked(checked);
}

void MultiSelectComboBox::uncheckAll()
{
    setAllChecked(false);
}

void MultiSelectComboBox::resetSelection()
{
    // Cleared by hand, because unticking rewrites the display only if some box was ticked.
    m_display->clear();
    uncheckAll();
}

void MultiSelectComboBox::checkItemsInText(const QString& text)
{
    for (int row = AllRow; row < m_list->count(); ++row) {
        // The row's text may stand anywhere in the given text, so "Port 12" also ticks a row "Port
        // 1". Rows that don't match keep their tick.
        if (text.contains(checkBox(row)->text(), Qt::CaseInsensitive))
            checkBox(row)->setChecked(true);
    }
}

void MultiSelectComboBox::checkItemByText(const QString& text)
{
    checkItemsInList({text});
}

void MultiSelectComboBox::checkItemsInList(const QStringList& texts)
{
    for (int row = AllRow; row < m_list->count(); ++row) {
        // Unlike checkItemsInText(), this compares whole texts and minds upper and lower case.
        if (texts.contains(checkBox(row)->text()))
            checkBox(row)->setChecked(true);
    }
}

QStringList MultiSelectComboBox::currentTextList() const
{
    // Splitting an empty string would give a list with one empty text.
    return m_display->text().isEmpty() ? QStringList() : m_display->text().split(QLatin1Char(';'));
}

QList<bool> MultiSelectComboBox::currentSelection() const
{
    QList<bool> checked;
    for (int row = AllRow; row < m_list->count(); ++row)
        checked.append(checkBox(row)->isChecked());
    return checked;
}

void MultiSelectComboBox::setSearchPlaceholderText(const QString& text)
{
    m_search->setPlaceholderText(text);
}

void MultiSelectComboBox::setDisplayPlaceholderText(const QString& text)
{
    m_display->setPlaceholderText(text);
}

void MultiSelectComboBox::setSearchBarHidden(bool hidden)
{
    m_searchHidden = hidden;
    m_list->setRowHidden(SearchRow, hidden);
}

void MultiSelectComboBox::stateChange(int state)
{
    // The box is known only as the sender of the signal, so a direct call does nothing.
    const auto* changed = qobject_cast<QCheckBox*>(sender());
    if (!changed)
        return;
    const auto setQuietly = [this](int row, bool checked) {
        // Without the blocker each row set here would enter stateChange() again and emit a
        // selection that is only half updated.
        const QSignalBlocker blocker(checkBox(row));
        checkBox(row)->setChecked(checked);
    };
    const int firstOther = AllRow + 1;
    if (changed->text() == tr("All")) {
        for (int row = firstOther; row < m_list->count(); ++row)
            setQuietly(row, state == Qt::Checked);
    } else if (checkBox(AllRow)->text() == tr("All")) {
        // With the rows "All", "A" and "B" and "A" ticked, ticking "B" ticks "All" as well, and
        // the display reads "All;A;B". Unticking "A" then leaves "B".
        bool all = true;
        for (int row = firstOther; row < m_list->count() && all; ++row)
            all = checkBox(row)->isChecked();
        setQuietly(AllRow, all);
    }

    QStringList texts;
    for (int row = AllRow; row < m_list->count(); ++row) {
        if (checkBox(row)->isChecked())
            texts.append(checkBox(row)->text());
    }
    m_display->setText(texts.join(QLatin1Char(';')));
    m_display->setToolTip(m_display->text());
    emit selectionChange(currentSelection());
}

void MultiSelectComboBox::onSearch(const QString& text)
{
    // An empty search text is contained in every text, so it brings all rows back.
    for (int row = AllRow; row < m_list->count(); ++row)
        m_list->setRowHidden(row, !checkBox(row)->text().contains(text, Qt::CaseInsensitive));
}

void MultiSelectComboBox::slotItemClicked(int row)
{
    if (QCheckBox* box = checkBox(row))
        setItemChecked(row, !box->isChecked());
}

void MultiSelectComboBox::slotPopupCtrl()
{
    if (m_popupAllowed)
        showPopup();
    else
        m_popupAllowed = true;
}

void MultiSelectComboBox::hidePopup()
{
    // The press that closes the list over the display is followed by a release there. That release
    // finds the flag false and only sets it again; otherwise the list would reopen at once.
    m_popupAllowed = !m_display->geometry().contains(mapFromGlobal(QCursor::pos()));
    QComboBox::hidePopup();
}

bool MultiSelectComboBox::eventFilter(QObject* watched, QEvent* event)
{
    if (watched != m_display || !isEnabled() || event->type() != QEvent::MouseButtonRelease)
        return QComboBox::eventFilter(watched, event);
    if (static_cast<QMouseEvent*>(event)->button() == Qt::LeftButton)
        slotPopupCtrl();
    return true;
}

void MultiSelectComboBox::wheelEvent(QWheelEvent* event)
{
    // Left to the parent, so that scrolling a page with the pointer over the box doesn't change
    // the current row.
    event->ignore();
}

#include "moc_MultiSelectComboBox.cpp"
