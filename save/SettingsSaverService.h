/*
 * Declares a service that answers for switches and a font size from one JSON settings object.
 * Construct just stores the address of the preferences, so they have to outlive the service; until
 * it has run, the pointer is null.
 */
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

    bool IsOn(Switches::Name name) const override;
    void Switch(Switches::Name name, bool isOn) override;
    int GetSavedReplicaFontSize() const override;
    void SaveReplicaFontSize(int size) override;

private:
    void Save(const QString& key, Json::Value value);

    Preferences* _preferences = nullptr;
    Json::Value _settings = Json::Value::Object();
};

} // namespace Code
