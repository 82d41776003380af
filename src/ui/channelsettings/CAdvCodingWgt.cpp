#include "CAdvCodingWgt.h"

#include "CStreamGroup.h"
#include "device/RecordList.h"
#include "widgets/CClickComboBox.h"
#include "widgets/Fields.h"
#include "widgets/Messages.h"
#include "widgets/WidgetHelpers.h"

#include <QBoxLayout>
#include <QCheckBox>
#include <QPointer>

CAdvCodingWgt::CAdvCodingWgt(QWidget* parent) : QWidget(parent)
{
    setObjectName("CAdvCodingWgt");
    QVBoxLayout* layout = makePageLayout(this);
    QGridLayout* captureRow = FormGrid::make(1);
    layout->addLayout(captureRow);
    m_captureBox = makeField<CClickComboBox>("oCaptureCbo");
    FormGrid::addField(captureRow, 0, 0, tr("Capture Mode"), m_captureBox);
    layout->addSpacing(12);

    m_groups = {new CStreamGroup("oMain", tr("Main"), this), new CStreamGroup("oSub", tr("Enable Sub"), this),
                new CStreamGroup("oThird", tr("Enable Third"), this)};
    auto* streams = new QHBoxLayout;
    streams->setSpacing(FormGrid::BlockGap);
    streams->setAlignment(Qt::AlignLeft);
    for (CStreamGroup* group : m_groups)
        streams->addWidget(group);
    layout->addLayout(streams, 1);

    connect(m_captureBox, &QComboBox::textHighlighted, onShowTip);
    const auto chosen = qOverload<int>(&QComboBox::currentIndexChanged);
    connect(m_captureBox, chosen, this, &CAdvCodingWgt::slotCaptureModeChanged);
    connect(m_groups[STREAM_MAIN]->codecBox(), chosen, this, &CAdvCodingWgt::onMainCompressChanged);
    connect(m_groups[STREAM_SUB]->codecBox(), chosen, this, &CAdvCodingWgt::onSubCompressChanaged);
    connect(m_groups[STREAM_THIRD]->codecBox(), chosen, this, &CAdvCodingWgt::onThirdCompressChanged);
    connect(m_groups[STREAM_SUB]->onSwitch(), &QCheckBox::clicked, this, &CAdvCodingWgt::onSubStateChanged);
}

bool CAdvCodingWgt::setEncodeCfg(qint64 devType, const KAVRIX_CAPTURE_MODE_S& captureMode,
                                 const KAVRIX_VIDEO_ENCODE_CAP_S& capability,
                                 const KAVRIX_STREAM_CFG_EX_S& streams)
{
    for (const STREAM_TYPE_E type : {STREAM_MAIN, STREAM_SUB, STREAM_THIRD}) {
        const KAVRIX_STREAM_INFO_S* stream = StreamRules::shownStream(streams, capability, type);
        CStreamGroup* group = m_groups[type];
        group->fill(stream, StreamRules::offerFor(capability, type, devType, captureMode));
        if (type == STREAM_MAIN)
            continue;
        group->setVisible(stream);
        group->setSwitchable(devType == DT_IPC_1);
        group->setOn(stream && stream->enabled);
    }
    m_groups[STREAM_THIRD]->setEnabled(m_groups[STREAM_SUB]->isOn() || !m_groups[STREAM_SUB]->hasStream());

    const QSignalBlocker noQuestion(m_captureBox);
    m_captureModes = StreamRules::captureModes(capability);
    m_captureBox->clear();
    for (const KAVRIX_CAPTURE_MODE_S& mode : qAsConst(m_captureModes))
        m_captureBox->addItem(QStringLiteral("%1*%2@%3").arg(mode.width).arg(mode.height).arg(mode.frameRate),
                              m_captureBox->count());
    selectCaptureMode(captureMode);
    return true;
}

void CAdvCodingWgt::getEncodeCfg(KAVRIX_STREAM_CFG_EX_S& streams, qint64 devType)
{
    for (int i = 0; i < entryCount(streams.streams, streams.streamNum); ++i) {
        KAVRIX_STREAM_INFO_S& stream = streams.streams[i];
        if (stream.streamType >= m_groups.size() || !m_groups[stream.streamType]->hasStream())
            continue;
        CStreamGroup* group = m_groups[stream.streamType];
        group->collect(stream);
        if (stream.streamType == STREAM_MAIN || devType == DT_IPC_1)
            stream.enabled = group->isOn();
    }
}

void CAdvCodingWgt::setBitRateTypes(qint64 main, qint64 sub, qint64 third)
{
    m_groups[STREAM_MAIN]->setBitRateType(main);
    m_groups[STREAM_SUB]->setBitRateType(sub);
    m_groups[STREAM_THIRD]->setBitRateType(third);
}

void CAdvCodingWgt::onMainCompressChanged()
{
    m_groups[STREAM_MAIN]->followCodec();
}

void CAdvCodingWgt::onSubCompressChanaged()
{
    m_groups[STREAM_SUB]->followCodec();
}

void CAdvCodingWgt::onThirdCompressChanged()
{
    m_groups[STREAM_THIRD]->followCodec();
}

void CAdvCodingWgt::onSubStateChanged(bool on)
{
    CStreamGroup* const third = m_groups[STREAM_THIRD];
    if (!on && third->isOn()) {
        const QPointer<CAdvCodingWgt> alive(this);
        const bool agreed =
            confirm(this, tr("This operation will also disable the third stream. Continue?"), YesNo);
        if (!alive)
            return;
        if (agreed)
            third->setOn(false);
        else
            m_groups[STREAM_SUB]->setOn(true);
    }
    third->setEnabled(m_groups[STREAM_SUB]->isOn());
}

void CAdvCodingWgt::getCaptureMode(KAVRIX_CAPTURE_MODE_S& captureMode) const
{
    captureMode = m_captureModes.value(m_captureBox->currentIndex(), captureMode);
}

void CAdvCodingWgt::selectCaptureMode(const KAVRIX_CAPTURE_MODE_S& captureMode)
{
    int index = m_captureModes.size() - 1;
    while (index >= 0 && std::memcmp(&m_captureModes.at(index), &captureMode, sizeof captureMode) != 0)
        --index;
    selectCaptureIndex(index);
}

void CAdvCodingWgt::selectCaptureIndex(int index)
{
    const QSignalBlocker noQuestion(m_captureBox);
    m_captureBox->setCurrentIndex(index);
    m_lastCaptureIndex = index;
}

void CAdvCodingWgt::slotCaptureModeChanged()
{
    const QPointer<CAdvCodingWgt> alive(this);
    const bool agreed =
        confirm(this,
                tr("Changing the snapshot mode will restore the default encoding settings and can "
                   "cause the device to restart for some models. Do you want to continue?"),
                YesNo);
    if (!alive)
        return;
    selectCaptureIndex(agreed ? m_captureBox->currentIndex() : m_lastCaptureIndex);
    if (agreed)
        emit sigCaptureModeChanged();
}

#include "moc_CAdvCodingWgt.cpp"
