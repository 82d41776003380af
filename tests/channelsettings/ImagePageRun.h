/*
 * Puts the image page on a simulated channel and closes the circle between them. A change signal
 * makes the page write its controls into config, the engine sends that record to the device, and
 * the name of the group is noted for takeSaves. In the other direction, load reads the device
 * through onDevice into config and fills the page from it. The static helpers act as the user and
 * need a visible page, and differences compares records word by word.
 */
#pragma once

#include "SiteControl.h"
#include "channelsettings/CAdvImageWgt.h"
#include "configure/Image.h"
#include "configure/ImageRules.h"
#include "support/EngineRun.h"
#include "support/ModalAnswers.h"
#include "support/ProgramFolder.h"
#include "support/WarningGuard.h"
#include "support/Widgets.h"

#include <QAbstractItemView>
#include <QComboBox>
#include <QLineEdit>
#include <QtTest>

/// The image page on a simulated channel. Every change that it reports is written through the engine at once.
class ImagePageRun
{
    // These three are declared first, so they are ready before the device, channel and page and
    // are destroyed after them.
    ProgramFolder m_folder;
    WarningGuard m_guard;
    EngineRun m_engine;

public:
    // Access and scene support are set before the first load, and the signals are connected before
    // it too, so a save caused by mere filling is recorded.
    ImagePageRun(const QString& address, int channelId, ImageRules::Access access = {})
        : device(SiteControl::device(address)), channel(EngineRun::loggedIn(address))
    {
        channel.m_lChannelId = channelId;
        channel.m_bLapi = access.lapi;
        page.setLapi(access.lapi);
        page.setChnAccessType(access.type);
        page.setSceneSupported(true);
        saveOn(&CAdvImageWgt::sigCfgChanged, "enhancement", IMAGE_ENHANCEMENT, &CAdvImageWgt::getEnhanceCfg,
               config.enhancement);
        saveOn(&CAdvImageWgt::sigExposCfgChanged, "exposure", IMAGE_EXPOSURE, &CAdvImageWgt::getExposureCfg,
               config.exposure);
        saveOn(&CAdvImageWgt::sigSmartLightCfgChanged, "lamp", IMAGE_LAMP, &CAdvImageWgt::getLampCfg,
               config.lamp);
        saveOn(&CAdvImageWgt::sigWhiteCfgChanged, "white", IMAGE_WHITE_BALANCE,
               &CAdvImageWgt::getWhiteBalanceCfg, config.whiteBalance);
        // Scenes do not fit saveOn: they go through another engine call, and the numbers of the
        // written ones become part of the name.
        QObject::connect(&page, &CAdvImageWgt::sigSceneChanged, &page, [this] {
            page.getSceneCfg(config.scenes);
            QStringList writes;
            for (int i = 0; i < config.scenes.writeNum; ++i)
                writes << QString::number(config.scenes.writes[i]);
            save("scenes " + writes.join(','),
                 [this](CCfgCenterThread& engine) { engine.onReadyModifyScene(&config.scenes, channel); });
        });
        page.resize(1058, 1100);
        // Shown before anything is checked, since controls in a hidden window do not count as
        // visible.
        page.show();
        load();
    }

    ~ImagePageRun()
    {
        // The stream is closed while the login is still valid.
        page.stopPlay();
        KAVRIX_Logout(channel.m_lpUserID);
    }

    /// What the channel holds now.
    ImageConfig onDevice() const
    {
        // Read afresh from the device and not taken from config, so it shows what was really
        // written.
        ImageConfig held;
        const int id = int(channel.m_lChannelId);
        const auto read = [&](int command, auto& record) {
            // The type of the member decides which record is read, so command and member must
            // belong together.
            record = device.record<std::decay_t<decltype(record)>>(command, id);
        };
        KAVRIX_GetDeviceCapability(channel.m_lpUserID, id, KAVRIX_CAP_IMAGE, &held.capability,
                                   sizeof held.capability, nullptr);
        read(KAVRIX_GET_IMAGE_ENHANCE, held.enhancement);
        read(KAVRIX_GET_IMAGE_EXPOSURE, held.exposure);
        read(KAVRIX_GET_IMAGE_LAMP, held.lamp);
        read(KAVRIX_GET_WHITE_BALANCE, held.whiteBalance);
        read(KAVRIX_GET_CURRENT_SCENE, held.scenes.current);
        read(KAVRIX_GET_ALL_SCENE_TEMPLATE, held.scenes.allTemplates);
        read(KAVRIX_GET_SCENE_AUTO_SWITCH, held.scenes.autoSwitch);
        read(KAVRIX_GET_DEFAULT_SCENE, held.scenes.defaultScene);
        return held;
    }

