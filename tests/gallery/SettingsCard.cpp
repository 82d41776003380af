/*
 * Builds two cards: a settings form with tabs, group headings, fields and result banners, and a
 * set of status cells. The form comes from FormGrid and has two groups side by side. StatusSample
 * gives a StatusCell, which can only measure and paint itself, a widget to be seen in.
 */
#include "Card.h"
#include "Cards.h"

#include "widgets/CGroupHeading.h"
#include "widgets/CResultBanner.h"
#include "widgets/CSlider.h"
#include "widgets/CTextTabs.h"
#include "widgets/FormGrid.h"
#include "widgets/StatusCell.h"

#include <QCheckBox>
#include <QComboBox>
#include <QPainter>

namespace
{
class StatusSample : public QWidget
{
public:
    explicit StatusSample(const StatusCell& status) : m_status(status)
    {
        // The style can change the font, so it is applied before the height is measured; the width
        // of 200 must be the same in both arguments.
        ensurePolished();
        setFixedSize(200, status.height(fontMetrics(), 200));
    }

protected:
    void paintEvent(QPaintEvent*) override
    {
        QPainter painter(this);
        m_status.paint(&painter, rect());
    }

private:
    // A copy, because the samples are local to statusCard and gone when the widget is painted.
    StatusCell m_status;
};
} // namespace

QWidget* settingsCard()
{
    auto* tabs = new CTextTabs;
    for (const char* name : {"Detection Area", "Arming Schedule", "Trigger Actions"})
        tabs->addTab(name);
    auto* folding = new CGroupHeading("Exposure");
    folding->setCheckable(true);
    folding->checkBox()->setChecked(true);

    QGridLayout* form = FormGrid::make(2);
    form->addWidget(new CGroupHeading("Image Enhancement"), 0, 0, 1, 2);
    // The first group takes columns 0 and 1, the second 3 and 4; column 2 lies between them.
    form->addWidget(folding, 0, 3, 1, 2);
    auto* slider = new CSlider;
    slider->setRange(0, 255);
    slider->setValue(140);
    FormGrid::addField(form, 1, 0, "Brightness", slider);
    auto* mode = new QComboBox;
    mode->addItem("Automatic");
    FormGrid::addField(form, 1, 1, "Exposure Mode", mode);
    for (const bool succeeded : {true, false}) {
        auto* banner = new CResultBanner;
        // The product is 86400000, a day in milliseconds, so that the banner does not vanish while
        // the gallery is open.
        banner->setDuration(24 * 3600 * 1000);
        banner->showResult(succeeded ? "Saved!" : "Unable to save!", succeeded);
        form->addWidget(banner, 2, succeeded ? 0 : 3, 1, 2);
    }

    auto* card = new Card("Settings forms");
    card->grid()->addWidget(tabs, 0, 0);
    card->grid()->addLayout(form, 1, 0);
    return card;
}

QWidget* statusCard()
{
    const StatusCell samples[] = {
        {StatusCell::Succeeded, "Upgrade succeeded"},
        {StatusCell::Busy, "Upgrading: 72%", {}, 72},
        {StatusCell::Upgradeable, "Upgradeable."},
        {StatusCell::Quiet, "Already the latest"},
        {StatusCell::Failed, "Upgrade failed", "Update Error"},
        {StatusCell::Failed, "Upgrade failed",
         "Login failed (device restarting or incorrect username or password)"},
        {StatusCell::Busy, "Downloading..."},
    };
    auto* card = new Card("Status cells");
    int place = 0;
    for (const StatusCell& status : samples) {
        // Four cells to a row: the fifth sample has place 4 and goes to row 1, column 0, the
        // seventh to row 1, column 2.
        card->grid()->addWidget(new StatusSample(status), place / 4, place % 4);
        ++place;
    }
    return card;
}
