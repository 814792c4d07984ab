#pragma once

#include "story/model/SlideModel.h"

#include <map>

namespace Code {

class SlideWalk;
struct StoryModel;

// What a slide says and the game can't do: it leaves that out, or takes it for something else. The game's log tells it,
// and the content builder tells whoever writes the story.
struct SlideMistake
{
    enum class Kind
    {
        RepeatedSlide, // only the first counts
        LostSlide,     // nobody can go there
        UncertainWay,  // when no condition holds, there is none
        NoAnswer,      // the same of what the reader may say
        PaidAnswer,    // or of what they may say for nothing
        TooManyAnswers,
        RelationWord,
        ConditionWord,
        WardrobeWord,
        VignetteWord,
        LayerWord,
        SideWord,
        HeightWord,
        ColorWord,
        EmptyLayer,
        NoEffects,
        Currency,
        LostStat,
        LostPerson,
        LostItem,
        LostLook,
        AskedLook, // a condition asks for what nobody can wear
        LostEmotion,
        LostBody,
        HeroMark // who is the hero: the slide says something else than the story
    };
    Kind What = Kind::RepeatedSlide;
    QString Field{}; // "choices[4010062].slide": ids stand in brackets
    QString Value{}; // as it is written there
};
using SlideMistakes = std::vector<SlideMistake>;

// For the log.
QString Describe(const SlideMistake& mistake);

// Without pictures and sounds. Adds what had to be left out or guessed.
std::shared_ptr<SlideModel> BuildSlide(
    const SlideDto& dto, bool isComposite, const SlideWalk& slides, SlideMistakes& mistakes);

// What the slides of a story may name, by id, and whose it is: 0 for everybody's. Nothing is said about a kind that
// isn't known.
struct StoryParts
{
    using Owners = std::optional<std::map<int, int>>;

    int Hero = 0;
    Owners People{}, Stats{}, Items{}, Costumes{}, HairStyles{}, Appearances{}, Accessories{}, Makeup{};
    Owners Emotions{}, Bodies{};
};
StoryParts::Owners StatsOf(const StoryModel& story);
SlideMistakes FindLostParts(const SlideModel& slide, const StoryParts& parts);

bool HasConditions(const ChildModel& way);

} // namespace Code
