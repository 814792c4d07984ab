#pragma once

#include "platform/FrameLoop.h"
#include "platform/Json.h"

#include <future>
#include <map>

namespace Code {

// What the server had last of each of the player's saves, on the device, in a small file for each. Games write whole
// saves: an answer without something that was there is none, and until a better one comes this counts.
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
    template <class T>
    std::optional<T> Find(const QString& save) const
    {
        try {
            return Json::Read<T>(Read(save));
        } catch (const JsonError&) { // spoilt
            return std::nullopt;
        }
    }

    // To be asked with each answer that lacks something of that. It may be back in a moment; only a server that goes on
    // like that for minutes has lost it, and what is known here goes back there.
    bool IsLost(const QString& save);
    // Since the last such answer there was no better one.
    bool IsInDoubt(const QString& save) const { return _lapses.contains(save); }

    // Waits until all is on the disk.
    static void FinishWriting();

private:
    QByteArray Read(const QString& save) const;

    struct Lapse
    {
        Seconds Since, LastAskedAt;
    };
    QString _folder;
    std::map<QString, std::shared_future<QByteArray>> _noted; // in this run: nobody waits for the disk
    std::map<QString, Lapse> _lapses;
};

} // namespace Code
