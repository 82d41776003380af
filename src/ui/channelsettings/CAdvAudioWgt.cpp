/*
 * Shows a channel's audio settings and writes the edited values back into the record.
 * setAudioCfg() stores the formats that the device offers, and each change of the format combo
 * makes onEncodeFormatChanged() refill the sampling rates from them. The combos keep the device's
 * codes as item data, so an item's position need not match its code.
 */
#include "CAdvAudioWgt.h"

#include "device/RecordList.h"
#include "widgets/CVTLineEdit.h"
#include "widgets/Fields.h"

#include <QBoxLayout>
#include <QComboBox>
#include <QLabel>
#include <QRadioButton>

/// The texts stand in the order of the codes; a code without a text gets no item.
static void addCode(QComboBox* combo, uint32_t code, const QStringList& texts)
{
    // With the seven format names, code 6 gives "AAC-LC" and code 7 adds nothing.
    if (code < uint32_t(texts.size()))
        combo->addItem(texts.at(int(code)), code);
}

CAdvAudioWgt::CAdvAudioWgt(QWidget* parent) : QWidget(parent)
{
    setObjectName("CAdvAudioWgt");
    QVBoxLayout* layout = makePageLayout(this);
    QGridLayout* grid = FormGrid::make(1);
    layout->addLayout(grid);
    layout->addStretch();

    auto* input = makeField<QWidget>("oAudioInputWgt");
    auto* choices = new QHBoxLayout(input);
    choices->setContentsMargins(0, 0, 0, 0);
    choices->addWidget(m_on = named<QRadioButton>("oAudioOnRbtn"));
    choices->addWidget(m_off = named<QRadioButton>("oAudioOffRbtn"));
    m_on->setText(tr("On"));
    m_off->setText(tr("Off"));
    FormGrid::addField(grid, 0, 0, tr("Audio Input"), input);

    m_gain = makeField<CVTLineEdit>("oAudioGainEdt", FormGrid::HalfFieldWidth);
    auto* range = named<QLabel>("oRangeLbl");
    m_gain->setNumRange(255, 0, CVTLineEdit::Number, range);
    FormGrid::addField(grid, 1, 0, tr("Audio Input Gain        "), withRange(m_gain, range));
    FormGrid::addField(grid, 2, 0, tr("Encoding Format"), m_format = makeCombo("oEncodeFormatCbo"));
    FormGrid::addField(grid, 3, 0, tr("Sampling Rate(KHz)"), m_sampleRate = makeCombo("oSampleRateCbo"));
    tipWithOwnTexts(this);

    connect(m_format, qOverload<int>(&QComboBox::currentIndexChanged), this,
            &CAdvAudioWgt::onEncodeFormatChanged);
}

bool CAdvAudioWgt::setAudioCfg(const KAVRIX_AUDIO_CAP_S& capability, const KAVRIX_AUDIO_CFG_S& audio)
{
    (audio.audioOff ? m_off : m_on)->setChecked(true);
    m_gain->setText(QString::number(audio.inputGain));
    // Stored before the combo is filled: its first item becomes current at once, and
    // onEncodeFormatChanged() then looks up the rates here.
    m_formats = recordList(capability.formatCaps, capability.formatCapNum);
    m_format->clear();
    const QStringList names{tr("MPEG1"), tr("G.711A"), tr("G.711U"), tr("ADPCM"),
                            tr("OGG"),   tr("Auto"),   tr("AAC-LC")};
    for (const KAVRIX_AUDIO_FORMAT_CAP_S& format : qAsConst(m_formats))
        addCode(m_format, format.audioFormat, names);
    selectCode(m_format, audio.audioFormat);
    // Must follow the choice of the format, which clears and refills the rates and would drop a
    // rate chosen earlier.
    selectCode(m_sampleRate, audio.sampleRate);
    return true;
}

void CAdvAudioWgt::onEncodeFormatChanged()
{
    m_sampleRate->clear();
    const QVariant chosen = m_format->currentData();
    // Without a current item the data is invalid and toUInt() gives 0, which would match a format
    // with code 0; hence the test of isValid().
    const auto format = std::find_if(m_formats.cbegin(), m_formats.cend(), [&](const auto& entry) {
        return chosen.isValid() && entry.audioFormat == chosen.toUInt();
    });
    if (format == m_formats.cend())
        return;
    // The rate's code is the position of its text: code 5 is offered as "44.1".
    for (const uint32_t rate : recordList(format->sampleRates, format->sampleRateNum))
        addCode(m_sampleRate, rate, {"8", "16", "22.05", "24", "32", "44.1", "48", "96"});
}

bool CAdvAudioWgt::getAudioCfg(KAVRIX_AUDIO_CFG_S* audio)
{
    audio->audioOff = m_off->isChecked();
    // Text that is not a number gives 0. The next line writes the number back, so the field shows
    // what the record holds.
    audio->inputGain = m_gain->text().toUInt();
    m_gain->setText(QString::number(audio->inputGain));
    takeCode(m_format, audio->audioFormat);
    takeCode(m_sampleRate, audio->sampleRate);
    return true;
}

#include "moc_CAdvAudioWgt.cpp"
