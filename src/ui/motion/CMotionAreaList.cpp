/*
 * Shows the four areas as buttons that are built once and then shown or hidden, so being listed is
 * nothing but a row's visibility. No area data is kept here: clicks go out as an index from 0 to
 * 3, and the owner answers with setListed and setSelected.
 */
#include "CMotionAreaList.h"

#include "IconButton.h"
#include "widgets/Fields.h"

#include <QBoxLayout>
#include <QCoreApplication>
#include <QPushButton>

CMotionAreaList::CMotionAreaList(QWidget* parent) : QFrame(parent)
{
    constexpr int rowHeight = 36;
    setFixedHeight(AreaCount * rowHeight + 2);
    auto* column = new QVBoxLayout(this);
    column->setContentsMargins(0, 0, 0, 0);
    column->setSpacing(0);
    for (int area = 0; area < AreaCount; ++area) {
        const int number = area + 1;
        QPushButton* button = makeButton(QStringLiteral("oArea%1Btn").arg(number),
                                         QCoreApplication::translate("CMotionAreaWgt", "Area%1").arg(number));
        button->setIcon(QIcon(QStringLiteral(":/images/area_%1.png").arg(number)));
        button->setIconSize({16, 16});
        button->setCheckable(true);
        button->setFixedHeight(rowHeight);
        column->addWidget(button);
        button->hide();
        m_buttons[size_t(area)] = button;

        QPushButton* remove = makeIconButton(QStringLiteral("oArea%1DeleteBtn").arg(number), {},
                                             ":/images/delete_inactive.png", ":/images/delete_active.png");
        remove->setFixedWidth(FormGrid::FieldHeight);
        // The delete button lies inside the row's button and takes its own clicks, so deleting
        // doesn't select the area as well.
        auto* row = new QHBoxLayout(button);
        row->setContentsMargins(0, 0, 4, 0);
        row->addWidget(remove, 0, Qt::AlignRight);

        connect(button, &QPushButton::clicked, this, [this, area] { emit sigAreaClicked(area); });
        connect(remove, &QPushButton::clicked, this, [this, area] { emit sigDeleteClicked(area); });
    }
    column->addStretch();
}

bool CMotionAreaList::isListed(int area) const
{
    // isVisible would be false for a listed row while the page itself isn't shown; isHidden tells
    // what setListed chose.
    return !m_buttons[size_t(area)]->isHidden();
}

void CMotionAreaList::setListed(int area, bool listed)
{
    m_buttons[size_t(area)]->setVisible(listed);
}

void CMotionAreaList::setSelected(int area)
{
    // A click toggles a checkable button by itself, so clicking the selected row again would
    // unmark it if its mark weren't set anew.
    for (int row = 0; row < AreaCount; ++row)
        m_buttons[size_t(row)]->setChecked(row == area);
}

#include "moc_CMotionAreaList.cpp"
