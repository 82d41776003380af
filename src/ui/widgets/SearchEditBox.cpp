/*
 * Keeps the button inside a search field in step with its text: each change sets the icon, enables
 * the button only if there is something to clear, and passes the text on.
 */
#include "SearchEditBox.h"

#include "CEmbedBtn.h"
#include "TextRoom.h"

#include <QIcon>

SearchEditBox::SearchEditBox(QWidget* parent) : QLineEdit(parent), m_pSearchBtn(new CEmbedBtn(this))
{
    m_pSearchBtn->setCursor(Qt::ArrowCursor);
    setPlaceholderText(tr("Please enter keywords"));
    // Called by hand once, since an empty field sends no textChanged that would set up the button.
    slotEditChanged();

    connect(this, &QLineEdit::textChanged, this, &SearchEditBox::slotEditChanged);
    connect(m_pSearchBtn, &QPushButton::clicked, this, &SearchEditBox::slotClearEdit);
}

void SearchEditBox::showEvent(QShowEvent* event)
{
    widenForPlaceholder(this);
    QLineEdit::showEvent(event);
}

void SearchEditBox::slotEditChanged()
{
    const bool hasText = !text().isEmpty();
    m_pSearchBtn->setIcon(QIcon(hasText ? ":/images/search_clear.png" : ":/images/vt_search_inactive.png"));
    m_pSearchBtn->setEnabled(hasText);
    emit sigTextChanged(text());
}

void SearchEditBox::slotClearEdit()
{
    clear();
}

#include "moc_SearchEditBox.cpp"
