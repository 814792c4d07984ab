/*
 * Keeps one player's data in a Preferences file, with a buffer of callbacks in front of it.
 * KeepData only stores a callback per key; Write turns them all into text and saves the file once.
 * Saving, deleting, switching player, pausing and quitting all end in Write, so buffered changes
 * go along with them.
 */
#include "save/SaveLoad.h"

#include "platform/FrameLoop.h"
#include "save/SaveNotices.h"

#include <QStandardPaths>
#include <QUrl>

namespace Code {

namespace {

constexpr Seconds LongestWait = 5s;

}

DeviceText DeviceText::MadeByWorker(std::function<QByteArray()> make)
{
    DeviceText text;
    // Deferred, so nothing runs until somebody asks the future for its result; being shared,
    // copies of this object get the same text, made once.
    text._unmade = std::async(std::launch::deferred, [make = std::move(make)]() mutable {
        return QString(std::exchange(make, {})()); // what it was made of isn't needed any more
    }).share();
    return text;
}

void DeviceText::WriteTo(Preferences& file, const QString& key, Preferences::Kind kind) const
{
    if (_unmade.valid())
        file.SetString(key, _unmade, kind);
    else
        file.SetString(key, QString(_text), kind);
}

void LocalSaveLoad::Construct(AppLife& life, const Preferences* settings, SaveNotices* notices)
{
    _appLife = &life;
    _notices = notices;
    // Subscribed before the file is, which writes all to the disk at these moments and waits for it.
    _subscriptions += life.PauseChanged.Subscribe([this](bool isPaused) {
        if (isPaused)
            Write();
    });
    _subscriptions += life.Quitting.Subscribe([this] { Write(); });
    if (_notices)
        _subscriptions += FrameLoop::Current().Updating.Subscribe([this, settings] {
            if (_isSomebodys && (HasLost() || settings->HasLost())) // the others are told once they have come in
                _notices->TellFull();
        });
}

void LocalSaveLoad::Open(const QString& userId)
{
    // What is still buffered belongs to the player before, so it has to reach their file before
    // _file is replaced.
    Write();
    const auto folder = QStandardPaths::writableLocation(QStandardPaths::AppDataLocation) + "/saves/";
    _file.emplace(userId.isEmpty() ? QString() : folder + QUrl::toPercentEncoding(userId) + ".json");
    _file->Construct(*_appLife);
    _isSomebodys = !userId.isEmpty();
}

void LocalSaveLoad::SaveData(const LocalOptions& options)
{
    if (options.PrefsKey.isEmpty() || options.DataObject.IsMissing())
        return;
    // An older callback for this key would otherwise run in Write and replace the new data.
    _kept.erase(options.PrefsKey);
    options.DataObject.WriteTo(*_file, options.PrefsKey, options.Kind);
    Write();
}

void LocalSaveLoad::KeepData(const QString& key, std::function<DeviceText()> data)
{
    _kept[key] = std::move(data);
    // One timer serves all keys: changes at 0 s and 4 s are both written at 5 s.
    if (!std::exchange(_isWriteDue, true))
        Forget(WriteLater());
}

Task<> LocalSaveLoad::WriteLater()
{
    co_await DelayRealtime(LongestWait, _life.get_token());
    _isWriteDue = false;
    Write();
}

void LocalSaveLoad::Write()
{
    // The map is emptied first, so a callback may call KeepData without disturbing this loop.
    for (const auto& [key, data] : std::exchange(_kept, {}))
        data().WriteTo(*_file, key, Preferences::Kind::Players);
    _file->Save();
}

void LocalSaveLoad::DeleteData(const QString& key)
{
    // Otherwise Write would bring the key back.
    _kept.erase(key);
    _file->DeleteKey(key);
    Write();
}

void LocalSaveLoad::DeleteAll()
{
    _kept.clear();
    _file->DeleteAll();
    Write();
}

QString LocalSaveLoad::LoadData(const LocalOptions& options)
{
    if (_kept.contains(options.PrefsKey))
        Write();
    return _file->GetString(options.PrefsKey, "");
}

} // namespace Code
