#include "CFilterFrame.h"

#include "base/Common.h"
#include "ui_CFilterFrame.h"
#include "widgets/CEmbedBtn.h"
#include "widgets/CustomBaseComboBox.h"
#include "widgets/TextRoom.h"
#include "widgets/WidgetHelpers.h"

#include <QSettings>

namespace
{
/// A group of device types. Its key stands in a settings group of the same name.
struct TypeGroup {
    const char* key;
    bool isDefault;
    bool stFilterCondition::*flag;
};
constexpr TypeGroup AllTypes{"AllSelect", false, &stFilterCondition::m_bAllTypes};
/// The index is the id in the box.
constexpr TypeGroup TypeGroups[] = {
    {"IPCSelect", true, &stFilterCondition::m_bIpc},
    {"NVRSelect", true, &stFilterCondition::m_bNvr},
    {"DXSelect", true, &stFilterCondition::m_bDisplayControl},
    {"OutDoorSelect", true, &stFilterCondition::m_bDoorStation},
    {"InDoorSelect", true, &stFilterCondition::m_bIndoorStation},
    {"OtherSelect", false, &stFilterCondition::m_bOthers},
};

bool isSaved(const QSettings& settings, const TypeGroup& group)
{
    const QVariant value = settings.value(QString("%1/%1").arg(group.key));
    return value.toString().isEmpty() ? group.isDefault : value.toBool();
}
} // namespace

CFilterFrame::CFilterFrame(QWidget* parent) : QWidget(parent), ui(std::make_unique<Ui::CFilterFrame>())
{
    ui->setupUi(this);
    widenForPlaceholder(ui->oSearchEdit);
    CustomBaseComboBox::makePopupPlain(ui->oStatusCbo);
    ui->label_2->hide();
    ui->oStatusCbo->hide();
    connect(ui->oStatusCbo, &QComboBox::textHighlighted, this, &onShowTip);

    m_clearBtn = new CEmbedBtn(ui->oSearchEdit);
    EditChanged();
    connect(ui->oSearchEdit, &QLineEdit::textChanged, this, &CFilterFrame::EditChanged);
    connect(m_clearBtn, &QPushButton::clicked, this, &CFilterFrame::ClearEdit);

    const QStringList names{
        "IPC",       "NVR", tr("Display Control"), tr("Access Control/Door Station"), tr("Indoor Station"),
        tr("Others")};
    for (int id = 0; id < names.size(); ++id)
        ui->oMultiCbx->addItem(id, names[id]);
    connect(ui->oMultiCbx, &CMultiComboBox::sigCheckClicked, this, &CFilterFrame::slotSetSelectStatue);
    connect(ui->oMultiCbx, &CMultiComboBox::sigCancelClicked, this, &CFilterFrame::slotSetSelectStatue);
}

CFilterFrame::~CFilterFrame() = default;

stFilterCondition CFilterFrame::getFilterCondition()
{
    const QSettings settings(getConfigPath(), QSettings::IniFormat);
    m_condition.m_bAllTypes = isSaved(settings, AllTypes);
    for (const TypeGroup& group : TypeGroups)
        m_condition.*group.flag = isSaved(settings, group);
    ui->oMultiCbx->setFilterCondition(m_condition);
    return m_condition;
}

void CFilterFrame::slotSyncFilter(stFilterCondition condition)
{
    condition.m_nStatus = m_condition.m_nStatus;
    condition.m_strKeyword = m_condition.m_strKeyword;
    m_condition = condition;
    ui->oMultiCbx->setFilterCondition(m_condition);
}

void CFilterFrame::slotSetSelectStatue()
{
    const auto selected = ui->oMultiCbx->getSelectedMap();
    m_condition.m_bAllTypes = selected.isEmpty();
    QSettings settings(getConfigPath(), QSettings::IniFormat);
    settings.setValue(QString("%1/%1").arg(AllTypes.key), m_condition.m_bAllTypes);
    int id = 0;
    for (const TypeGroup& group : TypeGroups) {
        m_condition.*group.flag = selected.contains(id++);
        settings.setValue(QString("%1/%1").arg(group.key), m_condition.*group.flag);
    }
    emit sigFilter(m_condition);
}

void CFilterFrame::on_oStatusCbo_currentIndexChanged(int index)
{
    m_condition.m_nStatus = index;
    emit sigFilter(m_condition);
}

void CFilterFrame::EditChanged()
{
    const QString keyword = ui->oSearchEdit->text();
    m_clearBtn->setIcon(
        QIcon(keyword.isEmpty() ? ":/images/vt_search_inactive.png" : ":/images/search_clear.png"));
    m_clearBtn->setEnabled(!keyword.isEmpty());
    m_clearBtn->setCursor(keyword.isEmpty() ? Qt::ArrowCursor : Qt::PointingHandCursor);
    if (keyword == m_condition.m_strKeyword)
        return;
    m_condition.m_strKeyword = keyword;
    emit sigFilter(m_condition);
}

void CFilterFrame::ClearEdit()
{
    ui->oSearchEdit->clear();
}

#include "moc_CFilterFrame.cpp"
