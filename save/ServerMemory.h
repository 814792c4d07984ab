#pragma once

#include "platform/FrameLoop.h"
#include "platform/Json.h"

#include <future>
#include <map>
#include <set>

namespace Code {

// Keeps on the device what the server had last of each of the player's saves, in a small file for each. Games only
// write whole saves. So an answer that lacks something that was there before can't be right, and this copy counts until
// a better one comes.
class ServerMemory
{
public:
    // Whose it is from now on. That of nobody isn't remembered.
    void Open(const QString& userId);
    void DeleteAll();

    // The server has told of a save, or has taken it. A worker makes the text and writes it; a device without room for
    // it remembers nothing.
    void Note(const QString& save, std::function<QByteArray()> text);
    void Forget(const QString& save)
    {
        Note(save, [] { return QByteArray("null"); });
    }
    bool Has(const QString& save) const;
    // Reads it, also on a worker: null when there is none.
    std::function<QByteArray()> ReaderOf(const QString& save) const;
    template <class T>
    std::optional<T> Find(const QString& save) const
    {
        try {
            return Json::Read<T>(ReaderOf(save)());
        } catch (const JsonError&) { // spoilt
            return std::nullopt;
        }
    }

    // What the server had before, where its answer lacks something of that. Games write each time what they have
    // written once, so such an answer can't be right, and this counts instead.
    template <class T>
    struct Former
    {
        T Saved;
        bool IsLost; // see NoteLapse
    };
    template <class T>
    std::optional<Former<T>> FindInsteadOf(const QString& save, const std::set<QString>& missing, const auto& missingIn)
    {
        auto last = missing.empty() ? std::nullopt : Find<T>(save);
        if (!last || std::ranges::includes(missingIn(*last), missing))
            return std::nullopt;
        return Former<T>{std::move(*last), NoteLapse(save)};
    }

    // The server has answered without something that it had before. That may be over in a moment, and this is false.
    // After five minutes of such answers it is true: the server has lost the save, and what is known here goes back
    // there.
    bool NoteLapse(const QString& save);
    // Whether the latest answer was such a one.
    bool IsInDoubt(const QString& save) const { return _lapses.contains(save); }

    // Waits until all is on the disk.
    static void FinishWriting();

private:
    struct Lapse
    {
        Seconds Since, LastAskedAt;
    };
    QString _folder;
    std::map<QString, std::shared_future<QByteArray>> _noted; // in this run: nobody waits for the disk
    std::map<QString, Lapse> _lapses;
};

} // namespace Code
