/*
 * Builds the form for the server that a device reports to, and moves its values between the fields
 * and a record. setServerCfg keeps a copy of the device's record in m_server and shows it.
 * getServerCfg checks the fields through complaint, starts from that copy and overwrites only what
 * the chosen platform uses, so setServerCfg has to run first for the rest to hold the device's
 * values. The platform combo box decides which frames show, which fields are checked and which are
 * written.
 */
#include "CAdvServerWgt.h"

#include "CustomEdt.h"
#include "base/CCustomizedProduct.h"
#include "base/Common.h"
#include "configure/ServerSettings.h"
#include "device/RecordText.h"
#include "widgets/CGroupHeading.h"
#include "widgets/CLimitValidator.h"
#include "widgets/Fields.h"
#include "widgets/IpWidget.h"
#include "widgets/Messages.h"

#include <QBoxLayout>
#include <QCheckBox>
#include <QComboBox>
#include <QLabel>

namespace
{

constexpr int LeastPort = 1025;
constexpr int MostPort = 65535;

/// This page's labels and entries are longer than the form grid's.
constexpr int LabelWidth = 200;
constexpr int FieldWidth = 240;

QGridLayout* makeRows(QWidget* frame)
{
    QGridLayout* grid = FormGrid::make(1, frame);
    grid->setColumnMinimumWidth(0, LabelWidth);
    grid->setContentsMargins(0, 0, 0, FormGrid::RowGap);
    return grid;
}

template <class Field>
Field* addRow(QGridLayout* grid, int row, const QString& label, Field* field)
{
    field->setFixedSize(FieldWidth, FormGrid::FieldHeight);
    FormGrid::addField(grid, row, 0, label, field);
    return field;
}

void addHeading(QGridLayout* grid, const QString& text)
{
    grid->addWidget(new CGroupHeading(text), 0, 0, 1, -1, Qt::AlignTop);
    grid->setRowMinimumHeight(0, FormGrid::FieldHeight + 2);
}

/// A text that the user has left alone keeps its bytes, whatever they are.
template <std::size_t Size>
void takeText(const QLineEdit* edit, char (&field)[Size])
{
    // The edit cuts a text to its maximum length, so the record's text is cut the same way before
    // comparing. With a maximum of 32, a record text of 40 characters shows its first 32; left
    // alone it compares equal, and all 40 stay in the record.
    if (edit->text() != recordText(field).left(edit->maxLength()))
        setRecordText(field, edit->text());
}

} // namespace

CAdvServerWgt::CAdvServerWgt(QWidget* parent) : QWidget(parent)
{
    setObjectName("CAdvServerWgt");
    QVBoxLayout* layout = makePageLayout(this);
    layout->addWidget(makeServerFrame());
    layout->addWidget(m_deviceFrame = makeDeviceFrame());
    layout->addWidget(m_userFrame = makeUserFrame());
    layout->addWidget(m_databaseFrame = makeDatabaseFrame());
    layout->addStretch();
    tipWithOwnTexts(this);

    connect(m_port, &CVTLineEdit::sigFocusInOut, this, &CAdvServerWgt::slotFocusInOut);
    connect(m_platform, qOverload<int>(&QComboBox::currentIndexChanged), this,
            &CAdvServerWgt::soltPlatformTypeChange);
    // The first item became current as it was added, before the connection above existed, so no
    // signal has set the frames yet.
    soltPlatformTypeChange(0);
}

QWidget* CAdvServerWgt::makeServerFrame()
{
    auto* frame = new QWidget;
    QGridLayout* grid = makeRows(frame);
    addHeading(grid, tr("Intelligent Server"));
    m_address = addRow(grid, 1, tr("Server IP"), named<IpWidget>("oServerIPWgt"));

    m_port = addRow(grid, 2, tr("Server Port"), named<CVTLineEdit>("oServerPortEdt"));
    m_port->setNumRange(MostPort, LeastPort);
    m_port->setValidator(new CLimitValidator(LeastPort, MostPort, m_port));
    m_port->setToolTip(QStringLiteral("[%1~%2]").arg(LeastPort).arg(MostPort));

    m_platform = addRow(grid, 3, tr("Platform Communication Type"), makeCombo("oPlatformTypeCbo"));
    const bool customised = CCustomizedProduct::instance()->m_oProductInfo.m_nCustomized;
    // The order of the items matters: soltPlatformTypeChange goes by index, with OwnProtocol at 0
    // and ImageDatabase at 1. A customised product changes just the label, not the stored code.
    m_platform->addItem(customised ? QStringLiteral("KR-V2") : tr("KRT"), uint(OwnProtocol));
    m_platform->addItem(tr("Video&Image Database"), uint(ImageDatabase));
    return frame;
}

