/*
 * Builds the About dialog completely in its constructor, from the product record and the answer
 * that CUgdThread holds at that moment. An answer that arrives later doesn't change an open
 * dialog. Whether there is an update is decided once, and both the additional rows and the
 * Download button depend on it.
 */
#include "CAboutDlg.h"

#include "base/CCustomizedProduct.h"
#include "base/Common.h"
#include "upgrade/CUgdThread.h"
#include "widgets/Messages.h"

#include <QFormLayout>
#include <QIcon>
#include <QLabel>
#include <QPushButton>
#include <QRegularExpression>
#include <QUrl>

namespace
{
QLabel* makeText(const QString& text, QWidget* parent)
{
    auto* label = new QLabel(parent);
    label->setTextFormat(Qt::PlainText); // some of it comes from the network
    label->setText(text);
    label->setWordWrap(true);
    label->setTextInteractionFlags(Qt::TextSelectableByMouse);
    return label;
}

/// The beginning of a text from the cloud. A long one would push the buttons off the screen.
QString shortened(const QString& text)
{
    constexpr int MostLines = 8;
    constexpr int MostCharacters = 300;
    static const QRegularExpression lineEnd("\\R");
    // Lines are cut first, then characters: ten short lines become eight and "...", and a single
    // line of 400 characters becomes 300 and "...". Either cut makes the start shorter than the
    // text, which is how the next line notices it.
    const QString start = text.section(lineEnd, 0, MostLines - 1).left(MostCharacters);
    return start.size() < text.size() ? start + "..." : text;
}
} // namespace

CAboutDlg::CAboutDlg(QWidget* parent) : DialogEx(parent)
{
    const stProductInfo& product = CCustomizedProduct::instance()->m_oProductInfo;
    setWindowTitle(tr("About %1").arg(product.m_strSoftware));
    setResizable(false);
    // With a fixed width, long values wrap and make the dialog higher instead of wider, which is
    // why shortened() limits them.
    setFixedWidth(400);

    auto* icon = new QLabel(this);
    icon->setPixmap(QIcon(getResourcesDir() + "resource/logo.ico").pixmap(32, 32));
    icon->setAlignment(Qt::AlignTop);
    auto* name = makeText(product.m_strSoftware, this);
    name->setObjectName("AboutName");

    auto* versions = new QFormLayout;
    const auto addRow = [=](const QString& caption, const QString& value) {
        auto* label = new QLabel(caption, this);
        label->setObjectName("AboutCaption");
        versions->addRow(label, makeText(value, this));
    };
    versions->setHorizontalSpacing(16);
    versions->setVerticalSpacing(8);
    addRow(tr("Version"), product.m_strVersion);
    addRow(tr("Internal Version"), product.m_strInVersion);

    const CUIDeviceBean& update = CUgdThread::instance()->answer();
    const QUrl download(update.m_strDownloadUrl);
    // An empty address or another scheme, such as file:, counts as no update, so openInDesktop()
    // gets nothing but web addresses from here. QUrl gives the scheme in lower case, so "HTTPS"
    // passes too.
    const bool isNew = download.scheme() == "http" || download.scheme() == "https";
    if (isNew) {
        addRow(tr("New Version"), shortened(update.m_strNewVersion));
        addRow(tr("Release Date"), shortened(update.m_strReleaseDate));
        addRow(tr("Description"), shortened(update.m_strVersionDesc));
    }

    auto* text = new QVBoxLayout;
    text->setSpacing(12);
    text->addWidget(name);
    text->addLayout(versions);
    auto* body = new QHBoxLayout;
    body->setContentsMargins(24, 24, 24, 24);
    body->setSpacing(16);
    body->addWidget(icon);
    // The text takes all the width that the icon leaves.
    body->addLayout(text, 1);

    auto* bottom = new QFrame(this);
    bottom->setObjectName("oBottomFrm");
    auto* buttons = new QHBoxLayout(bottom);
    buttons->addStretch();
    if (isNew) {
        auto* downloadButton = new QPushButton(tr("Download"), bottom);
        downloadButton->setObjectName("oOkBtn");
        buttons->addWidget(downloadButton);
        // The address is captured by value, because the local variable is gone when the button is
        // clicked.
        connect(downloadButton, &QPushButton::clicked, this, [download] { openInDesktop(download); });
    }
    auto* closeButton = new QPushButton(tr("Close"), bottom);
    buttons->addWidget(closeButton);
    connect(closeButton, &QPushButton::clicked, this, &QDialog::reject);

    auto* layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 32, 0, 0);
    layout->setSpacing(0);
    layout->addLayout(body);
    layout->addWidget(bottom);
}

#include "moc_CAboutDlg.cpp"
