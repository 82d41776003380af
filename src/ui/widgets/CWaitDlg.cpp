#include "CWaitDlg.h"

#include "SharpMovie.h"

#include <QBitmap>
#include <QCloseEvent>
#include <QLabel>
#include <QPainter>
#include <QVBoxLayout>

CWaitDlg::CWaitDlg(QWidget* parent) : QDialog(parent)
{
    setObjectName(QStringLiteral("CWaitDlg"));
    setFixedSize(400, 200);

    auto* text = new QLabel(tr("Processing... Please wait."), this);
    text->setObjectName(QStringLiteral("oTextLabel"));
    text->setMaximumHeight(40);
    text->setAlignment(Qt::AlignHCenter | Qt::AlignBottom);
    text->setWordWrap(true);
    auto* picture = new QLabel(this);
    picture->setObjectName(QStringLiteral("oGifLabel"));
    picture->setAlignment(Qt::AlignCenter);
    auto* layout = new QVBoxLayout(this);
    layout->addWidget(text);
    layout->addWidget(picture);

    setAttribute(Qt::WA_DeleteOnClose);
    setAttribute(Qt::WA_TranslucentBackground);
    setWindowFlags(Qt::Dialog | Qt::FramelessWindowHint);

    auto* movie = new SharpMovie(this);
    connect(movie, &QMovie::frameChanged, picture, [movie, picture] { picture->setPixmap(movie->frame()); });
    movie->setFile(QStringLiteral(":/gif/loading.gif"));
    movie->start();
    text->hide();

    // Desktops without transparency show the empty ground black, so it is cut away.
    const QPixmap ring(QStringLiteral(":/gif/loading.gif"));
    const QRegion disc =
        QRegion(ring.mask()).translated((width() - ring.width()) / 2, (height() - ring.height()) / 2);
    // The cut lies a little inside the disc: on a scaled screen the two edges do not meet exactly.
    QRegion shape = disc;
    for (const QPoint& shift : {QPoint(2, 0), QPoint(-2, 0), QPoint(0, 2), QPoint(0, -2)})
        shape &= disc.translated(shift);
    setMask(shape);
}

// Stays where its opener puts it: QDialog would centre it.
void CWaitDlg::showEvent(QShowEvent*)
{
}

void CWaitDlg::keyPressEvent(QKeyEvent* event)
{
    event->ignore();
}

void CWaitDlg::paintEvent(QPaintEvent*)
{
    QPainter painter(this);
    painter.setCompositionMode(QPainter::CompositionMode_Source);
    painter.fillRect(rect(), Qt::transparent);
}

// QDialog would reject, and its owner would take that for the user's answer.
void CWaitDlg::closeEvent(QCloseEvent* event)
{
    event->accept();
}

#include "moc_CWaitDlg.cpp"
