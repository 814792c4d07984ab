#pragma once

#include "platform/Task.h"

namespace Code {

class BackgroundCompositionSystem;
class IAssetBundleService;
class IGameplayService;
struct CutsceneSettings;
struct SlideModel;

// The film of a scene without words. Where none plays, the picture behind it can be seen, and draws back.
class CutsceneVideo
{
public:
    void Construct(IGameplayService& gameplay, IAssetBundleService& bundles, const CutsceneSettings& settings);
    // In the dark: ends when the film has begun, or when there is none.
    Task<> Show(BackgroundCompositionSystem& background, const SlideModel& slide, std::stop_token stop);

private:
    IGameplayService* _gameplay = nullptr;
    IAssetBundleService* _bundles = nullptr;
    const CutsceneSettings* _settings = nullptr;
};

} // namespace Code
