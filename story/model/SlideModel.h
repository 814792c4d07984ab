#pragma once

#include "story/model/Choices.h"
#include "story/model/LayerTree.h"
#include "story/model/Models.h"
#include "story/model/SlideCharacter.h"
#include "story/model/SlideDto.h"
#include "story/model/SlideEffects.h"

namespace Code {

struct Clip;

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

// A change of points that the slide brings by itself, when the reader leaves it without an answer.
struct LinearRelationModel
{
    RelationChangeDto relation;
};

// Music or a sound, shared by all slides that name it. It may come while they are read already, and is replaced when
// the studio corrects its file.
struct SlideSound
{
    Shared<Clip> Now; // null until it is there
};
inline Shared<Clip> ClipOf(const Shared<SlideSound>& sound)
{
    return sound ? sound->Now : nullptr;
}

// A slide as it was written. Once loaded, it doesn't change: what happens on it is known to those who show it.
struct SlideModel : WardrobeChoiceModel, SlideKeys
{
    SlideModel() = default;
    // Everything that needs no loading: pictures, sounds, layers, the character and effects are left out.
    explicit SlideModel(const SlideDto& dto);

    bool HasChilds() const { return !childs.empty(); }
    bool HasChoices() const { return !choices.empty(); }
    bool HasItemsChoices() const { return !items_choices.empty(); }
    bool HasWays() const { return HasChilds() || HasChoices() || HasItemsChoices(); }
    bool HasBackground() const { return !backgroundPath.isEmpty() || !backgroundsConditions.empty(); }
    bool AsksForClothes() const { return characterWardrobe ? characterWardrobe->wardrobe_on : wardrobe_on; }
    // The chapter ends after this slide.
    bool IsLastSlide() const { return !HasWays() && !IsCutOff; }

    // All slides to which its ways and answers lead, each once.
    std::vector<int> Targets() const;

    QString speaker_name;
    QString text;
    QString backgroundPath;
    std::vector<SlideBackgroundConditionModel> backgroundsConditions;
    std::vector<QString> Files; // paths of all that it may show or play, also of what hasn't been downloaded yet
    Shared<SlideSound> MusicPrimary;
    Shared<SlideSound> MusicSecondary;
    Shared<SlideSound> Sound;
    std::vector<SlideGroupModel> backgroundGroups;
    std::vector<ChildModel> childs;
    SlideCharacterModel character;
    std::vector<ChoiceModel> choices;
    std::vector<ItemChoiceModel> items_choices;
    bool IsCutOff = false; // it leads on, but only to slides that the chapter doesn't have
    QString plate;
    int mainBackgroundPos = 0;
    int slideBackgroundPos = 0;
    int DelayChoose = 0; // seconds to choose in, 0 for no countdown
    EffectImpactLevel vignette = EffectImpactLevel::None;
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
};

// A chapter's slides in record order, the first slide first. Slides that aren't built (yet) are empty: skip them. The
// rest of a chapter that loads lazily is put into the same list later, and so are slides in another language.
using Slides = std::vector<Shared<SlideModel>>;
// Empty when it isn't there.
Shared<SlideModel> FindSlide(const Slides& slides, int id);
// Replaces the texts of a chapter's slides by those of its translation.
void TakeTexts(Slides& slides, const Slides& translated);

ShowInWardrobeEnum ParseShowInWardrobe(const QString& word);
EffectImpactLevel ParseVignette(const QString& word);

} // namespace Code
