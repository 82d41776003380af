/*
 * Shows a result sentence with a success or failure sign and empties itself when a single-shot
 * timer runs out. The constructor ends in clear(), so a new banner starts without a sign.
 */
#include "CResultBanner.h"

#include <QHBoxLayout>
#include <QIcon>
#include <QLabel>

CResultBanner::CResultBanner(QWidget* parent)
    : QWidget(parent), m_sign(new QLabel(this)), m_text(new QLabel(this))
{
    m_sign->setObjectName("oIconLbl");
    m_sign->setFixedSize(16, 16);
    m_text->setObjectName("oMsgLbl");
    m_text->setTextFormat(Qt::PlainText);
    m_text->setWordWrap(true);
    auto* layout = new QHBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(8);
    layout->addWidget(m_sign);
    layout->addWidget(m_text, 1);

    m_timer.setSingleShot(true);
    m_timer.setInterval(5000);
    connect(&m_timer, &QTimer::timeout, this, &CResultBanner::clear);
    clear();
}

void CResultBanner::showResult(const QString& text, bool succeeded)
{
    m_sign->setPixmap(
        QIcon(succeeded ? ":/images/dev_cfg_succeed.png" : ":/images/dev_cfg_failed.png").pixmap({16, 16}));
    m_text->setText(text);
    m_sign->show();
    // Starting again restarts the full time: with five seconds set, results at 0 s and 3 s are
    // cleared at 8 s.
    m_timer.start();
}

QString CResultBanner::text() const
{
    return m_text->text();
}

void CResultBanner::clear()
{
    // The owner can call this early, and the old timeout must not cut a later result short.
    m_timer.stop();
    m_sign->hide();
    m_text->clear();
}

#include "moc_CResultBanner.cpp"
