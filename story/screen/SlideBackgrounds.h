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
    // Ends when the slide's picture is there, with its effects. The layers are loaded anew only if the base picture,
    // the points or one of their files have changed, or if something was missing. A slide without a background keeps
    // the one that is there.
    Task<> Show(Stage& stage, Shared<SlideModel> slide, std::stop_token stop);
    // Shows the slide's particles. In a new place those of the last one vanish at once.
    void ShowParticles(Stage& stage, const SlideModel& slide, bool isNewPlace) const;
    // Removes all particles at once.
    void StopParticles(Stage& stage) const;
    // Has the pictures of a slide ready that comes soon.
    Task<> Prepare(const SlideModel& slide, std::stop_token stop);
    // To be called when people have changed their clothes: layers may depend on these, so the next slide chooses them
    // anew.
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
    std::vector<QString> _editions; // of the files in _loaded
    int _shownRevision = 0;         // of the points
    bool _isWhole = true;
};

} // namespace Code
