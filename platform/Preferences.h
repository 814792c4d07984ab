#pragma once

#include "platform/AppLife.h"
#include "platform/JsonValue.h"

#include <atomic>
#include <future>
#include <map>

namespace Code {

// The small things that a device remembers between runs: settings, flags, identifiers. They are in one file that only
// its owner can read. Changes count at once; a worker writes them after Save, or some seconds later, so that no frame
// waits for the disk. When the game goes to the background and when it ends, all is on the disk.
class Preferences
{
public:
    // preferences.json in the application's data folder.
    Preferences();
    // An empty path remembers for this run only.
    explicit Preferences(QString path);
    ~Preferences() { FinishWriting(); }
    void Construct(AppLife& life);

    bool HasKey(const QString& key) const { return _values.contains(key); }
    QString GetString(const QString& key, const QString& fallback = {}) const;
    int GetInt(const QString& key, int fallback = 0) const;

    // What the game notes for itself, and what players have said or done: they would miss that.
    enum class Kind
    {
        Note,
        Players
    };
    void SetString(const QString& key, const QString& value, Kind kind = Kind::Note) { Set(key, value, kind); }
    // For a value that takes long to make: whoever needs it first makes it, mostly the worker that writes the file.
    void SetString(const QString& key, std::shared_future<QString> value, Kind kind);
    void SetInt(const QString& key, int value) { Set(key, value, Kind::Note); }
    void DeleteKey(const QString& key);
    void DeleteAll();
    void Save();
    // Whether the last writing has failed, perhaps because the disk is full. All values stay in memory, and the next
    // Save writes them.
    bool HasFailed() const { return _disk->HasFailed; }
    // Whether anything of the player's was in it.
    bool HasLost() const { return _disk->HasLost; }
    // Waits until what has been saved is on the disk, for all objects of this class.
    static void FinishWriting();

private:
    void Read();
    void SaveNow();
    void Set(const QString& key, Json::Value value, Kind kind);
    void NoteChange(Kind kind);
    Json::Value Find(const QString& key) const;

    QString _path;
    std::map<QString, Json::Value> _values;
    // Values that are still to be made. Their keys are in `_values`, too, but empty.
    std::map<QString, std::shared_future<QString>> _unmade;
    struct Disk // shared with the worker
    {
        std::atomic<bool> IsChanged = false, IsPlayersChanged = false, HasFailed = false, HasLost = false;
    };
    std::shared_ptr<Disk> _disk = std::make_shared<Disk>();
    Subscriptions _subscriptions;
};

} // namespace Code
