#include "save/ServerMemory.h"

#include "platform/Files.h"
#include "platform/Log.h"
#include "platform/WaitUntilIdle.h"

#include <QDir>
#include <QStandardPaths>
#include <QUrl>

namespace Code {

namespace {

constexpr Seconds LongestLapse = 5min;
constexpr Seconds LongestPause = 90s; // between two questions: what the server had told meanwhile nobody knows

// A single thread: no older text lands over a newer one.
QThreadPool& Writer()
{
    static QThreadPool writer;
    writer.setMaxThreadCount(1);
    return writer;
}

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
        WriteFile(path, text, QFile::ReadOwner | QFile::WriteOwner);
    } catch (const std::exception& error) {
        Log::Warning(error.what());
        QFile::remove(path); // what was there is out of date
    }
}

} // namespace

void ServerMemory::Open(const QString& userId)
{
    const auto folder = QStandardPaths::writableLocation(QStandardPaths::AppDataLocation) + "/saves/";
    _folder = userId.isEmpty() ? QString() : folder + QUrl::toPercentEncoding(userId) + ".server/";
    _lapses.clear();
}

void ServerMemory::DeleteAll()
{
    if (_folder.isEmpty())
        return;
    FinishWriting();
    QDir(_folder).removeRecursively();
}

void ServerMemory::Note(const QString& save, std::function<QByteArray()> text)
{
    _lapses.erase(save);
    if (_folder.isEmpty())
        return;
    _noted.insert(save);
    Writer().start([path = _folder + save + ".json", text = std::move(text)] { Write(path, text()); });
}

QByteArray ServerMemory::Read(const QString& save) const
{
    if (_folder.isEmpty())
        return {};
    if (_noted.contains(save)) // it may still be on its way to the disk
        FinishWriting();
    return ReadIfThere(_folder + save + ".json");
}

bool ServerMemory::IsLost(const QString& save)
{
    const auto now = FrameLoop::Current().RealTime();
    auto& lapse = _lapses.try_emplace(save, now, now).first->second;
    if (now - lapse.LastAskedAt > LongestPause)
        lapse.Since = now;
    lapse.LastAskedAt = now;
    return now - lapse.Since >= LongestLapse;
}

void ServerMemory::FinishWriting()
{
    WaitUntilIdle(Writer());
}

} // namespace Code
