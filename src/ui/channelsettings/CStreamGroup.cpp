#include "CStreamGroup.h"

#include "base/CCustomizedProduct.h"
#include "widgets/CCustomSlider.h"
#include "widgets/CGroupHeading.h"
#include "widgets/CSlider.h"
#include "widgets/CVTLineEdit.h"
#include "widgets/Fields.h"

#include <QBoxLayout>
#include <QCheckBox>
#include <QComboBox>
#include <QLabel>
#include <QScopedValueRollback>

namespace
{

constexpr int LeastLevel = 1; ///< of image quality and smoothing
constexpr int MostLevel = 9;
constexpr int SliderWidth = 134; ///< beside a number box

/// A slider under the captions of its two ends.
QWidget* withEnds(QWidget* slider, int width, const QString& left, const QString& right)
{
    auto* field = new QWidget;
    field->setFixedSize(FormGrid::FieldWidth, 38);
    auto* column = new QVBoxLayout(field);
    column->setContentsMargins(0, 0, 0, 0);
    column->addStretch();
    column->addWidget(slider);
    slider->setFixedHeight(24);
    for (const bool atLeft : {true, false}) {
        auto* end = new QLabel(atLeft ? left : right, field);
        end->setProperty("caption", true);
        end->setAlignment(Qt::AlignTop | (atLeft ? Qt::AlignLeft : Qt::AlignRight));
        end->setAttribute(Qt::WA_TransparentForMouseEvents);
        end->setGeometry(0, 0, width, 18);
    }
    return field;
}

QString smartEncodingName()
{
    const QString& name = CCustomizedProduct::instance()->m_oProductInfo.m_strUCodeName;
    return name == QLatin1String("Smart Encoding") ? CStreamGroup::tr("Smart Encoding") : name;
}

uint32_t numberOrElse(QLineEdit* edit, uint32_t substitute)
{
    if (edit->text().toUInt() == 0)
        edit->setText(QString::number(substitute));
    return edit->text().toUInt();
}

} // namespace

CStreamGroup::CStreamGroup(const QString& prefix, const QString& title, QWidget* parent)
    : QWidget(parent), m_heading(new CGroupHeading(title, this)), m_body(new QWidget(this)),
      m_grid(FormGrid::make(1, m_body))
{
    setObjectName(prefix + "Group");
    setFixedWidth(FormGrid::BlockWidth);
    auto* column = new QVBoxLayout(this);
    column->setContentsMargins(0, 0, 0, 0);
    column->setSpacing(10);
    column->addWidget(m_heading);
    column->addWidget(m_body);
    column->addStretch();
    layOut(prefix);
    tipWithOwnTexts(m_body);

    const auto onChange = [this](QComboBox* combo, void (CStreamGroup::*step)()) {
        connect(combo, qOverload<int>(&QComboBox::currentIndexChanged), this, [this, step] {
            if (m_changing)
                return;
            const QScopedValueRollback changing(m_changing, true);
            (this->*step)();
        });
    };
    onChange(m_resolution, &CStreamGroup::resetByteByOtherParameter);
    onChange(m_frameRate, &CStreamGroup::resetByteByOtherParameter);
    onChange(m_bitType, &CStreamGroup::updateControls);
    onChange(m_smartMode, &CStreamGroup::onKcodeChanged);
    connect(m_bitRate, &QLineEdit::editingFinished, this, &CStreamGroup::onBitEdtChanged);
    connect(onSwitch(), &QCheckBox::toggled, m_body, &QWidget::setEnabled);
    setOn(true);
}

