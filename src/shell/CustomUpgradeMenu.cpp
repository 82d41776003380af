#include "CustomUpgradeMenu.h"

#include "CustomMenu.h"
#include "base/CCustomizedProduct.h"
#include "widgets/WidgetHelpers.h"

#include <QHBoxLayout>
#include <QLabel>
#include <QMouseEvent>
#include <QPushButton>

CustomUpgradeMenu::CustomUpgradeMenu(QWidget* parent)
    : QWidget(parent), m_main(new CustomMenu(this)), m_indicator(new QPushButton(m_main)),
      m_pages(new QFrame(this))
{
    setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Fixed);
    m_main->setObjectName("oUpgradeMenu");
    m_main->setMenuType(CustomMenu::Group);
    m_indicator->setObjectName("oUgdCenterTipBtn");
    m_indicator->setIconSize({32, 32});
    m_indicator->setGeometry(182, 10, 32, 32);
    // A click on the arrow is a click on the entry.
    m_indicator->setAttribute(Qt::WA_TransparentForMouseEvents);
    m_indicator->setFocusPolicy(Qt::NoFocus);

    auto* layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(0);
    layout->addWidget(m_main);
    layout->addWidget(m_pages);

    m_pages->setObjectName("oUpgradeFrm");
    auto* pages = new QVBoxLayout(m_pages);
    pages->setContentsMargins(0, 0, 0, 0);
    pages->setSpacing(0);
    m_solution = addPage("oSolutionFrm", tr("Solution Upgrade"));
    m_custom = addPage("oCustomFrm", tr("Custom Upgrade"));
    if (CCustomizedProduct::instance()->m_oProductInfo.m_nCustomized)
        hideSolution();

    setUnfolded(false);
}

QFrame* CustomUpgradeMenu::addPage(const QString& name, const QString& text)
{
    auto* page = new QFrame(m_pages);
    page->setObjectName(name);
    page->setFixedHeight(50);
    page->setFocusPolicy(Qt::StrongFocus);
    auto* label = new QLabel(text, page);
    label->setToolTip(text);
    auto* row = new QHBoxLayout(page);
    row->setContentsMargins(53, 0, 9, 0); // in line with the texts of the other entries
    row->addWidget(label, 1);
    m_pages->layout()->addWidget(page);
    page->installEventFilter(this);
    return page;
}

void CustomUpgradeMenu::hideSolution()
{
    m_solution->hide();
}

void CustomUpgradeMenu::setUnfolded(bool unfolded)
{
    m_pages->setVisible(unfolded);
    m_indicator->setIcon(
        QIcon(unfolded ? ":/images/menu_fold_indictor.png" : ":/images/menu_unfold_indictor.png"));
}

void CustomUpgradeMenu::setItemState(int state)
{
    switch (state) {
    case MainNormal:
    case MainHover:
    case MainChecked:
        m_main->setState(state);
        break;
    case PagesNormal:
        setStyleProperty(m_custom, "state", "normal");
        setStyleProperty(m_solution, "state", "normal");
        break;
    case SolutionNormal:
        setStyleProperty(m_solution, "state", "normal");
        break;
    case SolutionHover:
        setStyleProperty(m_solution, "state", "hover");
        break;
    case SolutionChecked:
        setStyleProperty(m_solution, "state", "checked");
        setStyleProperty(m_custom, "state", "normal");
        break;
    case CustomNormal:
        setStyleProperty(m_custom, "state", "normal");
        break;
    case CustomHover:
        setStyleProperty(m_custom, "state", "hover");
        break;
    case CustomChecked:
        setStyleProperty(m_custom, "state", "checked");
        setStyleProperty(m_solution, "state", "normal");
        break;
    case AllNormal:
        setStyleProperty(m_custom, "state", "normal");
        setStyleProperty(m_solution, "state", "normal");
        m_main->setState(CustomMenu::Normal);
        break;
    default:
        break;
    }
}

QPoint CustomUpgradeMenu::iconGlobalPos() const
{
    return m_main->iconGlobalPos();
}

bool CustomUpgradeMenu::eventFilter(QObject* watched, QEvent* event)
{
    CustomMenu::updateFocusRing(watched, event);
    if (watched->property("state") != "checked") {
        const bool isSolution = watched == m_solution;
        if (event->type() == QEvent::Enter) {
            setItemState(isSolution ? SolutionHover : CustomHover);
        } else if (event->type() == QEvent::Leave) {
            setItemState(isSolution ? SolutionNormal : CustomNormal);
        } else if (CustomMenu::isChoosingKey(event) ||
                   (event->type() == QEvent::MouseButtonPress &&
                    static_cast<QMouseEvent*>(event)->button() == Qt::LeftButton)) {
            setItemState(isSolution ? SolutionChecked : CustomChecked);
            emit sigBtnClicked(isSolution ? 1 : 2);
        }
    }
    return QWidget::eventFilter(watched, event);
}

#include "moc_CustomUpgradeMenu.cpp"
