#pragma once

#include "model/CUIDeviceBean.h"
#include "widgets/DialogEx.h"

#include <memory>

namespace Ui
{
class CLivePreviewDlg;
}

/// The live picture of one device. Whoever opens the dialog logs the device out after deleting it.
class CLivePreviewDlg : public DialogEx
{
    Q_OBJECT

public:
    explicit CLivePreviewDlg(QWidget* parent = nullptr);
    ~CLivePreviewDlg() override;

    /// Shows the first channel of a device with several, and says so in the record.
    /// False when there is no picture; the user knows why.
    bool startPlay(CUIDeviceBean& dev);
    bool stopPlay();

private:
    std::unique_ptr<Ui::CLivePreviewDlg> ui;
};
