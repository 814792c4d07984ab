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
        SecondWay,     // nobody takes it: another one before it has no conditions, either
        UncertainWay,  // there may be no way on: each has conditions, and all can fail
        NoAnswer,      // the same of the answers
        PaidAnswer,    // the same of the answers that cost nothing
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

// Builds the slide without its pictures and sounds. Adds to `mistakes` what had to be left out or guessed.
std::shared_ptr<SlideModel> BuildSlide(
    const SlideDto& dto, bool isComposite, const SlideWalk& slides, SlideMistakes& mistakes);

// All that the slides of a story may refer to: the ids of each kind, and to whom each belongs (0: to everybody). A kind
// that isn't loaded has no list, and isn't checked.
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
