#pragma once

#include "SplitButton.h"

class CMovieBtn;

/// Starts a search for devices; its menu leads to the search settings.
class CSearchDevWgt : public SplitButton
{
    Q_OBJECT

public:
    explicit CSearchDevWgt(QWidget* parent = nullptr);

    /// The magnifier moves while a search runs.
    void startSearchMovie();
    void stopSearchMovie();

signals:
    void sigSearchBtnClick();
    void sigSearchSettingClick();

private:
    CMovieBtn* m_searchBtn;
};