void CStreamGroup::layOut(const QString& prefix)
{
    addRow(tr("Compression"), m_codec = makeCombo(prefix + "CompressCmb"));
    addRow(tr("Resolution"), m_resolution = makeCombo(prefix + "ResolutionCmb"));
    addRow(tr("Frame Rate(fps)"), m_frameRate = makeCombo(prefix + "FrameCmb"));
    m_bitRate = makeField<CVTLineEdit>(prefix + "BitEdt", FormGrid::HalfFieldWidth);
    m_bitRateRange = named<QLabel>(prefix + "BitRateRangeLbl");
    addRow(tr("Bit Rate(Kbps)"), withRange(m_bitRate, m_bitRateRange));
    addRow(tr("Bit Rate Type"), m_bitType = makeCombo(prefix + "BitTypeCmb"));
    m_bitType->addItem(tr("CBR"), uint(BIT_RATE_CBR));
    m_bitType->addItem(tr("VBR"), uint(BIT_RATE_VBR));

    m_quality = named<CSlider>(prefix + "ImgSlider");
    m_quality->setRange(LeastLevel, MostLevel);
    addRow(tr("Image Quality"), withEnds(m_quality, SliderWidth, tr("Bit Rate"), tr("Quality")));

    m_iFrame = makeField<CVTLineEdit>(prefix + "IFrameEdt", FormGrid::HalfFieldWidth);
    m_iFrameRange = named<QLabel>(prefix + "IFrameRangeLbl");
    m_smartRows += addRow(tr("I Frame Interval"), withRange(m_iFrame, m_iFrameRange));
    m_smartRows += addRow(tr("GOP"), m_gop = makeCombo(prefix + "GopCmb"));
    m_smoothing = named<CCustomSlider>(prefix + "SmoothSlider");
    m_smoothing->setOrientation(Qt::Horizontal);
    m_smoothing->setRange(LeastLevel, MostLevel);
    m_smoothing->setPageStep(0);
    m_smartRows +=
        addRow(tr("Smoothing"), withEnds(m_smoothing, FormGrid::FieldWidth, tr("Clear"), tr("Smooth")));
    m_smartModeRow = addRow(smartEncodingName(), m_smartMode = makeCombo(prefix + "KcodeCmb"));
}

/// A hidden row keeps its place: the rows of the three streams stay level, and no box moves away under the
/// mouse.
QList<QWidget*> CStreamGroup::addRow(const QString& caption, QWidget* field)
{
    const QList<QWidget*> row{FormGrid::addField(m_grid, m_rows++, 0, caption, field), field};
    for (QWidget* widget : row) {
        QSizePolicy policy = widget->sizePolicy();
        policy.setRetainSizeWhenHidden(true);
        widget->setSizePolicy(policy);
    }
    return row;
}

void CStreamGroup::setSwitchable(bool switchable)
{
    m_heading->setCheckable(switchable);
}

QCheckBox* CStreamGroup::onSwitch() const
{
    return m_heading->checkBox();
}

bool CStreamGroup::isOn() const
{
    return onSwitch()->isChecked();
}

void CStreamGroup::setOn(bool on)
{
    onSwitch()->setChecked(on);
}

// Filling

void CStreamGroup::fill(const KAVRIX_STREAM_INFO_S* stream, const StreamRules::Offer& offer)
{
    const QScopedValueRollback changing(m_changing, true);
    m_hasStream = stream != nullptr;
    m_loaded = stream ? *stream : KAVRIX_STREAM_INFO_S{};
    m_offer = offer;
    m_bitRateType = stream ? qint64(stream->bitRateType) : -1;

    fillCodes(m_codec, offer.codecs, [](uint32_t codec) {
        return QStringList{"MJPEG", "H.264", "H.265"}.at(int(codec));
    });
    selectCode(m_codec, m_loaded.encodeFormat);
    fillResolutions();
    fillFrameRates(m_loaded.encodeFormat);
    selectCode(m_frameRate, m_loaded.frameRate);
    m_bitRate->setNumRange(offer.bitRateMax, offer.bitRateMin, CVTLineEdit::Number, m_bitRateRange);
    m_bitRate->setText(QString::number(m_loaded.bitRate));
    m_quality->setValue(int(m_loaded.imageQuality));
    m_iFrame->setNumRange(offer.iFrameIntervalMax, offer.iFrameIntervalMin, CVTLineEdit::Number,
                          m_iFrameRange);
    m_iFrame->setText(QString::number(m_loaded.iFrameInterval));
    fillCodes(m_gop, offer.gopTypes, [](uint32_t type) {
        return QStringList{tr("IP"), tr("IBP"), tr("IBBP"), tr("I")}.at(int(type));
    });
    selectCode(m_gop, m_loaded.gopType);
    m_smoothing->setValue(int(m_loaded.smoothing));
    fillSmartModes(m_loaded.encodeFormat);
    settleBitRateType();
}

void CStreamGroup::fillResolutions()
{
    const QSize own(int(m_loaded.width), int(m_loaded.height));
    QList<QSize> resolutions = m_offer.resolutions;
    if (m_hasStream && !resolutions.contains(own))
        resolutions.append(own);
    m_resolution->clear();
    for (const QSize& resolution : qAsConst(resolutions))
        m_resolution->addItem(StreamRules::resolutionLabel(resolution), resolution);
    m_resolution->setCurrentIndex(resolutions.indexOf(own));
}

