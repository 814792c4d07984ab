/*
 * Builds the model of a slide from its record and collects the mistakes found on the way.
 * BuildSlide judges what can be seen from the slide and the set of existing slides, and it repairs
 * the model where a link leads nowhere. FindLostParts then compares a built slide with the people,
 * looks, items and stats of the story. Both append to a list and go on after a mistake, so one
 * slide can yield many. Describe turns an entry of that list into a sentence.
 */
#include "story/model/SlideMistakes.h"

#include "story/model/IsAlwaysOneOpen.h"
#include "story/model/KeepFirstAnswers.h"
#include "story/model/SlideWalk.h"
#include "story/model/StoryModel.h"

#include <algorithm>

namespace Code {

namespace {

using Kind = SlideMistake::Kind;

// The number is the answer's id and not its place in the list: "choices" and 7 give "choices[7]".
QString NameChoice(const char* list, int id)
{
    return QString("%1[%2]").arg(list).arg(id);
}

// The match is exact, so "Body" with a capital gives nothing. There is no word for Makeup, so a
// part named "makeup" counts as unknown.
std::optional<CharacterLayerEnum> ParseLayer(const QString& layerName)
{
    if (layerName == u"body")
        return CharacterLayerEnum::Body;
    if (layerName == u"emotion")
        return CharacterLayerEnum::Emotion;
    if (layerName == u"hairstyle")
        return CharacterLayerEnum::HairStyle;
    if (layerName == u"costume")
        return CharacterLayerEnum::Costume;
    if (layerName == u"accessory")
        return CharacterLayerEnum::Accessory;
    return std::nullopt;
}

void BuildCharacter(const SlideDto& dto, bool isComposite, SlideModel& slide, SlideMistakes& mistakes)
{
    if (!dto.character)
        return;
    const auto& from = *dto.character;
    // An empty word is allowed and means that none was given. An unknown one is reported but still
    // goes into the model as it is.
    if (!QStringList{"", "left", "right", "center"}.contains(from.pos))
        mistakes.push_back({Kind::SideWord, "character.pos", from.pos});
    if (!QStringList{"", "short", "normal", "tall"}.contains(from.height))
        mistakes.push_back({Kind::HeightWord, "character.height", from.height});
    auto& character = slide.character;
    character.id = from.id;
    character.pos = from.pos;
    character.mirrored = from.mirrored;
    character.emotion = from.emotion;
    character.main = from.main;
    character.height = from.height;
    character.composite = isComposite;
    // Makeup and body parts are taken over only for a composite character, and their mistakes are
    // likewise reported only for one.
    if (!isComposite)
        return;
    character.makeup_id = from.makeup_id;
    for (const auto& part : from.bodyParts) {
        const auto layer = ParseLayer(part.layerName);
        if (!layer)
            mistakes.push_back({Kind::LayerWord, "character.bodyParts.layerName", part.layerName});
        if (!part.options)
            mistakes.push_back({Kind::EmptyLayer, "character.bodyParts.options", part.layerName});
        // A faulty part is kept, not skipped: an unknown layer becomes Body and missing options
        // become id 0. A part "hat" with id 5 is thus reported and stored as Body 5. The images
        // are left empty here.
        character.bodyParts.push_back(
            {layer.value_or(CharacterLayerEnum::Body), {part.options ? part.options->id : 0, {}}});
    }
}

// A link to a slide that doesn't exist would leave the reader in front of nothing.
template <class T, class Name>
void DropBrokenLinks(
    std::vector<T>& links, int T::* target, const Name& name, const SlideWalk& slides, SlideMistakes& mistakes)
{
    // The predicate may report as it goes, because std::erase_if asks it exactly once for each
    // element. The member pointer is needed since the three kinds of link name their target
    // differently.
    std::erase_if(links, [&](const T& link) {
        if (slides.Exists(link.*target))
            return false;
        mistakes.push_back({Kind::LostSlide, name(link), QString::number(link.*target)});
        return true;
    });
}

void DropBrokenLinks(SlideModel& slide, const SlideWalk& slides, SlideMistakes& mistakes)
{
    // Has to be asked before the erasing. Together with the second call at the end it tells a
    // slide that lost its last way here from one that was sent without any.
    const bool hadWays = slide.HasWays();
    DropBrokenLinks(slide.childs, &ChildModel::id, [](const auto&) { return "childs.id"; }, slides, mistakes);
    DropBrokenLinks(
        slide.choices, &ChoiceModel::slide,
        [](const auto& choice) { return NameChoice("choices", choice.id) + ".slide"; }, slides, mistakes);
    DropBrokenLinks(
        slide.items_choices, &ItemChoiceModel::Slide,
        [](const auto& choice) { return NameChoice("items_choices", choice.Id) + ".slide"; }, slides, mistakes);
    slide.IsCutOff = hadWays && !slide.HasWays();
}

// Shortens a list of things that is far too long. Answers are only reported here: which of them are left out depends on
// the reader.
void LeaveOutThings(SlideModel& slide, SlideMistakes& mistakes)
{
    const auto check = [&](const char* field, size_t count) {
        if (count > MostAnswers)
            mistakes.push_back({Kind::TooManyAnswers, field, QString::number(count)});
    };
    // Counted before the list of things is shortened below, so that the report gives the full
    // number. Broken links are already gone by then and aren't counted.
    check("choices", slide.choices.size());
    check("items_choices", slide.items_choices.size());
    KeepFirstAnswers(slide.items_choices, [](const ItemChoiceModel& thing) { return thing.Price == 0; });
}

template <class T>
void CheckChanges(const std::vector<T>& changes, const QString& field, SlideMistakes& mistakes)
{
    // The loop variable is an optional, so the list may hold plain changes or optional ones, whose
    // empty entries are skipped. The parser's None alone doesn't prove a mistake, hence an empty
    // word and "none" are ruled out first.
    for (const std::optional<RelationChangeDto>& change : changes)
        if (change && !change->operation.isEmpty() && change->operation != u"none" &&
            RelationOperationUtils::ParseToEnum(change->operation) == RelationOperation::None)
            mistakes.push_back({Kind::RelationWord, field + ".operation", change->operation});
}

// `isWordNeeded`: some conditions may leave their operation out.
template <class T>
void CheckConditions(const std::vector<T>& conditions, bool isWordNeeded, const QString& field, SlideMistakes& mistakes)
{
    // With isWordNeeded false, an empty operation or "none" passes without being parsed. With it
    // true, each operation is parsed, and a result of None is reported.
    for (const auto& condition : conditions)
        if ((isWordNeeded || !(condition.operation.isEmpty() || condition.operation == u"none")) &&
            ConditionOperationUtils::ParseToEnum(condition.operation) == ConditionOperation::None)
            mistakes.push_back({Kind::ConditionWord, field + ".operation", condition.operation});
}

template <class T>
void CheckChoice(const T& choice, const QString& name, SlideMistakes& mistakes)
{
    using StoryCurrencyPanel::CurrencyType;
    CheckChanges(choice.relationChanges, name + ".relationChanges", mistakes);
    // An absent price counts as 0, and the currency of a free answer isn't looked at. For a paid
    // one the number must lie between the enum's None and Star, both included.
    const bool isPaid = choice.price.value_or(0) > 0;
    if (isPaid && (choice.currency_type < int(CurrencyType::None) || choice.currency_type > int(CurrencyType::Star)))
        mistakes.push_back({Kind::Currency, name + ".currency_type", QString::number(choice.currency_type)});
}

// Reads the record and not the model, so the words of a way are checked even if its link was
// dropped from the model.
void CheckWords(const SlideDto& dto, SlideMistakes& mistakes)
{
    for (const auto& way : dto.childs) {
        // The single condition is wrapped in a vector of one, so that the same template can check
        // it.
        if (way.condition)
            CheckConditions(std::vector{*way.condition}, false, "childs.condition", mistakes);
        CheckConditions(way.conditions, false, "childs.conditions", mistakes);
        CheckConditions(way.character_conditions, false, "childs.character_conditions", mistakes);
        CheckConditions(way.other_stories_conditions, true, "childs.other_stories_conditions", mistakes);
    }
    for (const auto& choice : dto.choices) {
        const auto name = NameChoice("choices", choice.id);
        CheckChoice(choice, name, mistakes);
        CheckConditions(choice.conditions, true, name + ".conditions", mistakes);
        CheckConditions(choice.character_conditions, true, name + ".character_conditions", mistakes);
    }
    for (const auto& choice : dto.items_choices)
        CheckChoice(choice, NameChoice("items_choices", choice.id), mistakes);
    for (const auto& background : dto.backgrounds_conditions)
        CheckConditions(background.conditions, true, "backgrounds_conditions.conditions", mistakes);
    CheckChanges(dto.slide_characters, "slide_characters", mistakes);
    // Takes any effect with a colour. An empty colour isn't reported, though ParseHtmlColor makes
    // it white, too.
    const auto checkColor = [&](const auto& effect, const char* field) {
        if (dto.is_effects_enabled && effect && !effect->color.isEmpty() && !IsHtmlColor(effect->color))
            mistakes.push_back({Kind::ColorWord, field, effect->color});
    };
    // Missing effects become an empty record, so both colour checks pass; BuildSlide reports the
    // absence itself.
    const auto effects = dto.effects.value_or(SlideEffectsDto());
    checkColor(effects.gradient_fog, "effects.gradient_fog.color");
    checkColor(effects.color_flash, "effects.color_flash.color");
    if (!dto.vignette.isEmpty() && ParseVignette(dto.vignette) == EffectImpactLevel::None)
        mistakes.push_back({Kind::VignetteWord, "vignette", dto.vignette});
}

// With the wardrobe off and no word there is nothing to check. With it on, even an empty word is
// parsed and may be reported. The owner is a prefix for the field's name, empty for the slide's
// own offer.
void CheckOffer(const WardrobeChoiceDto& dto, const QString& owner, SlideMistakes& mistakes)
{
    if ((dto.wardrobe_on || !dto.show_in_wardrobe.isEmpty()) &&
        ParseShowInWardrobe(dto.show_in_wardrobe) == ShowInWardrobeEnum::None)
        mistakes.push_back({Kind::WardrobeWord, owner + "show_in_wardrobe", dto.show_in_wardrobe});
}

// Tells whether a person can have a look. The map leads from a look's id to its owner, and owner 0
// means that it suits anyone. With {12: 0, 30: 4}, person 4 has both looks, person 5 only 12, and
// nobody has 99. Without a map nothing is known, so the answer is yes and no mistake is reported.
bool HasLook(const StoryParts::Owners& known, int id, int who)
{
    if (!known)
        return true;
    const auto look = known->find(id);
    return look != known->end() && (look->second == 0 || look->second == who);
}

void FindLostLooks(
    const WardrobeChoiceModel& offer, int who, const QString& owner, const StoryParts& parts, SlideMistakes& mistakes)
{
    // Names the field as the record spells it, which is why the model's makeup is reported as
    // "makeups".
    const auto find = [&](const std::vector<int>& ids, const StoryParts::Owners& known, const char* field) {
        for (const int id : ids)
            if (!HasLook(known, id, who))
                mistakes.push_back({Kind::LostLook, owner + field, QString::number(id)});
    };
    find(offer.costumes, parts.Costumes, "costumes");
    find(offer.hairstyles, parts.HairStyles, "hairstyles");
    find(offer.appearances, parts.Appearances, "appearances");
    find(offer.accessories, parts.Accessories, "accessories");
    find(offer.makeup, parts.Makeup, "makeups");
}

// Reports what a way's condition asks somebody to wear, though they don't have it.
void FindAskedLooks(
    const SlideConditionModel& condition, const QString& field, const StoryParts& parts, SlideMistakes& mistakes)
{
    // Id 0 stands for nobody: either the hero isn't known or the condition names no favourite, and
    // then its looks can't be judged.
    const auto find = [&](int who, const std::vector<int>& ids, const StoryParts::Owners& known, const char* kind) {
        for (const int id : ids)
            if (who != 0 && !HasLook(known, id, who))
                mistakes.push_back({Kind::AskedLook, field + '.' + kind, QString::number(id)});
    };
    find(parts.Hero, condition.Costumes, parts.Costumes, "costumes");
    find(parts.Hero, condition.HairStyles, parts.HairStyles, "hairstyles");
    find(parts.Hero, condition.Appearances, parts.Appearances, "appearances");
    find(parts.Hero, condition.Accessories, parts.Accessories, "accessories");
    find(parts.Hero, condition.Makeup, parts.Makeup, "makeups");
    // The looks above are asked of the hero, those below of this other person, for whom there is
    // no list of appearances.
    const int other = condition.FavouriteId;
    find(other, condition.FavouriteCostumes, parts.Costumes, "favourite_costumes");
    find(other, condition.FavouriteHairStyles, parts.HairStyles, "favourite_hairstyles");
    find(other, condition.FavouriteAccessories, parts.Accessories, "favourite_accessories");
    find(other, condition.FavouriteMakeup, parts.Makeup, "favourite_makeup");
}

void CheckPerson(const SlideCharacterModel& person, const StoryParts& parts, SlideMistakes& mistakes)
{
    if (parts.People && !parts.People->contains(person.id)) {
        mistakes.push_back({Kind::LostPerson, "character.id", QString::number(person.id)});
        // Goes no further with an unknown person, whose looks would otherwise be reported one by
        // one for the same cause.
        return;
    }
    // Works in both directions. With hero 3, person 3 without the mark is a mistake, and so is
    // person 5 with it. Hero 0 means that the hero isn't known.
    if (parts.Hero != 0 && person.main != (person.id == parts.Hero))
        mistakes.push_back({Kind::HeroMark, "character.main", QString::number(parts.Hero)});
    // Id 0 means that nothing was chosen, so it isn't looked up.
    const auto find = [&](const StoryParts::Owners& known, int id, Kind kind, const char* field) {
        if (id != 0 && !HasLook(known, id, person.id))
            mistakes.push_back({kind, field, QString::number(id)});
    };
    find(parts.Emotions, person.emotion, Kind::LostEmotion, "character.emotion");
    // Only emotions and bodies are looked up; parts of other layers pass unchecked here.
    for (const auto& part : person.bodyParts)
        if (part.layer == CharacterLayerEnum::Emotion)
            find(parts.Emotions, part.option.id, Kind::LostEmotion, "character.bodyParts.options.id");
        else if (part.layer == CharacterLayerEnum::Body)
            find(parts.Bodies, part.option.id, Kind::LostBody, "character.bodyParts.options.id");
}

} // namespace

bool HasConditions(const ChildModel& way)
{
    return way.condition || !way.conditions.empty() || !way.twoRelationsConditions.empty() ||
           !way.otherStoriesConditions.empty();
}

// Builds the model and reports its mistakes as a side result; the slide is returned however many
// there are. The links are cleaned first, because the later checks of ways and answers must count
// only those that lead somewhere.
std::shared_ptr<SlideModel> BuildSlide(
    const SlideDto& dto, bool isComposite, const SlideWalk& slides, SlideMistakes& mistakes)
{
    auto slide = std::make_shared<SlideModel>(dto);
    DropBrokenLinks(*slide, slides, mistakes);
    LeaveOutThings(*slide, mistakes);
    BuildCharacter(dto, isComposite, *slide, mistakes);
    CheckWords(dto, mistakes);
    CheckOffer(dto, {}, mistakes);
    if (dto.character_wardrobe)
        CheckOffer(*dto.character_wardrobe, "character_wardrobe.", mistakes);
    if (dto.is_effects_enabled && !dto.effects)
        mistakes.push_back({Kind::NoEffects, "effects"});
    // The first way without conditions is always open, so a later one like it is never reached.
    // With ways 4 (conditional), 7, 7 and 9, only 9 is reported, as the second 7 leads to the same
    // slide. If there is no such way, the loop doesn't run and first isn't dereferenced.
    const auto first = std::ranges::find_if_not(slide->childs, HasConditions);
    for (auto way = first; way != slide->childs.end(); ++way)
        if (!HasConditions(*way) && way->id != first->id)
            mistakes.push_back({Kind::SecondWay, "childs", QString::number(way->id)});
    // Ways can only fail the reader when the slide has no answers to pick and does have ways. One
    // way without conditions then settles the matter, so IsAlwaysOneOpen is asked only when each
    // has some.
    const bool isAlwaysLeft = slide->HasChoices() || slide->HasItemsChoices() || !slide->HasChilds();
    if (!isAlwaysLeft && std::ranges::all_of(slide->childs, HasConditions) && !IsAlwaysOneOpen(slide->childs))
        mistakes.push_back({Kind::UncertainWay, "childs"});
    // A copy, since the model has to keep its paid answers.
    auto free = slide->choices;
    std::erase_if(free, [](const ChoiceModel& choice) { return choice.price.value_or(0) > 0; });
    // Ways can stand in for closed answers, so NoAnswer needs a slide without them. Otherwise, if
    // some answers are paid, the free ones alone must always leave one open. With one free
    // conditional answer and one for 10, PaidAnswer is reported if the condition may fail. At most
    // one of the two is reported.
    if (slide->HasChoices() && !slide->HasChilds() && !IsAlwaysOneOpen(slide->choices))
        mistakes.push_back({Kind::NoAnswer, "choices"});
    else if (free.size() < slide->choices.size() && !IsAlwaysOneOpen(free))
        mistakes.push_back({Kind::PaidAnswer, "choices"});
    const auto isFree = [](const ItemChoiceModel& thing) { return thing.Price == 0; };
    // Looks at the things left after the shortening, not at all that were sent.
    if (slide->HasItemsChoices() && std::ranges::none_of(slide->items_choices, isFree))
        mistakes.push_back({Kind::PaidAnswer, "items_choices"});
    return slide;
}

// Gives the stats in the same form as the looks, with owner 0 throughout. A story without stats
// gives an empty map rather than none, so a price in any stat is then reported as lost.
StoryParts::Owners StatsOf(const StoryModel& story)
{
    std::map<int, int> stats;
    for (const auto& stat : story.stats.value_or(std::vector<StatModel>()))
        stats[stat.Character] = 0;
    return stats;
}

SlideMistakes FindLostParts(const SlideModel& slide, const StoryParts& parts)
{
    SlideMistakes mistakes;
    // Asks only whether the id exists and ignores the owner. A list that isn't known reports
    // nothing.
    const auto expect = [&](int id, const StoryParts::Owners& known, Kind kind, const QString& field) {
        if (known && !known->contains(id))
            mistakes.push_back({kind, field, QString::number(id)});
    };
    if (slide.character.id != 0)
        CheckPerson(slide.character, parts, mistakes);
    // A stat matters only when something is paid with it. A missing id is looked up as 0 and is
    // reported unless the story has a stat 0.
    for (const auto& choice : slide.choices)
        if (choice.currencyType == StoryCurrencyPanel::CurrencyType::Stat && choice.price.value_or(0) > 0)
            expect(choice.characterId.value_or(0), parts.Stats, Kind::LostStat,
                NameChoice("choices", choice.id) + ".stat_id");
    for (const auto& choice : slide.items_choices) {
        const auto name = NameChoice("items_choices", choice.Id);
        // The item itself is looked up whatever its price, unlike the stat that pays for it.
        expect(choice.ItemId, parts.Items, Kind::LostItem, name + ".item_id");
        if (choice.CurrencyType == StoryCurrencyPanel::CurrencyType::Stat && choice.Price > 0)
            expect(choice.StatId.value_or(0), parts.Stats, Kind::LostStat, name + ".stat_id");
    }
    for (const auto& way : slide.childs) {
        if (way.condition)
            FindAskedLooks(*way.condition, "childs.condition", parts, mistakes);
        for (const auto& condition : way.conditions)
            FindAskedLooks(condition, "childs.conditions", parts, mistakes);
    }
    // The slide's own offer is meant for the hero and can't be judged while the hero isn't known.
    if (parts.Hero != 0)
        FindLostLooks(slide, parts.Hero, {}, parts, mistakes);
    if (const auto& other = slide.characterWardrobe) {
        expect(other->id, parts.People, Kind::LostPerson, "character_wardrobe.id");
        // Goes on even if the person is unknown: looks that suit anyone still pass, and the others
        // are reported.
        FindLostLooks(*other, other->id, "character_wardrobe.", parts, mistakes);
    }
    return mistakes;
}

// Puts the field before the sentence: a LostSlide of "choices[3].slide" with value 17 becomes
// "choices[3].slide: leads to slide 17, which doesn't exist". Without a field the sentence stands
// alone.
QString Describe(const SlideMistake& mistake)
{
    const auto what = [&]() -> QString {
        // There is no default case, so compilers that check switches over enums can point out a
        // kind without a text.
        switch (mistake.What) {
        case Kind::RepeatedSlide: return "the id is repeated, the first slide with it counts";
        case Kind::LostSlide: return "leads to slide %1, which doesn't exist";
        case Kind::SecondWay: return "never leads to slide %1, since another way has no conditions, either";
        case Kind::UncertainWay: return "no way on when every condition fails";
        case Kind::NoAnswer: return "no answer when every condition fails";
        case Kind::PaidAnswer: return "no answer for whoever can't pay";
        case Kind::TooManyAnswers: return "there are %1, and most are left out";
        case Kind::RelationWord:
        case Kind::ConditionWord:
        case Kind::WardrobeWord:
        case Kind::VignetteWord:
        case Kind::LayerWord:
        case Kind::SideWord:
        case Kind::HeightWord: return "the word \"%1\" is unknown";
        case Kind::ColorWord: return "\"%1\" is no colour, white is taken";
        case Kind::EmptyLayer: return "the character's %1 has no options";
        case Kind::NoEffects: return "effects are enabled, but there are none";
        case Kind::Currency: return "the price is of the unknown kind %1";
        case Kind::LostStat: return "the story has no stat %1";
        case Kind::LostPerson: return "the story has no character %1";
        case Kind::LostItem: return "the story has no item %1";
        case Kind::LostLook: return "offers %1, which that person doesn't have";
        case Kind::AskedLook: return "asks for %1, which that person doesn't have";
        case Kind::LostEmotion: return "that person has no emotion %1";
        case Kind::LostBody: return "that person has no body %1";
        case Kind::HeroMark: return "the hero is character %1";
        }
        return {};
    }();
    // Some texts have no "%1", and QString::arg logs a warning when there is no place for its
    // argument.
    return (mistake.Field.isEmpty() ? QString() : mistake.Field + ": ") +
           (what.contains("%1") ? what.arg(mistake.Value) : what);
}

} // namespace Code
