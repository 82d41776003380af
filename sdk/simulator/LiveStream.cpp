#include "LiveStream.h"

#include "Configuration.h"
#include "Device.h"
#include "KXDisplay.h"
#include "OnScreenTexts.h"
#include "RecordFields.h"
#include "Site.h"

#include <QHash>

#include <algorithm>
#include <chrono>
#include <utility>

LiveStream::LiveStream(std::shared_ptr<Session> login, int channel)
    : session(std::move(login)), m_channel(channel),
      m_seed(qHash(session->device->serial) + unsigned(channel))
{
    ++Site::instance().openStreams;
}

LiveStream::~LiveStream()
{
    // Still joinable when its own receiver was the one to stop it.
    if (m_thread.joinable())
        m_thread.detach();
}

void LiveStream::start(Receiver receiver)
{
    const std::lock_guard<std::mutex> joining(m_joining);
    const std::lock_guard<std::mutex> lock(m_mutex);
    if (!m_stopped && !m_thread.joinable())
        m_thread =
            std::thread([self = shared_from_this(), receiver = std::move(receiver)] { self->run(receiver); });
}

void LiveStream::stop()
{
    {
        const std::lock_guard<std::mutex> lock(m_mutex);
        if (!m_stopped) {
            const auto site = Site::instance().lock();
            --Site::instance().openStreams;
        }
        m_stopped = true;
        m_wake.notify_all();
    }
    if (m_runner == std::this_thread::get_id())
        return;
    // Whoever comes second waits for the end as well.
    const std::lock_guard<std::mutex> joining(m_joining);
    if (m_thread.joinable())
        m_thread.join();
}

void LiveStream::run(const Receiver& receiver)
{
    m_runner = std::this_thread::get_id();
    TestPicture picture(m_seed);
    auto next = std::chrono::steady_clock::now();
    for (int64_t number = 0;; ++number) {
        {
            std::unique_lock<std::mutex> lock(m_mutex);
            next = std::max(next + std::chrono::milliseconds(40), std::chrono::steady_clock::now());
            if (m_wake.wait_until(lock, next, [this] { return m_stopped; }))
                return;
        }
        if (!isAlive())
            continue;
        picture.setLook(look());
        const OnScreenTexts texts(*session->device, m_channel);
        tagCodeDisplayDataS data{};
        data.pixels = picture.draw(number).data();
        data.texts = texts.areas().data();
        data.textCount = int32_t(texts.areas().size());
        data.number = number;
        // This is how the pictures leave the decoder: callers exchange the two.
        data.width = TestPicture::Height;
        data.height = TestPicture::Width;
        receiver(data);
    }
}

bool LiveStream::isAlive() const
{
    Site& site = Site::instance();
    const auto lock = site.lock();
    return site.sessions.find(session->handle) && session->start == session->device->starts &&
           session->device->presence == Device::Present;
}

TestPicture::Look LiveStream::look() const
{
    constexpr int nightMode = 2;
    const auto lock = Site::instance().lock();
    QByteArray enhancement;
    QByteArray exposure;
    if (readRecord(*session->device, m_channel, KAVRIX_GET_IMAGE_ENHANCE, enhancement) ||
        readRecord(*session->device, m_channel, KAVRIX_GET_IMAGE_EXPOSURE, exposure))
        return {};
    const auto levels = fromBytes<KAVRIX_IMAGE_ENHANCE_S>(enhancement);
    return {levels.brightness, levels.contrast, levels.saturation, levels.imageRotation,
            fromBytes<KAVRIX_IMAGE_EXPOSURE_S>(exposure).dayNightMode == nightMode};
}
