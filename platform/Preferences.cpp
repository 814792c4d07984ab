#include "platform/Preferences.h"

#include "platform/DeviceRoom.h"
#include "platform/FrameLoop.h"
#include "platform/Json.h"
#include "platform/Log.h"
#include "platform/WaitUntilIdle.h"
#include "platform/WriterOf.h"

#include <QDir>
#include <QStandardPaths>

namespace Code {

namespace {

// A copy of the file, which is read only when that is damaged or gone: a guest's only key is in there. The copy is
// written before the file, so that nothing comes back from it that was deleted. Only where the file is missing it goes
// first, as then the copy is all that is left.
QString CopyOf(const QString& path)
{
    return path + ".copy";
}

std::map<QString, Json::Value> ReadValues(const QString& path)
{
    QFile file(path);
    if (!file.open(QFile::ReadOnly))
        throw std::runtime_error(file.errorString().toStdString());
    auto values = Json::Read<std::map<QString, Json::Value>>(file.readAll());
    if (!values)
        throw std::runtime_error("it is empty");
    return std::move(*values);
}

bool Write(const QString& path, const QByteArray& text)
{
    QDir().mkpath(QFileInfo(path).path());
    try {
        DeviceRoom::Shared().Write(path, text, QFile::ReadOwner | QFile::WriteOwner);
        return true;
    } catch (const std::exception& error) {
        Log::Error(error.what());
        return false;
    }
}

} // namespace

Preferences::Preferences()
    : Preferences(QStandardPaths::writableLocation(QStandardPaths::AppDataLocation) + "/preferences.json")
{
}

Preferences::Preferences(QString path) : _path(std::move(path))
{
    Read();
}

void Preferences::Construct(AppLife& life)
{
    _subscriptions += life.PauseChanged.Subscribe([this](bool isPaused) {
        if (isPaused)
            SaveNow();
    });
    _subscriptions += life.Quitting.Subscribe([this] { SaveNow(); });
    // So a game that is killed loses no more than a few seconds. What a full disk didn't take is offered again, too:
    // somebody may have made room.
    _subscriptions += FrameLoop::Current().Updating.Subscribe([this, next = Seconds()]() mutable {
        constexpr Seconds pause = 5s;
        if (const auto now = FrameLoop::Current().RealTime(); now >= next) {
            next = now + pause;
            Save();
        }
    });
}

void Preferences::Read()
{
    FinishWriting();
    if (_path.isEmpty())
        return;
    for (const auto& path : {_path, CopyOf(_path)})
        try {
            if (!QFile::exists(path))
                continue;
            _values = ReadValues(path);
            _disk->IsChanged = path != _path;
            return;
        } catch (const std::exception& error) {
            Log::Error(path + ": " + error.what());
            QFile::remove(path + ".unreadable");
            QFile::rename(path, path + ".unreadable");
        }
}

void Preferences::Save()
{
    if (_path.isEmpty() || !_disk->IsChanged.exchange(false))
        return;
    WriterOf<Preferences>().start([path = _path, values = _values, unmade = _unmade, disk = _disk,
                                      isPlayers = _disk->IsPlayersChanged.exchange(false)]() mutable {
        for (const auto& [key, value] : unmade)
            values[key] = value.get();
        const auto text = Json::Write(values);
        const bool isOnlyCopy = !QFile::exists(path);
        disk->HasFailed = (isOnlyCopy && !Write(path, text)) || !Write(CopyOf(path), text) || !Write(path, text);
        disk->HasLost = disk->HasFailed && isPlayers;
        if (disk->HasLost)
            disk->IsPlayersChanged = true;
        if (disk->HasFailed) // last: from now on Save writes both again
            disk->IsChanged = true;
    });
}

void Preferences::FinishWriting()
{
    WaitUntilIdle(WriterOf<Preferences>());
}

void Preferences::SaveNow()
{
    Save();
    FinishWriting();
}

QString Preferences::GetString(const QString& key, const QString& fallback) const
{
    return Find(key).Text(fallback);
}
int Preferences::GetInt(const QString& key, int fallback) const
{
    return Find(key).Int(fallback);
}

Json::Value Preferences::Find(const QString& key) const
{
    if (const auto unmade = _unmade.find(key); unmade != _unmade.end())
        return unmade->second.get();
    const auto found = _values.find(key);
    return found == _values.end() ? Json::Value() : found->second;
}

void Preferences::SetString(const QString& key, std::shared_future<QString> value, Kind kind)
{
    _values[key] = {};
    _unmade[key] = std::move(value);
    NoteChange(kind);
}

void Preferences::Set(const QString& key, Json::Value value, Kind kind)
{
    if (!_unmade.erase(key) && HasKey(key) && Find(key) == value)
        return;
    _values[key] = std::move(value);
    NoteChange(kind);
}

void Preferences::NoteChange(Kind kind)
{
    if (kind == Kind::Players)
        _disk->IsPlayersChanged = true;
    _disk->IsChanged = true;
}

void Preferences::DeleteKey(const QString& key)
{
    _unmade.erase(key);
    if (_values.erase(key))
        _disk->IsChanged = true;
}

void Preferences::DeleteAll()
{
    if (!_values.empty())
        _disk->IsChanged = true;
    _values.clear();
    _unmade.clear();
}

} // namespace Code
