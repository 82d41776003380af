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

    /// Starts the picture. For a device with several channels it sets the record's channel to 1. False when
    /// there is no picture, after a message to the user.
    bool startPlay(CUIDeviceBean& dev);
    bool stopPlay();

private:
    std::unique_ptr<Ui::CLivePreviewDlg> ui;
};
