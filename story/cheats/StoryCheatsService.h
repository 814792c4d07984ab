#pragma once

#include "story/screen/StoryWidgetFactory.h"

namespace Code {

class StoryScreenCheats;
class StoryScreenViewModelBinding;
struct AppSettingsConfig;

// What testers have switched on for this chapter. Their panel, which a setting of the build brings, writes it.
class StoryCheatsService
{
public:
    void Construct(const AppSettingsConfig& settings, StoryWidgetFactory<StoryScreenCheats>& cheatsScreenFactory)
    {
        _settings = &settings;
        _cheatsScreenFactory = &cheatsScreenFactory;
    }
    // Makes the testers' panel, which opens by a button, if the build has it.
    void CreateScreen(StoryScreenViewModelBinding& screen);

    bool IsHintsAwalable = false;
    bool IsRewindAwalable = false;
    bool IsAlwaysShowMenu = false;

private:
    const AppSettingsConfig* _settings = nullptr;
    StoryWidgetFactory<StoryScreenCheats>* _cheatsScreenFactory = nullptr;
};

} // namespace Code
