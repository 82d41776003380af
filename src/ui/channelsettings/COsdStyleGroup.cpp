#include "COsdStyleGroup.h"

#include "CAdvOSDWgt.h"
#include "widgets/CEmbedBtn.h"
#include "widgets/CGroupHeading.h"
#include "widgets/DialogPtr.h"
#include "widgets/Fields.h"

#include <QBoxLayout>
#include <QColorDialog>
#include <QComboBox>
#include <QDialogButtonBox>
#include <QLineEdit>
#include <QStyle>

/// The codes are the places of the texts.
static void fillTexts(QComboBox* combo, const QStringList& texts)
{
    combo->clear();
    for (const QString& text : texts)
        combo->addItem(text, combo->count());
}

COsdStyleGroup::COsdStyleGroup(QWidget* parent)
    : QWidget(parent), m_effect(makeCombo("oFontStyleCbo")), m_fontSize(makeCombo("oFontSizeCbo")),
      m_colorEdit(makeField<QLineEdit>("oFontColorEdt")), m_swatch(new CEmbedBtn(m_colorEdit)),
      m_margin(makeCombo("oMinMarginCbo")), m_dateFormat(makeCombo("oDateFmtCbo")),
      m_timeFormat(makeCombo("oTimeFmtCbo"))
{
    m_colorEdit->setReadOnly(true);
    m_colorEdit->setFocusPolicy(Qt::ClickFocus);
    m_colorEdit->layout()->setContentsMargins(0, 0, 6, 0);
    m_swatch->setObjectName("oFontColorBtn");
    m_swatch->setColorBtnStyle();
    m_swatch->setAutoDefault(false);
    m_swatch->setFocusPolicy(Qt::TabFocus);
    connect(m_swatch, &QPushButton::clicked, this, &COsdStyleGroup::onColorBtnClicked);

    auto* column = new QVBoxLayout(this);
    column->setContentsMargins(0, 0, 0, 0);
    column->setSpacing(FormGrid::RowGap);
    column->addWidget(new CGroupHeading(CAdvOSDWgt::tr("Display Style")));
    column->addSpacing(2);
    const QPair<QString, QWidget*> fields[] = {
        {CAdvOSDWgt::tr("Effect"), m_effect},          {CAdvOSDWgt::tr("Font Size"), m_fontSize},
        {CAdvOSDWgt::tr("Font Color"), m_colorEdit},   {CAdvOSDWgt::tr("Min.Margin"), m_margin},
        {CAdvOSDWgt::tr("Date Format"), m_dateFormat}, {CAdvOSDWgt::tr("Time Format"), m_timeFormat},
    };
    for (const auto& [label, field] : fields) {
        auto* row = new QWidget;
        FormGrid::addField(FormGrid::make(1, row), 0, 0, label, field);
        column->addWidget(row);
        if (auto* combo = qobject_cast<QComboBox*>(field))
            connect(combo, qOverload<int>(&QComboBox::currentIndexChanged), this,
                    &COsdStyleGroup::sigStyleChanged);
    }
}

void COsdStyleGroup::setStyleCfg(const KAVRIX_OSD_CAP_S& capability, const KAVRIX_OSD_CONTENT_STYLE_S& style,
                                 bool withEffects)
{
    const QSignalBlocker noChange(this);
    m_effect->clear();
    m_margin->clear();
    if (withEffects) {
        fillCodes(m_effect, OsdRules::fontStyles(capability), OsdRules::fontStyleText);
        fillTexts(m_margin, {CAdvOSDWgt::tr("None"), CAdvOSDWgt::tr("Single"), CAdvOSDWgt::tr("Double")});
    }
    fillTexts(m_fontSize, {CAdvOSDWgt::tr("X-large"), CAdvOSDWgt::tr("Large"), CAdvOSDWgt::tr("Medium"),
                           CAdvOSDWgt::tr("Small")});
    fillCodes(m_dateFormat, OsdRules::dateFormats(capability), OsdRules::dateFormatText);
    fillCodes(m_timeFormat, OsdRules::timeFormats(capability), OsdRules::timeFormatText);

    selectCode(m_effect, style.fontStyle);
    selectCode(m_fontSize, style.fontSize);
    showColor(style.fontColor);
    selectCode(m_margin, style.minMargin);
    selectCode(m_dateFormat, style.dateFormat);
    selectCode(m_timeFormat, style.timeFormat);

    // The row of a field is its parent.
    m_effect->parentWidget()->setVisible(withEffects);
    m_margin->parentWidget()->setVisible(withEffects);
    m_fontSize->parentWidget()->setVisible(capability.fontSizeSupported);
    m_colorEdit->parentWidget()->setVisible(capability.fontColorSupported);
}

void COsdStyleGroup::getStyleCfg(KAVRIX_OSD_CONTENT_STYLE_S& style) const
{
    style.fontStyle = m_effect->currentData().toUInt();
    style.minMargin = m_margin->currentData().toUInt();
    style.dateFormat = m_dateFormat->currentData().toUInt();
    style.timeFormat = m_timeFormat->currentData().toUInt();
    if (m_fontSize->isVisibleTo(this))
        style.fontSize = m_fontSize->currentData().toUInt();
    if (m_colorEdit->isVisibleTo(this))
        style.fontColor = m_color;
}

void COsdStyleGroup::showColor(uint32_t color)
{
    m_color = color;
    const QString name = QColor(color).name();
    m_colorEdit->setText(name);
    m_swatch->setStyleSheet(QStringLiteral("CEmbedBtn { border: 1px solid #8C96A3; background-color: %1; }"
                                           "CEmbedBtn:focus { border: 2px solid #588DE8; }")
                                .arg(name));
}

void COsdStyleGroup::onColorBtnClicked()
{
    const DialogPtr dialog(new QColorDialog(this));
    dialog->setOption(QColorDialog::DontUseNativeDialog);
    dialog->setCurrentColor(QColor(m_color));
    if (const auto* buttons = dialog->findChild<QDialogButtonBox*>()) {
        QPushButton* ok = buttons->button(QDialogButtonBox::Ok);
        ok->setText(CAdvOSDWgt::tr("OK"));
        // The style sheet fills the button of this name, once it is applied again.
        ok->setObjectName("oOkBtn");
        ok->style()->unpolish(ok);
        ok->style()->polish(ok);
        buttons->button(QDialogButtonBox::Cancel)->setText(CAdvOSDWgt::tr("Cancel"));
    }
    if (dialog->exec() != QDialog::Accepted || !dialog)
        return;
    showColor(dialog->selectedColor().rgb() & RGB_MASK);
    emit sigStyleChanged();
}

#include "moc_COsdStyleGroup.cpp"
