#pragma once

#include "model/Records.h"

#include <QWidget>

#include <memory>

namespace Ui
{
class CFilterFrame;
}
class CEmbedBtn;

/// The bar above the device list that narrows it by device type and keyword. The chosen types are remembered
/// for the next start, the keyword is not.
class CFilterFrame : public QWidget
{
    Q_OBJECT

public:
    explicit CFilterFrame(QWidget* parent = nullptr);
    ~CFilterFrame() override;

    /// The current condition, with the types as they were saved.
    stFilterCondition getFilterCondition();

public slots:
    /// Shows the types of a condition without emitting sigFilter().
    void slotSyncFilter(stFilterCondition condition);

signals:
    /// The user changed the filter.
    void sigFilter(stFilterCondition condition);

private slots:
    void slotSetSelectStatue();
    void on_oStatusCbo_currentIndexChanged(int index);
    void EditChanged();
    void ClearEdit();

private:
    std::unique_ptr<Ui::CFilterFrame> ui;
    CEmbedBtn* m_clearBtn;
    stFilterCondition m_condition;
};
