#include "platform/Preferences.h"

#include "platform/Json.h"
#include "platform/Log.h"

#include <QDir>
#include <QSaveFile>
#include <QStandardPaths>

namespace Code {

namespace {

constexpr auto OwnerOnly = QFile::ReadOwner | QFile::WriteOwner;

}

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
            Save();
    });
    _subscriptions += life.Quitting.Subscribe([this] { Save(); });
}

void Preferences::Read()
{
    QFile file(_path);
    if (_path.isEmpty() || !file.exists())
        return;
    try {
        if (!file.open(QFile::ReadOnly))
            throw std::runtime_error(file.errorString().toStdString());
        _values = Json::Read<std::map<QString, Json::Value>>(file.readAll()).value_or(decltype(_values)());
    } catch (const std::exception& error) {
        Log::Error("[Preferences] " + _path + ": " + error.what());
        QFile::remove(_path + ".unreadable");
        file.rename(_path + ".unreadable");
    }
}

void Preferences::Save()
{
    if (!std::exchange(_isChanged, false) || _path.isEmpty())
        return;
    QDir().mkpath(QFileInfo(_path).path());
    QSaveFile file(_path);
    if (file.open(QFile::WriteOnly) && file.setPermissions(OwnerOnly) && file.write(Json::Write(_values)) >= 0 &&
        file.commit())
        return;
    _isChanged = true;
    Log::Error("[Preferences] " + _path + ": " + file.errorString());
}

QString Preferences::GetString(const QString& key, const QString& fallback) const
{
    return Find(key).Text(fallback);
}
int Preferences::GetInt(const QString& key, int fallback) const
{
    return Find(key).Int(fallback);
}
float Preferences::GetFloat(const QString& key, float fallback) const
{
    return float(Find(key).Double(fallback));
}

Json::Value Preferences::Find(const QString& key) const
{
    const auto found = _values.find(key);
    return found == _values.end() ? Json::Value() : found->second;
}

void Preferences::Set(const QString& key, Json::Value value)
{
    if (HasKey(key) && Find(key) == value)
        return;
    _values[key] = std::move(value);
    _isChanged = true;
}

void Preferences::DeleteKey(const QString& key)
{
    if (_values.erase(key))
        _isChanged = true;
}

void Preferences::DeleteAll()
{
    _isChanged = _isChanged || !_values.empty();
    _values.clear();
}

} // namespace Code
