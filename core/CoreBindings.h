#pragma once

#include "core/AppSettingsConfig.h"
#include "core/CutsceneSettings.h"
#include "core/ServerAddresses.h"
#include "core/SubtitlesSettings.h"
#include "platform/JsonValue.h"

namespace Code {

class Container;

// The settings that ship (core/AppSettings.json), overridden by the file that LAMPLIGHT_SETTINGS names, if it is set.
AppSettingsConfig ReadAppSettings();
// All of them; those of a tool are the member that is called after it.
Json::Value ReadSettings();
// The member "Server" of the same files, which names all addresses; without it those of the local server.
ServerAddresses ReadServerAddresses();
// Their member "Subtitles"; without it nothing is sung.
SubtitlesSettings ReadSubtitlesSettings();
// Their member "Cutscenes"; without it no scene is a film.
CutsceneSettings ReadCutsceneSettings();

// Settings, preferences, language, and what the game does by itself when it is paused, resumed or ended.
void BindCore(Container& app, const AppSettingsConfig& settings);

} // namespace Code
