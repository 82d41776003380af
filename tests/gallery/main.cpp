// Every shared control in every state. Without arguments it shows them; with a folder it draws them there:
//   gallery /tmp/pictures

#include "Cards.h"

#include "widgets/Look.h"

#include <QApplication>
#include <QDir>
#include <QHBoxLayout>
#include <QScrollArea>

namespace
{
QWidget* controls()
{
    auto* page = new QWidget;
    page->setObjectName("GalleryPage");
    page->setStyleSheet("#GalleryPage{background-color:#F5F5F5;}");
    auto* columns = new QHBoxLayout(page);
    columns->setContentsMargins(12, 12, 12, 12);
    columns->setSpacing(12);
    const auto addColumn = [columns](const QList<QWidget*>& cards, int width) {
        auto* column = new QVBoxLayout;
        column->setSpacing(10);
        for (QWidget* card : cards) {
            card->setFixedWidth(width);
            column->addWidget(card);
        }
        column->addStretch();
        columns->addLayout(column);
    };
    addColumn({buttonsCard(), fieldsCard(), popupsCard(), tableCard(), statusCard(), settingsCard(),
               stepsCard(), pagingCard()},
              846);
    addColumn({menuCard(), choicesCard(), toastsCard(), waitCard(), passwordStrengthCard(), pickersCard()},
              400);
    return page;
}

void draw(QWidget* page, const QString& file)
{
    page->setAttribute(Qt::WA_DontShowOnScreen);
    page->show();
    page->adjustSize();
    QApplication::processEvents();
    page->grab().save(file);
}
} // namespace

int main(int argc, char* argv[])
{
    QCoreApplication::setAttribute(Qt::AA_EnableHighDpiScaling);
    QApplication application(argc, argv);
    applyLook();

    if (argc > 1) {
        const QDir folder(QFile::decodeName(argv[1]));
        folder.mkpath(".");
        draw(controls(), folder.filePath("controls.png"));
        draw(messageBoxes(), folder.filePath("message-box.png"));
        draw(sidePagesDialog(), folder.filePath("dialog.png"));
        return 0;
    }

    QScrollArea window;
    window.setWidget(controls());
    window.resize(1260, 900);
    window.show();
    return QApplication::exec();
}
