/*
 * Describes a slide as it is received, put together from the wardrobe offer, the plain keys and
 * the fields of SlideDto itself. Generic code finds the fields through the Boost.Describe lists,
 * which have to name each base and each member that it should see. Where a missing value must
 * differ from a default one, the field is an optional. BuildSlide turns the whole into a model and
 * reports what is wrong with it.
 */
#pragma once

#include "story/model/Choices.h"
#include "story/model/LayerTree.h"
#include "story/model/SlideCharacter.h"
#include "story/model/SlideEffects.h"

namespace Code {

// An edge to a slide that may follow.
struct ChildDto
{
    // The slide this edge leads to. An edge to an id for which there is no slide is dropped when
    // the model is built.
    int id = 0;
    // The single condition and the list exist side by side. A way counts as unconditional only if
    // this one is absent and the three lists are empty.
    std::optional<SlideConditionDto> condition;
    std::vector<SlideConditionDto> conditions;
    std::vector<SlideConditionTwoRelationsDto> character_conditions;
    // The other conditions of a way may leave their operation out; these aren't excused from
    // naming it.
    std::vector<SlideOtherStoryConditionDto> other_stories_conditions;
};
BOOST_DESCRIBE_STRUCT(ChildDto, (), (id, condition, conditions, character_conditions, other_stories_conditions))

// What a slide lets the player put on.
struct WardrobeChoiceDto
{
    // May stay empty while wardrobe_on is false. With it on, a word that can't be parsed is
    // reported even if it is empty.
    QString show_in_wardrobe;
    std::vector<int> costumes, hairstyles, appearances, accessories, makeups;
    bool wardrobe_on = false;
    bool exclude_current_wardrobe_item = false;
};
BOOST_DESCRIBE_STRUCT(WardrobeChoiceDto, (),
    (show_in_wardrobe, costumes, hairstyles, appearances, accessories, makeups, wardrobe_on,
        exclude_current_wardrobe_item))

// The same for someone other than the hero.
struct SlideCharacterWardrobeDto : WardrobeChoiceDto
{
    // Whose offer it is. The id is looked up among the story's people when those are known.
    int id = 0;
};
// The base is named as well, for without it a walk over this description would find the id and
// nothing of the offer.
BOOST_DESCRIBE_STRUCT(SlideCharacterWardrobeDto, (WardrobeChoiceDto), (id))

// Keys of a slide that the game reads as they were written.
struct SlideKeys
{
    int id = 0;
    bool cutscene = false;
    QString cutscene_pos;
    bool blackout = false;
    bool wardrobe_off = false;
    bool force_clothes = false;
    bool force_appearance = false;
    bool force_accessory = false;
    bool force_makeup = false;
    bool makeup_off = false;
    bool disable_auto_skip = false;
    bool can_rename = false;
    bool vignette_paper = false;
};
BOOST_DESCRIBE_STRUCT(SlideKeys, (),
    (id, cutscene, cutscene_pos, blackout, wardrobe_off, force_clothes, force_appearance, force_accessory, force_makeup,
        makeup_off, disable_auto_skip, can_rename, vignette_paper))

// One slide of a chapter as the server sends it. The first of the chapter's list is its first slide.
struct SlideDto : WardrobeChoiceDto, SlideKeys
{
    // These are words of the data, not field names: "hairstyle" is singular here, while the list
    // of ids is called hairstyles.
    static constexpr QLatin1StringView SHOW_IN_WARDROBE_APPEARANCE{"appearances"};
    static constexpr QLatin1StringView SHOW_IN_WARDROBE_HAIRSTYLE{"hairstyle"};
    static constexpr QLatin1StringView SHOW_IN_WARDROBE_CLOTHES{"clothes"};
    static constexpr QLatin1StringView SHOW_IN_WARDROBE_ACCESSORIES{"accessories"};
    static constexpr QLatin1StringView SHOW_IN_WARDROBE_MAKEUP{"makeups"};
    static constexpr QLatin1StringView SHOW_IN_WARDROBE_ALL{"all"};

    QString speaker_name;
    QString text;
    QString background;
    std::vector<SlideBackgroundConditionDto> backgrounds_conditions;
    std::vector<SlideNodeDto> background_node;
    QString music;
    QString music_secondary;
    QString sound;
    std::optional<SlideCharacterDto> character;
    std::vector<ChoiceDto> choices;
    std::vector<ItemChoiceDto> items_choices;
    // The order counts: of several ways without conditions the first is the one taken, and a later
    // one to a different slide is reported.
    std::vector<ChildDto> childs;
    QString plate;
    // While this is false, the colours in effects aren't checked. While it is true, missing
    // effects are a mistake.
    bool is_effects_enabled = false;
    int main_background_pos = 0;
    int slide_background_pos = 0;
    int timer = 0;
    QString vignette;
    // Entries may be empty, and the check of their operations skips those.
    std::vector<std::optional<RelationChangeDto>> slide_characters;
    std::optional<SlideCharacterWardrobeDto> character_wardrobe;
    std::optional<SlideEffectsDto> effects;
    bool new_background_blackout = false;
    bool background_delay = false;
    bool character_delay = false;
    int background_delay_seconds = 0;
    int character_delay_seconds = 0;
    std::optional<MusicFadingDto> music_fading;
    std::optional<SoundFadingDto> sound_fading;
    std::optional<AudioVolumeDto> audio_volume;
    // An optional, so that position 0 can be told from no position.
    std::optional<int> hero_text_pos;
    int background_zoom_state = 0;
    std::vector<ZoomPointDto> backgrounds_zoom_points;
};
BOOST_DESCRIBE_STRUCT(SlideDto, (WardrobeChoiceDto, SlideKeys),
    (speaker_name, text, background, backgrounds_conditions, background_node, music, music_secondary, sound, character,
        choices, items_choices, childs, plate, is_effects_enabled, main_background_pos, slide_background_pos, timer,
        vignette, slide_characters, character_wardrobe, effects, new_background_blackout, background_delay,
        character_delay, background_delay_seconds, character_delay_seconds, music_fading, sound_fading, audio_volume,
        hero_text_pos, background_zoom_state, backgrounds_zoom_points))

} // namespace Code
