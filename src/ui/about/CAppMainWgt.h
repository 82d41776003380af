#pragma once

#include <QWidget>

/// The app centre. This edition offers no other applications, so no menu entry leads here.
class CAppMainWgt : public QWidget
{
    Q_OBJECT

public:
    using QWidget::QWidget;

signals:
    /// Emitted when the page is shown, so that new versions are asked for.
    void sigAppCheckUpdate();
};
