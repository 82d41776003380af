#include "CSearchDevWgt.h"

#include "widgets/CMovieBtn.h"

#include <QMenu>

CSearchDevWgt::CSearchDevWgt(QWidget* parent)
    : SplitButton(new CMovieBtn, parent), m_searchBtn(static_cast<CMovieBtn*>(button()))
{
    m_searchBtn->setObjectName("SearchBtn");
    m_searchBtn->setText(tr("Search"));
    m_searchBtn->setMinimumWidth(100);
    m_searchBtn->setMovies(":/gif/search_normal.gif", ":/gif/search_hover.gif");
    connect(m_searchBtn, &QPushButton::clicked, this, &CSearchDevWgt::sigSearchBtnClick);
    connect(menu()->addAction(tr("Search Settings")), &QAction::triggered, this,
            &CSearchDevWgt::sigSearchSettingClick);
}

void CSearchDevWgt::startSearchMovie()
{
    m_searchBtn->startMovie();
}

void CSearchDevWgt::stopSearchMovie()
{
    m_searchBtn->stopMovie();
}

#include "moc_CSearchDevWgt.cpp"
