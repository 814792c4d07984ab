/*
 * Notes a save in memory at once and lets a worker write it to a file in the player's folder.
 * Readers look among the noted texts first and then on the disk, so they needn't wait for the
 * worker. Until Open has named a user, nothing is written.
 */
#include "save/ServerMemory.h"

#include "platform/DeviceRoom.h"
#include "platform/Log.h"
#include "platform/WaitUntilIdle.h"
#include "platform/WriterOf.h"

#include <QDir>
#include <QStandardPaths>
#include <QUrl>

namespace Code {

namespace {

constexpr Seconds LongestLapse = 5min;
constexpr Seconds LongestPause = 90s; // between two such answers; after a longer one the time begins anew

QByteArray ReadIfThere(const QString& path)
{
    QFile file(path);
    return file.open(QFile::ReadOnly) ? file.readAll() : QByteArray();
}

void Write(const QString& path, const QByteArray& text)
{
    if (ReadIfThere(path) == text)
        return;
    try {
        QDir().mkpath(QFileInfo(path).path());
        DeviceRoom::Shared().Write(path, text, QFile::ReadOwner | QFile::WriteOwner);
    } catch (const std::exception& error) {
        Log::Warning(error.what());
        QFile::remove(path); // what was there is out of date
    }
}

} // namespace

void ServerMemory::Open(const QString& userId)
{
    const auto folder = QStandardPaths::writableLocation(QStandardPaths::AppDataLocation) + "/saves/";
    // The id is encoded to stay a single folder name: a/b becomes a%2Fb.
    _folder = userId.isEmpty() ? QString() : folder + QUrl::toPercentEncoding(userId) + ".server/";
    _noted.clear();
    _lapses.clear();
}

void ServerMemory::DeleteAll()
{
    if (_folder.isEmpty())
        return;
    _noted.clear();
    // A write still waiting would bring the folder back after its removal.
    FinishWriting();
    QDir(_folder).removeRecursively();
}

void ServerMemory::Note(const QString& save, std::function<QByteArray()> text)
{
    _lapses.erase(save);
    if (_folder.isEmpty())
        return;
    // What it is made of isn't needed any more.
    auto make = [text = std::move(text)]() mutable { return std::exchange(text, {})(); };
    // Deferred: whoever asks first, worker or reader, makes the text, and both share it.
    const auto made = _noted[save] = std::async(std::launch::deferred, std::move(make)).share();
    // The path is fixed now, so a late write still lands with the right player after Open.
    WriterOf<ServerMemory>().start([path = _folder + save + ".json", made] { Write(path, made.get()); });
}

std::function<QByteArray()> ServerMemory::ReaderOf(const QString& save) const
{
    // The returned function holds its own future or path, so it can run on a worker while the map
    // changes.
    if (const auto noted = _noted.find(save); noted != _noted.end())
        return [text = noted->second] { return text.get(); };
    if (_folder.isEmpty())
        return [] { return QByteArray(); };
    return [path = _folder + save + ".json"] { return ReadIfThere(path); };
}

bool ServerMemory::Has(const QString& save) const
{
    return _noted.contains(save) || (!_folder.isEmpty() && QFile::exists(_folder + save + ".json"));
}

bool ServerMemory::NoteLapse(const QString& save)
{
    const auto now = FrameLoop::Current().RealTime();
    auto& lapse = _lapses.try_emplace(save, now, now).first->second;
    // Answers at 0, 80, 160, 240 and 320 s make one lapse of 320 s, long enough for true. A gap of
    // 100 s would start it anew.
    if (now - lapse.LastAskedAt > LongestPause)
        lapse.Since = now;
    lapse.LastAskedAt = now;
    return now - lapse.Since >= LongestLapse;
}

void ServerMemory::FinishWriting()
{
    WaitUntilIdle(WriterOf<ServerMemory>());
}

} // namespace Code