QWidget* CAdvServerWgt::makeDeviceFrame()
{
    auto* frame = named<QWidget>("oDevLabelFrm");
    QGridLayout* grid = makeRows(frame);
    m_cameraNo = addRow(grid, 0, tr("Camera No."), named<CVTLineEdit>("oCamerNoEdt"));
    m_cameraNo->setInputType(CVTLineEdit::FreeText, 32, 0);
    m_deviceNo = addRow(grid, 1, tr("Device No."), named<CVTLineEdit>("oDevNoEdt"));
    m_deviceNo->setInputType(CVTLineEdit::ShortIdentifier, 32, 1);
    return frame;
}

QWidget* CAdvServerWgt::makeUserFrame()
{
    auto* frame = named<QWidget>("oUserLabelFrm");
    QGridLayout* grid = makeRows(frame);
    m_deviceId = addRow(grid, 0, tr("Device ID"), named<CVTLineEdit>("oDeviceIDEdt"));
    // The pattern also accepts an empty text; complaint catches that for the platform that needs
    // the ID.
    m_deviceId->setValidator(new QRegularExpressionValidator(QRegularExpression("[0-9]{0,20}"), m_deviceId));
    m_deviceId->setToolTip(tr("1~20 digits."));
    m_userName = addRow(grid, 1, tr("Username"), named<CVTLineEdit>("oUsernameEdt"));
    m_userName->setInputType(CVTLineEdit::ShortIdentifier, 32, 1);
    m_accessCode = addRow(grid, 2, tr("Platform Access Code"), named<CustomEdt>("oAccessCodeEdt"));
    return frame;
}

QWidget* CAdvServerWgt::makeDatabaseFrame()
{
    auto* frame = named<QWidget>("oImageLabelFrm");
    QGridLayout* grid = makeRows(frame);
    grid->setContentsMargins(0, 4, 0, 0);
    addHeading(grid, tr("Video&Image Database Settings"));
    const auto addChoice = [grid](int row, const QString& label, const char* name, const QStringList& texts) {
        QComboBox* combo = addRow(grid, row, label, makeCombo(name));
        // An item's data is the count before it is added, so the codes follow the order of the
        // texts: Percentage Mode 0, Pixel Mode 1, Normalized Mode 2. Reordering the texts would
        // change what is sent.
        for (const QString& text : texts)
            combo->addItem(text, uint(combo->count()));
        return combo;
    };
    m_coordinateMode = addChoice(1, tr("Coordinate Mode"), "oCoordModeCbo",
                                 {tr("Percentage Mode"), tr("Pixel Mode"), tr("Normalized Mode")});
    m_connectionMode =
        addChoice(2, tr("Connection Mode"), "oConnModeCbo", {tr("Standard"), tr("Short Connection")});

    auto* types = new QWidget;
    auto* row = new QHBoxLayout(types);
    row->setContentsMargins(0, 0, 0, 0);
    row->setSpacing(FormGrid::BlockGap);
    const auto addType = [this, row](uint32_t bit, const char* name, const QString& text) {
        row->addWidget(m_reportTypes[bit] = named<QCheckBox>(name));
        m_reportTypes[bit]->setText(text);
    };
    addType(4, "oMotorCheckbx", tr("Motor Vehicle"));
    addType(8, "oNon_MotorCheckbx", tr("Non-Motor Vehicle"));
    addType(2, "oPersonCheckbx", tr("Person"));
    addType(1, "oFaceCheckbx", tr("Face"));
    FormGrid::addField(grid, 3, 0, tr("Report Data Type"), types);
    return frame;
}

