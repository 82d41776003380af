#include "CCustomText.h"

#include "ElidedLabel.h"

#include <QFrame>
#include <QHBoxLayout>
#include <QPushButton>

namespace
{
constexpr int ChipHeight = 24;
constexpr int CloseSize = 12;
} // namespace

CCustomText::CCustomText(int id, const QString& text, QWidget* parent)
    : QWidget(parent), m_id(id), m_text(text)
{
    setObjectName(QStringLiteral("CCustomText"));
    setSizePolicy(QSizePolicy::Maximum, QSizePolicy::Fixed);
    auto* frame = new QFrame(this);
    frame->setObjectName(QStringLiteral("ComTextFrame"));
    frame->setFixedHeight(ChipHeight);
    auto* label = new ElidedLabel(frame);
    label->setText(text);
    label->setStyleSheet(QStringLiteral("QLabel{color: #666666;font-size:12px;}"));
    auto* closeBtn = new QPushButton(frame);
    closeBtn->setObjectName(QStringLiteral("btnComTextClose"));
    closeBtn->setFixedSize(CloseSize, CloseSize);
    closeBtn->setFocusPolicy(Qt::NoFocus);

    auto* outer = new QHBoxLayout(this);
    outer->setContentsMargins(0, 0, 0, 0);
    outer->addWidget(frame);
    auto* row = new QHBoxLayout(frame);
    row->setContentsMargins(4, 0, 2, 0);
    row->setSpacing(2);
    row->addWidget(label);
    row->addWidget(closeBtn);

    hide();
    connect(closeBtn, &QPushButton::clicked, this, &CCustomText::OnClose);
}

void CCustomText::OnClose()
{
    emit closebtn(m_id, m_text);
}

#include "moc_CCustomText.cpp"
