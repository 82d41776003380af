#pragma once

#include <QWidget>

class QListWidget;

/// Popup of the device-type selector: a list of check rows.
class CMultiListWidget : public QWidget
{
    Q_OBJECT

public:
    explicit CMultiListWidget(QWidget* parent = nullptr);

    QListWidget* list() const { return m_list; }

protected:
    void mousePressEvent(QMouseEvent* event) override;

private:
    QListWidget* m_list;
};