void CAdvServerWgt::soltPlatformTypeChange(int index)
{
    // Index -1, no selection, hides the user and database frames but leaves the device frame as it
    // was.
    if (index >= 0)
        m_deviceFrame->setVisible(index == 0);
    m_userFrame->setVisible(index == 1);
    m_databaseFrame->setVisible(index == 1);
}

void CAdvServerWgt::slotFocusInOut(bool in)
{
    // Corrects a low port only when the focus leaves, since a number being typed passes through
    // smaller values: 8000 begins as 8. An empty text converts to 0 and becomes 1025 as well.
    if (!in && m_port->text().toInt() < LeastPort)
        m_port->setText(QString::number(LeastPort));
}

bool CAdvServerWgt::setServerCfg(const KAVRIX_INTELLIGENT_SERVER_S* server)
{
    m_server = *server;
    m_address->setText(recordText(m_server.serverIp));
    m_port->setText(QString::number(m_server.serverPort));
    selectCode(m_platform, m_server.platformType);
    m_cameraNo->setText(recordText(m_server.cameraNo));
    m_deviceNo->setText(recordText(m_server.deviceNo));
    m_deviceId->setText(recordText(m_server.deviceId));
    m_userName->setText(recordText(m_server.userName));
    m_accessCode->showCode(recordText(m_server.accessCode));
    selectCode(m_coordinateMode, m_server.coordinateMode);
    selectCode(m_connectionMode, m_server.connectionMode);
    // A value of 5 checks Motor Vehicle (4) and Face (1) and clears the other two.
    for (auto type = m_reportTypes.cbegin(); type != m_reportTypes.cend(); ++type)
        type.value()->setChecked(m_server.reportDataTypes & type.key());
    return true;
}

// Returns the first complaint, in the order address, platform, then the required fields of the
// chosen platform. Fields of the other platform and an empty camera number raise none.
QString CAdvServerWgt::complaint() const
{
    const QString address = m_address->ipAddress();
    if (address != QLatin1String("0.0.0.0") && !isValidUnicastIp(address, false))
        return tr("Please enter valid IP addresses.");
    if (m_platform->currentIndex() < 0)
        return tr("Please enter platform communication type.");
    if (m_platform->currentData().toUInt() == OwnProtocol)
        return m_deviceNo->text().isEmpty() ? tr("The device number cannot be empty.") : QString();
    if (m_deviceId->text().isEmpty())
        return tr("The device ID cannot be empty.");
    return m_userName->text().isEmpty() ? tr("The username cannot be empty.") : QString();
}

bool CAdvServerWgt::getServerCfg(KAVRIX_INTELLIGENT_SERVER_S* server)
{
    // On a complaint the caller's record is left untouched.
    if (const QString text = complaint(); !text.isEmpty()) {
        showWarning(this, text);
        return false;
    }
    *server = m_server;
    setRecordText(server->serverIp, m_address->ipAddress());
    server->serverPort = m_port->text().toUInt();
    takeCode(m_platform, server->platformType);
    // The fields of the other platform aren't taken, so they go back as the device gave them.
    if (server->platformType == OwnProtocol) {
        takeText(m_cameraNo, server->cameraNo);
        takeText(m_deviceNo, server->deviceNo);
        return true;
    }

    takeText(m_deviceId, server->deviceId);
    takeText(m_userName, server->userName);
    // Without an edit, both the code and accessCodeGiven stay as read, so what the field shows for
    // an untouched code doesn't reach the record.
    if (hasNewAccessCode()) {
        setRecordText(server->accessCode, m_accessCode->text());
        server->accessCodeGiven = 1;
    }
    takeCode(m_coordinateMode, server->coordinateMode);
    takeCode(m_connectionMode, server->connectionMode);
    // Rebuilt from the boxes alone: Motor Vehicle and Person checked give 4 | 2 = 6.
    server->reportDataTypes = 0;
    for (auto type = m_reportTypes.cbegin(); type != m_reportTypes.cend(); ++type)
        server->reportDataTypes |= type.value()->isChecked() ? type.key() : 0;
    return true;
}

bool CAdvServerWgt::hasNewAccessCode() const
{
    return m_accessCode->isModified();
}

#include "moc_CAdvServerWgt.cpp"
