#pragma once

#include <QString>

namespace Code {

class ILocalSaveLoad;

// What the device remembers of the player who is logged in, not of whoever plays on it next. Each change is written at
// once; it all goes with the player's profile.
class PlayerPreferences
{
public:
    void Construct(ILocalSaveLoad& device) { _device = &device; }

    bool HasKey(const QString& key) const;
    QString GetString(const QString& key, const QString& fallback = {}) const;
    int GetInt(const QString& key, int fallback = 0) const;
    void SetString(const QString& key, const QString& value);
    void SetInt(const QString& key, int value) { SetString(key, QString::number(value)); }
    void DeleteKey(const QString& key);

private:
    ILocalSaveLoad* _device = nullptr;
};

} // namespace Code
