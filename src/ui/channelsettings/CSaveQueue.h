#pragma once

#include <QList>

#include <functional>
#include <optional>
#include <utility>

/// Lets saves run one after the other. Each writes a whole record, so of two that ran side by side the
/// earlier could reach a device last and undo the later.
class CSaveQueue
{
public:
    /// Starts the save at once when no other is under way.
    void add(const std::function<void()>& start)
    {
        m_saves.append(start);
        if (m_saves.size() == 1)
            start();
    }

    /// The save under way has ended. Starts the next one, or else says whether all of this run succeeded.
    std::optional<bool> endFirst(bool succeeded)
    {
        m_allSucceeded &= succeeded;
        m_saves = m_saves.mid(1);
        if (m_saves.isEmpty())
            return std::exchange(m_allSucceeded, true);
        const std::function<void()> start = m_saves.first();
        start();
        return std::nullopt;
    }

private:
    QList<std::function<void()>> m_saves; ///< the first is under way
    bool m_allSucceeded = true;
};