    /// Fills the page from the channel, with what `alter` makes of its records.
    void load(const std::function<void(ImageConfig&)>& alter = [](ImageConfig&) {})
    {
        config = onDevice();
        // The current scene serves as an index, so it must lie within the templates.
        config.scenes.oneTemplate = config.scenes.allTemplates.templates[config.scenes.current.value];
        // Only the page's copy is altered; the device keeps its own values until a group is saved.
        alter(config);
        page.setImageConfig(config);
        QCoreApplication::processEvents();
    }

    /// What was saved since the last call, such as "exposure" or "scenes 7,8"; "refused" where the device
    /// has.
    QString takeSaves() { return std::exchange(m_saves, {}).join(' '); }
    bool hasSaves() const { return !m_saves.isEmpty(); }

    QWidget* operator[](const char* name) const { return child<QWidget>(&page, name); }

    /// Opens the list of a box and picks an entry with the keyboard.
    static void choose(QWidget* box, const QString& text)
    {
        auto* combo = qobject_cast<QComboBox*>(box);
        QVERIFY2(combo->isVisible() && combo->isEnabled(), qPrintable(combo->objectName()));
        QVERIFY2(combo->findText(text) >= 0, qPrintable(text));
        focus(combo);
        // F4 opens the list and Home goes to its first entry, so an entry at index 3 takes three
        // Downs before Return.
        QTest::keyClick(combo, Qt::Key_F4);
        QTest::keyClick(combo->view(), Qt::Key_Home);
        for (int i = combo->findText(text); i > 0; --i)
            QTest::keyClick(combo->view(), Qt::Key_Down);
        QTest::keyClick(combo->view(), Qt::Key_Return);
    }

    /// Types over the text of an edit, or of the first one inside a field, and ends with a key.
    static void type(QWidget* field, const QString& text, Qt::Key end = Qt::Key_Enter)
    {
        // A slider field holds its edit as a child, while other names belong to the edit itself.
        auto* edit =
            qobject_cast<QLineEdit*>(field) ? static_cast<QLineEdit*>(field) : child<QLineEdit>(field);
        QVERIFY2(edit->isVisible() && edit->isEnabled(), qPrintable(field->objectName()));
        focus(edit);
        QTest::keyClick(edit, Qt::Key_A, Qt::ControlModifier);
        // Needed for an empty text, which sends no keys and would leave the old content selected.
        QTest::keyClick(edit, Qt::Key_Backspace);
        QTest::keyClicks(edit, text);
        QTest::keyClick(edit, end);
    }

    static void press(QWidget* button)
    {
        focus(button);
        // Clicks near the left edge, where a check box has its mark even if the widget is much
        // wider.
        QTest::mouseClick(button, Qt::LeftButton, {}, QPoint(6, button->height() / 2));
    }

    static void focus(QWidget* widget)
    {
        widget->activateWindow();
        // Key focus takes effect only in an active window, so the activation is awaited first.
        QVERIFY(QTest::qWaitForWindowActive(widget->window()));
        widget->setFocus();
    }

    DeviceControl device;
    CUIDeviceBean channel;
    // Shared by both directions: load fills it, and the page's getters overwrite single groups
    // before they are sent.
    ImageConfig config;
    CAdvImageWgt page;

private:
    template <class Record>
    void saveOn(void (CAdvImageWgt::*signal)(), const char* name, IMAGE_ITEM_E item,
                void (CAdvImageWgt::*collect)(Record&) const, Record& record)
    {
        // The record is held by reference because it is a part of config, which load replaces in
        // place; the other arguments are copied, as they end with the call.
        QObject::connect(&page, signal, &page, [=, &record] {
            (page.*collect)(record);
            save(name, [&](CCfgCenterThread& engine) {
                engine.onReadyModifyImage(item, &record, channel, &config.capability);
            });
        });
    }

    void save(const QString& name, const std::function<void(CCfgCenterThread&)>& send)
    {
        // A refused write is listed as well, so a test that expects a group name fails on it.
        m_saves << (m_engine.carryOut(send).flag ? name : "refused");
    }

    QStringList m_saves;
};

/// The offsets of the 32-bit words in which two records differ.
template <class Record>
QList<int> differences(const Record& one, const Record& other)
{
    QList<int> offsets;
    // Compares four bytes at a time; a difference in the second word gives 4. A remainder shorter
    // than a word is not looked at.
    for (size_t offset = 0; offset + 4 <= sizeof one; offset += 4) {
        if (std::memcmp(reinterpret_cast<const char*>(&one) + offset,
                        reinterpret_cast<const char*>(&other) + offset, 4))
            offsets << int(offset);
    }
    return offsets;
}
