/*
 * Turns a slide's record into a slide that can be read before its pictures and sounds are loaded,
 * and works on lists of such slides. The SlideModel constructor copies values, parses words into
 * enums and builds the ways and answers first. The texts come after them, because SlideTextTables
 * pairs texts by the ids of the slide and its answers. FindSlide and TakeTexts accept lists with
 * empty places.
 */
#include "story/model/SlideModel.h"

#include "story/model/SlideTextTables.h"

#include <algorithm>
#include <unordered_map>
#include <unordered_set>

namespace Code {

namespace {

std::vector<ChoiceModel> BuildChoices(const std::vector<ChoiceDto>& records)
{
    std::vector<ChoiceModel> choices;
    choices.reserve(records.size());
    // The second argument is the answer's place in the record, counted from 0: the size is read
    // before the new answer is added.
    for (const auto& record : records)
        choices.emplace_back(record, int(choices.size()));
    return choices;
}

} // namespace

// The word must match exactly, capitals included. An unknown one gives None, and AllAvailable is
// not among the results.
ShowInWardrobeEnum ParseShowInWardrobe(const QString& word)
{
    if (word == SlideDto::SHOW_IN_WARDROBE_HAIRSTYLE)
        return ShowInWardrobeEnum::HairStyle;
    if (word == SlideDto::SHOW_IN_WARDROBE_CLOTHES)
        return ShowInWardrobeEnum::Costumes;
    if (word == SlideDto::SHOW_IN_WARDROBE_APPEARANCE)
        return ShowInWardrobeEnum::Appearances;
    if (word == SlideDto::SHOW_IN_WARDROBE_ACCESSORIES)
        return ShowInWardrobeEnum::Accessories;
    if (word == SlideDto::SHOW_IN_WARDROBE_MAKEUP)
        return ShowInWardrobeEnum::Makeup;
    if (word == SlideDto::SHOW_IN_WARDROBE_ALL)
        return ShowInWardrobeEnum::All;
    return ShowInWardrobeEnum::None;
}

// Compares exactly, too: "strong" gives Strong, but "Strong" gives None.
EffectImpactLevel ParseVignette(const QString& word)
{
    if (word == u"poor")
        return EffectImpactLevel::Poor;
    if (word == u"medium")
        return EffectImpactLevel::Medium;
    if (word == u"strong")
        return EffectImpactLevel::Strong;
    return EffectImpactLevel::None;
}

ChildModel::ChildModel(const ChildDto& dto)
    : id(dto.id), condition(dto.condition), conditions(dto.conditions.begin(), dto.conditions.end()),
      twoRelationsConditions(dto.character_conditions.begin(), dto.character_conditions.end()),
      otherStoriesConditions(dto.other_stories_conditions.begin(), dto.other_stories_conditions.end())
{
}

WardrobeChoiceModel::WardrobeChoiceModel(const WardrobeChoiceDto& dto)
    : showInWardrobe(ParseShowInWardrobe(dto.show_in_wardrobe)), costumes(dto.costumes), hairstyles(dto.hairstyles),
      appearances(dto.appearances), accessories(dto.accessories), makeup(dto.makeups), wardrobe_on(dto.wardrobe_on),
      exclude_current_wardrobe_item(dto.exclude_current_wardrobe_item)
{
}

SlideModel::SlideModel(const SlideDto& dto)
    : WardrobeChoiceModel(dto), SlideKeys(dto), childs(dto.childs.begin(), dto.childs.end()),
      choices(BuildChoices(dto.choices)), items_choices(dto.items_choices.begin(), dto.items_choices.end()),
      mainBackgroundPos(dto.main_background_pos), slideBackgroundPos(dto.slide_background_pos), DelayChoose(dto.timer),
      vignette(ParseVignette(dto.vignette)), characterWardrobe(dto.character_wardrobe),
      replicaPlateHeight(dto.hero_text_pos), HasNewBackgroundBlackout(dto.new_background_blackout),
      HasBackgroundDelay(dto.background_delay), HasCharacterDelay(dto.character_delay),
      BackgroundDelaySeconds(dto.background_delay_seconds), CharacterDelaySeconds(dto.character_delay_seconds),
      PrimaryMusicFadeSettings(AudioFadeSettingsModel::Create(dto.music_fading, &MusicFadingDto::primary)),
      SecondaryMusicFadeSettings(AudioFadeSettingsModel::Create(dto.music_fading, &MusicFadingDto::secondary)),
      SoundFadeSettings(AudioFadeSettingsModel::Create(dto.sound_fading, &SoundFadingDto::primary)),
      AudioVolume(dto.audio_volume), BackgroundZoomState(dto.background_zoom_state)
{
    // The ids and answers must be there by now, or their texts would find no partner. A null text
    // becomes an empty one that isn't null.
    SlideTextTables::ForEachPair(
        *this, dto, [](QString& text, const QString& written) { text = written.isNull() ? QString("") : written; });
    // An entry without a value becomes a default change instead of being dropped, so the list
    // stays as long as the record's.
    for (const auto& change : dto.slide_characters)
        relationChanges.push_back({change.value_or(RelationChangeDto())});
    // A strength of 0.5 is raised to 1, while 1.5 stays as it is.
    for (const auto& point : dto.backgrounds_zoom_points)
        BackgroundsZoomPoints.push_back( // a smaller picture wouldn't fill the screen
            {point.name, point.speed, std::max(1.F, point.strength), point.pos_x, point.pos_y});
}

// The order is that of the first mention: ways to 5 and 7 and answers to 7 and 9 give 5, 7, 9.
// Whether the chapter has these slides isn't checked here.
std::vector<int> SlideModel::Targets() const
{
    std::vector<int> targets;
    std::unordered_set<int> known;
    const auto add = [&](int id) {
        if (known.insert(id).second)
            targets.push_back(id);
    };
    for (const auto& child : childs)
        add(child.id);
    for (const auto& choice : choices)
        add(choice.slide);
    for (const auto& choice : items_choices)
        add(choice.Slide);
    return targets;
}

Shared<SlideModel> FindSlide(const Slides& slides, int id)
{
    // Searches from the front, so the first of several slides with one id is found.
    const auto found = std::ranges::find_if(slides, [id](const auto& slide) { return slide && slide->id == id; });
    return found == slides.end() ? nullptr : *found;
}

void TakeTexts(Slides& slides, const Slides& translated)
{
    // emplace keeps the first translated slide of an id and ignores later ones.
    std::unordered_map<int, Shared<SlideModel>> others;
    for (const auto& slide : translated)
        if (slide)
            others.emplace(slide->id, slide);
    for (auto& slide : slides)
        if (const auto other = slide ? others.find(slide->id) : others.end(); other != others.end()) {
            // Whoever holds the old slide goes on reading it unchanged. The copy points to the
            // same SlideSound objects, so a sound that arrives later reaches both.
            const auto said = std::make_shared<SlideModel>(*slide);
            // An empty translation replaces the text as well. A text stays only where the other
            // slide has no such place.
            SlideTextTables::ForEachPair(
                *said, *other->second, [](QString& text, const QString& translation) { text = translation; });
            slide = said;
        }
}

} // namespace Code
