/*
 * Plays through firmware upgrades on the site's clock, for a device itself or for the cameras
 * behind a recorder. A device goes through KAVRIX_UpgradeDevice first and takes the file with
 * KAVRIX_UploadDeviceFirmware once it is ready; KAVRIX_UpgradeDeviceChl does without that
 * preparation. Both send the file through transfer() and then let install() fix the remaining
 * moments and schedule the new version. KAVRIX_GetUpgradeStatus only reads those moments, kept in
 * the device's upgrades by channel, with 0 for the device itself.
 */
#include "Call.h"
#include "Device.h"
#include "LocalPath.h"
#include "RecordFields.h"

#include <QFile>

#include <algorithm>

// In seconds.
constexpr double preparing = 2;
constexpr double transferring = 5;
constexpr double writing = 5;
constexpr double restarting = 3;

/// Reads the whole file, as sending it would.
static bool readFirmware(const QString& path, QByteArray& firstLine)
{
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly))
        return false;
    // Limited to 256 bytes, so a large file without line breaks is not loaded as one line.
    firstLine = file.readLine(256);
    QByteArray block(1 << 20, Qt::Uninitialized);
    while (file.read(block.data(), block.size()) > 0) {
    }
    // The loop ends alike at the end of the file and on a failed read; only error() tells them
    // apart.
    return file.error() == QFile::NoError;
}

/// Sends a file to the device and says what it is. The transfer takes its time.
static int32_t transfer(Call& call, const QString& path, QByteArray& firstLine)
{
    const bool read = call.outside([&] { return readFirmware(path, firstLine); });
    // An unreadable file fails at once, without the time of a transfer.
    return read ? call.take(transferring, call.site.fileTimeOut) : int32_t(KAVRIX_ERROR_FILE);
}

/// The device installs on its own what it has received, at the earliest from a moment on.
static void install(Site& site, const std::shared_ptr<Device>& device, int channel, double from,
                    const FirmwareHeader& firmware)
{
    // The channel has to be 0 or the id of one of the device's channels, because the camera found
    // here is used directly.
    const auto camera = std::find_if(device->channels.begin(), device->channels.end(),
                                     [channel](const Channel& other) { return other.id == channel; });
    const bool itself = channel == 0;
    const int result = firmware.resultOn(itself ? device->model : camera->model);
    // An outcome set for the camera comes before the one set for the whole device. It replaces
    // only a success: firmware that does not fit keeps its own result.
    const QJsonValue ends =
        !itself && camera->upgradeEnds.isDouble() ? camera->upgradeEnds : device->traits.value("upgradeEnds");

    Upgrade& upgrade = device->upgrades[channel];
    upgrade.writing = from;
    upgrade.result = result == KAVRIX_UPGRADE_DONE ? ends.toInt(result) : result;
    if (result != KAVRIX_UPGRADE_DONE) {
        upgrade.written = upgrade.done = from; // told at once
        return;
    }
    // An outcome of 0 stands for an upgrade that never ends: status() goes on reporting that it is
    // being written.
    upgrade.written = upgrade.done = upgrade.result ? from + writing : Upgrade::Never;
    if (upgrade.result != KAVRIX_UPGRADE_DONE)
        return;

    const double now = site.time.now();
    if (!itself) {
        // The camera is looked up again by id when the time comes, since the channels may have
        // changed by then. The captured pointer keeps the device alive until that moment.
        site.later(upgrade.done - now, [&site, device, channel, version = firmware.version] {
            for (Channel& camera : device->channels) {
                if (camera.id == channel)
                    camera.version = version;
            }
            site.changed(*device);
        });
        return;
    }
    // A recorder shows that everything is written before it goes away. Logins outlast this restart.
    const double away = upgrade.written + (device->isRecorder() ? 2 : 0);
    // From the start of writing, a recorder is done after 5 + 2 + 3 = 10 seconds and another
    // device after 8. Between written and done, status() reports writing at 100 percent.
    upgrade.done = away + restarting;
    site.later(away - now, [&site, device, version = firmware.version] {
        site.leave(*device, Device::Restarting, restarting);
        site.later(restarting, [&site, device, version] {
            device->version = version;
            // The channels of a camera are its own lenses and share its firmware; those behind a
            // recorder keep their versions.
            if (!device->isRecorder()) {
                for (Channel& lens : device->channels)
                    lens.version = version;
            }
            site.changed(*device);
        });
    });
}

int32_t KAVRIX_UpgradeDevice(void* login, int32_t, void*)
{
    return onDevice(login, {"KAVRIX_UpgradeDevice"}, [](Call& call) {
        const double now = call.site.time.now();
        Upgrade& upgrade = call.device->upgrades[0];
        // Somebody else was first.
        if (upgrade.isRunning(now))
            return KAVRIX_ERROR_REFUSED;
        // Clears what an earlier upgrade left. Asking again before the transfer starts the
        // preparation over.
        upgrade = {};
        upgrade.ready = now + preparing;
        return KAVRIX_ERROR_NONE;
    });
}

