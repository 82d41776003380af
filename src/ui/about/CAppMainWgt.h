#pragma once

#include <QWidget>

/// The app centre. This edition offers no other applications, so no menu entry leads here.
class CAppMainWgt : public QWidget
{
    Q_OBJECT

public:
    using QWidget::QWidget;

signals:
    /// The page comes on show: time to ask for new versions.
    void sigAppCheckUpdate();
};
