#pragma once

#include "story/model/Choices.h"
#include "story/model/LayerTree.h"
#include "story/model/Models.h"
#include "story/model/SlideCharacter.h"
#include "story/model/SlideDto.h"
#include "story/model/SlideEffects.h"

#include <tsl/ordered_set.h>

namespace Code {

struct Clip;

// Each once, in the order in which they came.
using DistinctNumbers =
    tsl::ordered_set<int, std::hash<int>, std::equal_to<int>, std::allocator<int>, std::vector<int>>;

enum class ShowInWardrobeEnum
{
    None = 0,
    HairStyle = 1,
    Costumes = 2,
    Appearances = 3,
    Accessories = 4,
    Makeup = 5,
    AllAvailable = 6,
    All = 7
};

struct ChildModel
{
    ChildModel() = default;
    explicit ChildModel(const ChildDto& dto);

    int id = 0;
    std::optional<SlideConditionModel> condition;
    std::vector<SlideConditionModel> conditions;
    std::vector<SlideConditionTwoRelationsModel> twoRelationsConditions;
    std::vector<SlideOtherStoryConditionModel> otherStoriesConditions;
};

struct WardrobeChoiceModel
{
    WardrobeChoiceModel() = default;
    explicit WardrobeChoiceModel(const WardrobeChoiceDto& dto);

    ShowInWardrobeEnum showInWardrobe = ShowInWardrobeEnum::None;
    std::vector<int> costumes, hairstyles, appearances, accessories, makeup;
    bool wardrobe_on = false;
    bool exclude_current_wardrobe_item = false;
};

struct SlideCharacterWardrobeModel : WardrobeChoiceModel
{
    SlideCharacterWardrobeModel() = default;
    explicit SlideCharacterWardrobeModel(const SlideCharacterWardrobeDto& dto) : WardrobeChoiceModel(dto), id(dto.id) {}

    int id = 0;
};

struct LinearRelationModel
{
    RelationChangeDto relation;
};

struct SlideModel : WardrobeChoiceModel
{
    SlideModel() = default;
    // Everything that needs no loading: pictures, sounds, layers, the character and effects are left out.
    explicit SlideModel(const SlideDto& dto);

    bool HasChilds() const { return !childs.empty(); }
    bool HasChoices() const { return !choices.empty(); }
    bool HasItemsChoices() const { return !items_choices.empty(); }
    bool HasWays() const { return HasChilds() || HasChoices() || HasItemsChoices(); }
    bool HasBackground() const { return !backgroundPath.isEmpty() || !backgroundsConditions.empty(); }
    // The chapter ends after this slide.
    bool IsLastSlide() const { return !HasWays() && !IsCutOff; }

    void TryAddParentSlide(int parentSlideId) { ParentSlidesId.insert(parentSlideId); }
    // True when this was the slide's first depth.
    bool TryAddDepth(int depth)
    {
        const bool isFirst = Depth.empty();
        Depth.insert(depth);
        return isFirst;
    }
    void TryAddBranchIndex(int branchIndex) { BranchesIndex.insert(branchIndex); }

    // Where its answers lead, and its ways where it has none; each slide once.
    std::vector<int> Targets() const;

    // From the same slide in another language.
    void TakeTexts(const SlideModel& translated);

    int id = 0;
    QString speaker_name;
    QString text;
    QString backgroundPath;
    std::vector<SlideBackgroundConditionModel> backgroundsConditions;
    std::vector<QString> Files; // on the device: all that it may show or play, though some may still be on their way
    Shared<Clip> MusicPrimary;  // these three come behind the reader
    Shared<Clip> MusicSecondary;
    Shared<Clip> Sound;
    std::vector<SlideGroupModel> backgroundGroups;
    std::vector<ChildModel> childs;
    SlideCharacterModel character;
    std::vector<ChoiceModel> choices;
    std::vector<ItemChoiceModel> items_choices;
    bool IsCutOff = false; // it leads on, but only to slides that the chapter doesn't have
    bool wardrobe_off = false;
    bool force_clothes = false;
    bool force_appearance = false;
    bool force_accessory = false;
    bool force_makeup = false;
    bool makeup_off = false;
    bool disable_auto_skip = false;
    QString plate;
    bool cutscene = false;
    QString cutscene_pos;
    bool blackout = false;
    bool can_rename = false;
    int mainBackgroundPos = 0;
    int slideBackgroundPos = 0;
    bool IsWardrobeChoice = false; // set by the story screen when it shows the slide
    int DelayChoose = 0;           // seconds to choose in, 0 for no countdown
    EffectImpactLevel vignette = EffectImpactLevel::None;
    bool vignette_paper = false;
    std::vector<LinearRelationModel> relationChanges;
    std::optional<SlideCharacterWardrobeModel> characterWardrobe;
    std::optional<int> replicaPlateHeight;
    bool HasNewBackgroundBlackout = false;
    bool HasBackgroundDelay = false;
    bool HasCharacterDelay = false;
    int BackgroundDelaySeconds = 0;
    int CharacterDelaySeconds = 0;
    std::optional<AudioFadeSettingsModel> PrimaryMusicFadeSettings;
    std::optional<AudioFadeSettingsModel> SecondaryMusicFadeSettings;
    std::optional<AudioFadeSettingsModel> SoundFadeSettings;
    std::optional<AudioVolumeData> AudioVolume;
    std::optional<SlideEffectsModel> Effects;
    int BackgroundZoomState = 0;
    std::vector<ZoomPointModel> BackgroundsZoomPoints;

    // Marks of the chapter progress tracker.
    DistinctNumbers ParentSlidesId;
    DistinctNumbers Depth;
    DistinctNumbers BranchesIndex;
    int LongBranchIndex = 0;

    bool WasShiftInPoints = false; // set by the background when it moves along the zoom points
};

// A chapter's slides in record order, the first slide first. Slides that aren't built (yet) are empty: skip them. The
// rest of a chapter that loads lazily is put into the same list later.
using Slides = std::vector<std::shared_ptr<SlideModel>>;

ShowInWardrobeEnum ParseShowInWardrobe(const QString& word);
EffectImpactLevel ParseVignette(const QString& word);

} // namespace Code
