#pragma once

#include "model/CChannelBean.h"
#include "model/CUIDeviceBean.h"
#include "widgets/DialogEx.h"

#include <QList>

class QCheckBox;
class QGridLayout;

/// "Copy To": asks which groups of a page's settings are to go to which channels. It copies nothing itself.
class CChannelListDlg : public DialogEx
{
    Q_OBJECT

public:
    explicit CChannelListDlg(QWidget* parent = nullptr);

    /// Offers the groups of this page, an ADV_MENU_TYPE_E.
    void setMenuType(ULONG menuType, int hasSubStream);
    /// The page's other groups stay in sight but can't be chosen.
    void enableOnly(const QList<ULONG>& groups);
    void setChannelList(const QList<CChannelBean>& channels);
    void disableChannel(int channelId);
    /// The choice of the last Save: channel ids and COPY_GROUP_E.
    void getCheckedList(QList<ULONG>& channels, QList<ULONG>& parameters) const;

private:
    void onChnAllCheckChanged();
    void onCellStateChanged(bool checked);
    void onParAllCheckChanged();
    void onParametersClicked();
    void on_oSaveBtn_clicked();

    using Boxes = QList<QPair<ULONG, QCheckBox*>>;

    QCheckBox* m_allParameters;
    QGridLayout* m_parameterGrid;
    Boxes m_parameters;
    QCheckBox* m_allChannels;
    QGridLayout* m_channelGrid;
    Boxes m_channels;
    int m_checkedChannelNum = 0; ///< "All" counts the disabled channel too

    QList<ULONG> m_chosenChannels;
    QList<ULONG> m_chosenParameters;
};
