#pragma once

#include "platform/Task.h"

namespace Code {

class BackgroundCompositionSystem;
class IAssetBundleService;
struct OpenStory;
struct CutsceneSettings;
struct SlideModel;

// The film of a scene without words. Without a film the scene shows its background, from which the view slowly draws
// back.
class CutsceneVideo
{
public:
    void Construct(const OpenStory& open, IAssetBundleService& bundles, const CutsceneSettings& settings);
    // In the dark: ends when the film has begun, or when there is none.
    Task<> Show(BackgroundCompositionSystem& background, const SlideModel& slide, std::stop_token stop);

private:
    const OpenStory* _open = nullptr;
    IAssetBundleService* _bundles = nullptr;
    const CutsceneSettings* _settings = nullptr;
};

} // namespace Code