void CStreamGroup::fillFrameRates(uint32_t codec)
{
    fillCodes(m_frameRate, m_offer.frameRates(codec), [](uint32_t rate) { return QString::number(rate); });
    m_frameRate->setCurrentIndex(m_frameRate->count() - 1);
}

void CStreamGroup::fillSmartModes(uint32_t codec)
{
    QList<uint32_t> modes = m_offer.smartModes(codec);
    // A stream may be in a mode that its codec doesn't offer, and must be able to leave it.
    const bool isSmart = m_loaded.smartMode == SMART_BASIC || m_loaded.smartMode == SMART_ADVANCED;
    if (modes.isEmpty() && isSmart && codec == m_loaded.encodeFormat)
        modes = {SMART_OFF, m_loaded.smartMode};
    for (QWidget* widget : qAsConst(m_smartModeRow))
        widget->setHidden(modes.isEmpty());
    // The mode that was loaded comes back wherever it can. It doesn't follow to a codec that lacks it.
    const bool keepsMode =
        modes.contains(m_loaded.smartMode) || (codec == m_loaded.encodeFormat && codec != CODEC_MJPEG);
    if (!keepsMode && !modes.contains(SMART_OFF))
        modes.prepend(SMART_OFF);
    fillCodes(m_smartMode, modes, [](uint32_t mode) {
        return QStringList{tr("Off"), tr("Basic Mode"), tr("Advanced Mode")}.at(int(mode));
    });
    selectCode(m_smartMode, keepsMode ? m_loaded.smartMode : uint32_t(SMART_OFF));
}

// Changes

void CStreamGroup::followCodec()
{
    if (m_changing)
        return;
    const QScopedValueRollback changing(m_changing, true);
    const uint32_t codec = shown().encodeFormat;
    fillSmartModes(codec);
    fillFrameRates(codec);
    onKcodeChanged();
}

void CStreamGroup::onKcodeChanged()
{
    settleBitRateType();
    resetByteByOtherParameter();
}

void CStreamGroup::settleBitRateType()
{
    const bool isFree = StreamRules::controlsFor(shown()).bitRateType;
    selectCode(m_bitType, isFree ? uint32_t(m_bitRateType) : uint32_t(BIT_RATE_VBR));
    updateControls();
}

void CStreamGroup::updateControls()
{
    const StreamRules::Controls controls = StreamRules::controlsFor(shown());
    for (QWidget* widget : std::initializer_list<QWidget*>{m_bitRate, m_iFrame, m_smoothing, m_smartMode})
        widget->setEnabled(controls.tunable);
    m_bitType->setEnabled(controls.bitRateType);
    m_quality->parentWidget()->setEnabled(controls.imageQuality);
    for (QWidget* widget : qAsConst(m_smartRows))
        widget->setVisible(controls.smartRowsShown);
}

void CStreamGroup::resetByteByOtherParameter()
{
    m_bitRate->setText(QString::number(StreamRules::proposedBitRate(shown())));
}

void CStreamGroup::onBitEdtChanged()
{
    if (m_bitRate->text().toUInt() < StreamRules::LeastBitRate)
        m_bitRate->setText(QString::number(StreamRules::LeastBitRate));
}

// Collecting

KAVRIX_STREAM_INFO_S CStreamGroup::shown() const
{
    KAVRIX_STREAM_INFO_S stream = m_loaded;
    readControls(stream);
    return stream;
}

void CStreamGroup::readControls(KAVRIX_STREAM_INFO_S& stream) const
{
    takeCode(m_codec, stream.encodeFormat);
    if (m_resolution->currentIndex() >= 0) {
        stream.width = uint32_t(m_resolution->currentData().toSize().width());
        stream.height = uint32_t(m_resolution->currentData().toSize().height());
    }
    takeCode(m_frameRate, stream.frameRate);
    stream.bitRate = m_bitRate->text().toUInt();
    takeCode(m_bitType, stream.bitRateType);
    stream.imageQuality = uint32_t(m_quality->value());
    stream.iFrameInterval = m_iFrame->text().toUInt();
    takeCode(m_gop, stream.gopType);
    stream.smoothing = uint32_t(m_smoothing->value());
    takeCode(m_smartMode, stream.smartMode);
}

void CStreamGroup::collect(KAVRIX_STREAM_INFO_S& stream)
{
    readControls(stream);
    stream.bitRate = numberOrElse(m_bitRate, StreamRules::LeastBitRate);
    stream.iFrameInterval = numberOrElse(m_iFrame, StreamRules::UsualIFrameInterval);
}