int32_t KAVRIX_GetUpgradeStatus(void* login, int32_t channel, stUpgradeStatus* status)
{
    return onDevice(login, answerIn("KAVRIX_GetUpgradeStatus", status, 0, channel), [=](Call& call) {
        if (channel != 0 && !call.device->channel(channel))
            return KAVRIX_ERROR_CHANNEL;
        // Looked up with find(), so that asking does not create an entry. Without one, a default
        // Upgrade gives the zeroed status.
        const auto upgrade = call.device->upgrades.find(channel);
        *status = (upgrade == call.device->upgrades.end() ? Upgrade() : upgrade->second)
                      .status(call.site.time.now(), channel);
        return KAVRIX_ERROR_NONE;
    });
}

int32_t KAVRIX_UploadDeviceFirmware(void* login, const char* path, void*)
{
    return onDevice(login, {"KAVRIX_UploadDeviceFirmware", 0, -1, path}, [path](Call& call) {
        if (!path)
            return int32_t(KAVRIX_ERROR_PARAMETER);
        const double now = call.site.time.now();
        Upgrade& upgrade = call.device->upgrades[0];
        // Open only from ready until a transfer begins. Without a KAVRIX_UpgradeDevice before it,
        // ready is Never and the file is refused.
        if (now < upgrade.ready || now >= upgrade.transfer)
            return int32_t(KAVRIX_ERROR_REFUSED);
        upgrade.transfer = now;
        // An estimate that lets status() show progress while the file is on its way: 83 percent
        // after 5 of 6 seconds. install() sets the real moment.
        upgrade.writing = now + transferring + 1; // until it is known better
        QByteArray firstLine;
        const int32_t error = transfer(call, localPath(path), firstLine);
        // A failed transfer drops the entry, so the caller has to begin again with
        // KAVRIX_UpgradeDevice.
        if (error)
            call.device->upgrades.erase(0);
        else
            install(call.site, call.device, 0, call.site.time.now(), FirmwareHeader(firstLine));
        return error;
    });
}

int32_t KAVRIX_UpgradeDeviceChl(void* login, const KAVRIX_UPGRADE_CHANNELS_S* request, char[512])
{
    return onDevice(login, {"KAVRIX_UpgradeDeviceChl"}, [request](Call& call) {
        if (!request || request->kind != 3 || request->channelCount < 0 || request->channelCount > 512)
            return int32_t(KAVRIX_ERROR_PARAMETER);
        Device& device = *call.device;
        if (!device.isRecorder())
            return int32_t(KAVRIX_ERROR_NOT_SUPPORTED);
        // Recorded before the channels are checked, so requests that fail on a channel are kept as
        // well.
        call.site.channelUpgrades.push_back(toBytes(*request));
        std::vector<int> channels(request->channels, request->channels + request->channelCount);
        for (int id : channels) {
            const Channel* channel = device.channel(id);
            if (!channel || channel->status != Channel::Online)
                return int32_t(KAVRIX_ERROR_CHANNEL);
        }
        // A request without channels means the recorder itself.
        if (channels.empty())
            channels.push_back(0);

        Upgrade received;
        received.ready = received.transfer = call.site.time.now();
        // All channels are checked before the first one is marked, so a refusal leaves no running
        // upgrade behind.
        for (int id : channels) {
            if (device.upgrades[id].isRunning(received.transfer))
                return int32_t(KAVRIX_ERROR_REFUSED);
        }
        for (int id : channels)
            device.upgrades[id] = received;
        QByteArray firstLine;
        const QString path = localPath(textOf(request->path), true);
        // The file is sent once for all channels. Meanwhile they count as running, which turns
        // away a second request for them.
        const int32_t error = transfer(call, path, firstLine);
        // One after another, behind those that are still being written.
        double free = call.site.time.now();
        for (const auto& [id, upgrade] : device.upgrades) {
            // The channels of this request still have done at Never and are passed over, as is an
            // upgrade that never ends.
            if (upgrade.done < Upgrade::Never)
                free = std::max(free, upgrade.done);
        }
        for (int id : channels) {
            if (error) {
                device.upgrades.erase(id);
                continue;
            }
            install(call.site, call.device, id, free, FirmwareHeader(firstLine));
            // With free at 100, three fitting cameras are written from 100, 105 and 110. Firmware
            // for the wrong model is done at once and takes no time from the next, and an upgrade
            // that never ends holds it up for 5 seconds only.
            free = std::min(device.upgrades[id].done, free + writing);
        }
        return error;
    });
}
