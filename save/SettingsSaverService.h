#pragma once

#include "platform/Container.h"
#include "platform/JsonValue.h"
#include "save/ISettingsSaverService.h"

namespace Code {

class Preferences;

class SettingsSaverService : public ISettingsSaverService, public IInitializable
{
public:
    void Construct(Preferences& preferences) { _preferences = &preferences; }
    void Initialize() override;

    bool GetSavedSoundState() const override;
    void SaveSoundState(bool isOn) override;
    int GetSavedReplicaFontSize() const override;
    void SaveReplicaFontSize(int size) override;
    bool GetSavedProgressButtonState() const override;
    void SaveProgressButtonState(bool isShow) override;

private:
    void Save(const QString& key, Json::Value value);

    Preferences* _preferences = nullptr;
    Json::Value _settings = Json::Value::Object();
};

} // namespace Code
