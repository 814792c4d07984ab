#pragma once

#include "platform/Task.h"
#include "story/model/LayerSelection.h"
#include "story/model/SlideModel.h"
#include "story/stage/SlideBackground.h"

namespace Code {

class BackgroundLoader;
class StoryChronicleService;
struct OpenStory;
class IRelationController;
class ISlotsProgress;
class Stage;

// Which pictures lie behind a slide.
class SlideBackgrounds
{
public:
    void Construct(const OpenStory& open, IRelationController& relations, ISlotsProgress& slotsService,
        BackgroundLoader& loader, IMainCharacterWornItems& mainCharacter, INonMainCharactersWornItems& others,
        const StoryChronicleService* log);

    // The base picture: the first whose conditions hold, else the slide's own.
    QString GetBackgroundLayerImagePath(const SlideModel& slide) const;
    // Another base picture than the one on show, or the first of all.
    bool IsChanged(const SlideModel& slide) const { return GetBackgroundLayerImagePath(slide) != _shown; }
    // Ends when its picture stands, with its effects. The layers stay while neither base picture nor points change, nor
    // their files; what could not be had is tried again. A slide without a background leaves the one that is there.
    Task<> Show(Stage& stage, Shared<SlideModel> slide, std::stop_token stop);
    // What floats before them. In another place nothing of the last one's is left in the air.
    void ShowParticles(Stage& stage, const SlideModel& slide, bool isNewPlace) const;
    // At once.
    void StopParticles(Stage& stage) const;
    // Has the pictures of a slide ready that comes soon.
    Task<> Prepare(const SlideModel& slide, std::stop_token stop);
    // People wear something else now: the next slide looks at its layers anew.
    void Renew() { _shownRevision = -1; }

private:
    void Begin(Stage& stage) const;
    Task<std::vector<BackLayerGroup>> Configure(Stage& stage, std::stop_token stop);
    Task<> Complete(Stage& stage, std::vector<BackLayerGroup> shown, std::stop_token stop);
    // It has no background, and leaves the one that is there.
    bool IsLeft(const SlideModel& slide) const;
    Shared<SlideModel> FindOwner(Shared<SlideModel> slide) const;
    std::vector<SlideBackInfo> Describe(const SlideModel& slide) const;
    LayerConditionsContext Now() const;
    SlideGroupModelExtensions::Layers GetAvailableLayers(const SlideModel& slide) const;

    const OpenStory* _open = nullptr;
    IRelationController* _relations = nullptr;
    ISlotsProgress* _slotsService = nullptr;
    BackgroundLoader* _loader = nullptr;
    IMainCharacterWornItems* _mainCharacter = nullptr;
    INonMainCharactersWornItems* _others = nullptr;
    const StoryChronicleService* _log = nullptr;

    std::optional<QString> _shown;
    std::vector<SlideBackInfo> _description; // of what is there
    std::vector<SlideBackInfo> _loaded;
    std::vector<QString> _editions; // of that
    int _shownRevision = 0;         // of the points
    bool _isWhole = true;
};

} // namespace Code
