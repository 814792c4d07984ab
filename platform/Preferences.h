#pragma once

#include "platform/AppLife.h"
#include "platform/JsonValue.h"

#include <map>

namespace Code {

// The small things that a device remembers between runs: settings, flags, identifiers. They are in one file that only
// its owner can read. Changes count at once and are written by Save, when the game goes to the background and when it
// ends.
class Preferences
{
public:
    // preferences.json in the application's data folder.
    Preferences();
    // An empty path remembers for this run only.
    explicit Preferences(QString path);
    void Construct(AppLife& life);

    bool HasKey(const QString& key) const { return _values.contains(key); }
    QString GetString(const QString& key, const QString& fallback = {}) const;
    int GetInt(const QString& key, int fallback = 0) const;
    float GetFloat(const QString& key, float fallback = 0) const;

    void SetString(const QString& key, const QString& value) { Set(key, value); }
    void SetInt(const QString& key, int value) { Set(key, value); }
    void SetFloat(const QString& key, float value) { Set(key, double(value)); }
    void DeleteKey(const QString& key);
    void DeleteAll();
    void Save();

private:
    void Read();
    void Set(const QString& key, Json::Value value);
    Json::Value Find(const QString& key) const;

    QString _path;
    std::map<QString, Json::Value> _values;
    bool _isChanged = false;
    Subscriptions _subscriptions;
};

} // namespace Code
