#include "CModifyIPWgt.h"

#include "widgets/CHoverImgBtn.h"

#include <QMenu>

CModifyIPWgt::CModifyIPWgt(QWidget* parent) : SplitButton(new CHoverImgBtn, parent)
{
    auto* modifyBtn = static_cast<CHoverImgBtn*>(button());
    modifyBtn->setObjectName("BasicBtn");
    modifyBtn->setText(tr("Modify Network Parameters"));
    modifyBtn->setToolTip(modifyBtn->text());
    modifyBtn->setMinimumWidth(170);
    modifyBtn->setImages(":/images/edit_ip_hover.png", ":/images/edit_ip_normal.png");
    modifyBtn->showNormalImage();
    connect(modifyBtn, &QPushButton::clicked, this, &CModifyIPWgt::sigMdfIPBtnClick);
    connect(menu()->addAction(tr("Batch Import Modifications")), &QAction::triggered, this,
            &CModifyIPWgt::sigImportClick);
}

#include "moc_CModifyIPWgt.cpp"
