/*
 * Goes through a chapter as the game would and tells the writer what readers would miss or see
 * wrongly. Read is the way in: it checks the chapter's record and the clothes, loads the story's
 * tables with LoadParts, checks the slides one by one and at last the ways between them. Most
 * helpers look at the raw records, while conditions and lost parts are judged on the slide that
 * BuildSlide makes. All results go into the job: remarks, lost parts and endings.
 */
#include "builder/checks/SlidesReview.h"

#include "builder/BuilderSettings.h"
#include "builder/checks/SlideWays.h"
#include "builder/checks/TakenIds.h"
#include "builder/common/Explain.h"
#include "builder/common/Required.h"
#include "builder/story/StoryJob.h"
#include "characters/LookDtoService.h"
#include "core/CoreBindings.h"
#include "platform/Text.h"
#include "story/model/ChapterModel.h"
#include "story/model/IStoriesServices.h"
#include "story/model/IsAlwaysOneOpen.h"
#include "story/model/ItemModel.h"
#include "story/model/KeepFirstAnswers.h"
#include "story/model/SlideWalk.h"

namespace Code {

namespace {

// The difference between no owners and an empty map matters later: FindEmptyTable speaks of a
// table only when it is there and empty.
template <class T>
Task<StoryParts::Owners> OwnersIn(Task<Shared<std::vector<T>>> table)
{
    co_return OwnersOf(co_await IfThere(table));
}

// Where people are whole pictures, the costumes have the emotions.
StoryParts::Owners EmotionsOf(const std::vector<CostumesDto>& costumes)
{
    // Only the keys matter here, so each emotion gets 0 for its owner. A costume without sprites
    // adds none.
    std::map<int, int> emotions;
    for (const auto& costume : costumes)
        for (const auto& picture : costume.sprites.value_or(std::vector<CostumeData>()))
            emotions[picture.emotion] = 0;
    return emotions;
}

// What happens to the reader, and what helps.
QString Explain(const SlideMistake& mistake)
{
    using Kind = SlideMistake::Kind;
    // The bracket makes this fit fields such as "choices[3]" and "items_choices[3]" alike, so both
    // kinds of answers get the text about answers.
    const bool isAnswer = mistake.Field.contains("choices[");
    // A text may contain %1, which Read replaces with the mistake's value. A new kind needs its
    // own case, or the writer gets an empty explanation.
    switch (mistake.What) {
    case Kind::RepeatedSlide: return "слайд с таким id уже есть выше, и этот никто не увидит. Дайте ему свой id";
    case Kind::LostSlide:
        return isAnswer ? "слайда %1 нет, и этого ответа никто не увидит. Укажите слайд этой серии"
                        : "слайда %1 нет, и туда никто не попадёт. Укажите слайд этой серии";
    case Kind::SecondWay:
        return "путь без условий уже есть выше, и на слайд %1 отсюда никто не попадёт. Добавьте условия или уберите "
               "этот путь";
    case Kind::UncertainWay:
        return "если ни одно условие не выполнится, читателю некуда идти. Добавьте путь без условий";
    case Kind::NoAnswer:
        return "если ни одно условие не выполнится, ответов не будет, и серия на этом кончится. Добавьте ответ без "
               "условий";
    case Kind::PaidAnswer:
        return "читатель, которому не хватит денег, останется здесь навсегда. Добавьте бесплатный ответ без условий";
    case Kind::TooManyAnswers:
        return "их %1, и игра покажет только первые " + QString::number(MostAnswers) + ". Разделите их на слайды";
    case Kind::RelationWord: return "слова «%1» игра не знает, и очки просто прибавятся. Подходят add, sub, set";
    case Kind::ConditionWord:
        return "слова «%1» игра не знает, и условие сработает не так, как задумано. Подходят gt, lt, ge, le, eq, neq";
    case Kind::WardrobeWord:
        return "слова «%1» игра не знает, и гардероб не откроется. Подходят clothes, hairstyle, appearances, "
               "accessories, makeups, all";
    case Kind::VignetteWord: return "слова «%1» игра не знает, и виньетки не будет. Подходят poor, medium, strong";
    case Kind::LayerWord:
        return "слова «%1» игра не знает и примет слой за тело. Подходят body, emotion, hairstyle, costume, accessory";
    case Kind::SideWord: return "слова «%1» игра не знает, и персонаж встанет посередине. Подходят left, right, center";
    case Kind::HeightWord: return "слова «%1» игра не знает, и рост будет обычным. Подходят short, normal, tall";
    case Kind::ColorWord: return "цвета «%1» игра не знает, и он будет белым. Подходят такие: #ff8800";
    case Kind::EmptyLayer: return "у слоя %1 нет картинки. Укажите options";
    case Kind::NoEffects: return "эффекты включены, но ни одного нет. Опишите их или уберите is_effects_enabled";
    case Kind::Currency:
        return "валюты %1 нет, и этот ответ достанется даром. Подходят 1 (пончики), 2 (кофе), 3 (очки), 4 (звёзды)";
    case Kind::LostStat:
        return "у истории нет показателя персонажа %1, и этот ответ достанется даром. Укажите персонажа из stats "
               "истории";
    case Kind::LostPerson: return "персонажа %1 нет среди героев истории. Добавьте его или исправьте id";
    case Kind::LostItem: return "вещи %1 нет среди вещей истории, и её никто не увидит. Добавьте её или исправьте id";
    case Kind::LostLook:
        return "%1 нет в гардеробе этого персонажа, и этого никто не увидит. Добавьте или исправьте id";
    case Kind::AskedLook: return "%1 нет в гардеробе того, о ком условие, и оно никогда не выполнится. Исправьте id";
    case Kind::LostEmotion: return "эмоции %1 нет ни у одного его лица и костюма. Исправьте её";
    case Kind::LostBody: return "фигуры %1 у этого персонажа нет. Исправьте id";
    case Kind::HeroMark: return "главный герой истории: персонаж %1. Поставьте main ему, и только ему";
    }
    return {};
}

// A slide may name something of which the story has none at all. Then its whole table is missing or empty, and the
// writer is told of that instead. Returns the table's name.
QString FindEmptyTable(const SlideMistake& mistake, const StoryParts& parts, const StoryModel& story, int chapterId)
{
    using Kind = SlideMistake::Kind;
    // The caller replaces the usual explanation when a name comes back, so an empty string means
    // that the mistake is the slide's own.
    const bool isComposite = story.isCompositeWardrobe;
    // Owners that are null say nothing about the table and give no name. An empty Items table of
    // story 12 gives "Items/12".
    const auto name = [](const StoryParts::Owners& known, const char* table, int id) {
        return known && known->empty() ? QString("%1/%2").arg(table).arg(id) : QString();
    };
    const std::tuple<Kind, const char*, const StoryParts::Owners&, const char*> looks[]{
        {Kind::LostLook, "costumes", parts.Costumes, isComposite ? "outfits" : "Costumes"},
        {Kind::LostLook, "hairstyles", parts.HairStyles, "Hairstyles"},
        {Kind::LostLook, "appearances", parts.Appearances, "Appearance"},
        {Kind::LostLook, "accessories", parts.Accessories, "Accessories"},
        {Kind::LostLook, "makeups", parts.Makeup, "Makeups"},
        {Kind::LostItem, "item_id", parts.Items, "Items"},
        {Kind::LostPerson, "id", parts.People, "Characters"},
    };
    // The end of the field is compared, so that "costumes" is recognized with a prefix before it,
    // too. The first row that fits decides, even if its table has records.
    for (const auto& [kind, field, known, table] : looks)
        if (mistake.What == kind && mistake.Field.endsWith(field))
            return name(known, table, story.id);
    // Follows LoadParts: people made of layers have their emotions in the chapter's own table,
    // whole pictures have them in the story's costumes.
    if (mistake.What == Kind::LostEmotion)
        return isComposite ? name(parts.Emotions, "Emotions", chapterId) : name(parts.Emotions, "Costumes", story.id);
    return mistake.What == Kind::LostBody ? name(parts.Bodies, "Bodies", chapterId) : QString();
}

// Makeup isn't drawn by itself: it chooses another face. For a mood without such a face the person is seen without
// makeup.
void CheckMakeup(const std::vector<MakeupDto>& makeup, const std::vector<EmotionDto>& faces, Remarks& remarks)
{
    // Without `worn` it gives all moods for which the person has a face, otherwise those whose
    // face has this makeup.
    const auto moodsOf = [&](int person, std::optional<int> worn) {
        std::set<int> moods;
        for (const auto& face : faces)
            if (face.character == person && (!worn || face.makeup == worn))
                moods.insert(face.emotion);
        return moods;
    };
    for (const auto& one : makeup) {
        // If a person has faces for moods 1, 2 and 3, and makeup 7 has them for 1 and 2, mood 3 is
        // told as missing.
        const auto all = moodsOf(one.character, {}), own = moodsOf(one.character, one.id);
        QStringList missing;
        // Makeup marked as main is passed over, whatever faces it has.
        for (const int mood : all)
            if (!one.main && !own.contains(mood))
                missing += QString::number(mood);
        if (!missing.isEmpty())
            remarks.Add(
                QString("лица: для макияжа «%1» нет эмоций %2, и с ними его не видно. Добавьте лица с makeup %3")
                    .arg(one.name, missing.join(", "), QString::number(one.id)));
    }
}

// Clothes whose every layer lies beneath the person's figure. Wings may do so on purpose, but not without a z.
template <class Look>
void CheckDepth(const Shared<std::vector<Look>>& looks, const Shared<std::vector<BodyDto>>& figures, Remarks& remarks)
{
    std::map<int, int> lowest; // by person
    for (const auto& figure : figures ? *figures : std::vector<BodyDto>())
        for (const auto& image : figure.sprites) {
            // A new entry starts with the z of the picture itself. Starting from 0 would give a
            // figure whose layers begin at 10 a lowest z of 0, and clothes at 5 would pass.
            auto& z = lowest.try_emplace(figure.character, image.z).first->second;
            z = std::min(z, image.z);
        }
    for (const auto& look : looks ? *looks : std::vector<Look>()) {
        // Without a figure there is nothing to compare with, and taking the maximum below needs at
        // least one picture.
        const auto figure = lowest.find(look.character);
        if (figure == lowest.end() || look.sprites.empty())
            continue;
        // If even the highest layer lies beneath the figure's lowest, nothing of the look can show
        // above it. One layer that is high enough keeps the whole look quiet.
        const int highest = std::ranges::max(look.sprites, {}, &OrderedImagePathDto::z).z;
        // With a figure that begins at 10, a costume whose highest z is 5 is told, but an
        // accessory at 5 isn't. An accessory at 0 is told, since 0 is also what a z that was left
        // out looks like.
        if (highest < figure->second && (highest == 0 || !std::is_same_v<Look, AccessoryDto>))
            remarks.Add(QString("«%1», id %2, sprites: z меньше, чем у фигуры, и она это закроет. Поставьте больше %3")
                    .arg(look.name, QString::number(look.id), QString::number(figure->second)));
    }
}

// Word processors leave blanks that have no width.
bool IsBlank(const QString& text)
{
    // A text of nothing but markup is blank as well, because all_of is true for the empty text
    // that remains. The format category takes in the zero-width space, which isSpace doesn't.
    return std::ranges::all_of(
        MarkupToPlain(text), [](QChar one) { return one.isSpace() || one.category() == QChar::Other_Format; });
}

// Whether the game can't move the picture as far as the point says, since it would show what lies beyond the picture's
// edge. Counted for the narrowest window.
bool IsBeyondPicture(const ZoomPointDto& point)
{
    // The lower bound of 1 keeps a missing strength of 0 from dividing by zero. At strength 1 the
    // picture may move by 25 sideways and not at all up or down; at strength 2 by 62.5 and 50.
    const double zoom = std::max(point.strength, 1.F);
    return std::abs(point.pos_x) > 100 - 75 / zoom || std::abs(point.pos_y) > 100 - 100 / zoom;
}

// The way on is chosen before the slide's own points count.
void CheckOwnPoints(const SlideDto& slide, Remarks& remarks)
{
    // The people about whom the ways on ask, from all three forms in which a way can hold
    // conditions.
    std::set<int> asked;
    for (const auto& way : slide.childs) {
        if (way.condition)
            asked.insert(way.condition->charId);
        for (const auto& condition : way.conditions)
            asked.insert(condition.charId);
        // This form compares two people, and new points for either of them come too late.
        for (const auto& condition : way.character_conditions)
            asked.insert({condition.charId, condition.charId_two});
    }
    for (const auto& change : slide.slide_characters)
        if (change && asked.contains(change->charId))
            remarks.AddOnSlide(slide.id,
                QString(
                    "childs: условия сработают раньше, чем изменятся очки %1 из slide_characters. Меняйте их слайдом "
                    "раньше")
                    .arg(change->charId));
}

// Numbers that the game takes as they are. A writer who mistakes their unit would see it only when playing.
void CheckNumbers(const SlideDto& slide, Remarks& remarks)
{
    // Zero is what a field that was left out holds, so it is never told, not even where the least
    // is above it. These bounds are only what is usual, hence the remark asks the writer to check.
    const auto expect = [&](const QString& field, double value, double most, double least = 0) {
        if (value != 0 && (value < least || value > most))
            remarks.AddOnSlide(slide.id, QString("%1 = %2: обычно это от %3 до %4. Проверьте, так ли задумано")
                                             .arg(field)
                                             .arg(value)
                                             .arg(least)
                                             .arg(most));
    };
    constexpr double mostSeconds = 30, mostZoom = 5, mostPrice = 500, mostPoints = 100;
    constexpr double mostSpeed = 30, leastSpeed = 0.2; // a slow effect lasts long, also after its slide
    expect("timer", slide.timer, 300);
    // Prices below zero are left to CheckIntent, which tells what comes of them; here they would
    // get a second remark.
    const auto expectPrices = [&](const char* list, const auto& choices) {
        for (const auto& choice : choices)
            if (const int price = choice.price.value_or(0); price > 0)
                expect(QString("%1[%2].price").arg(list).arg(choice.id), price, mostPrice);
    };
    expectPrices("choices", slide.choices);
    expectPrices("items_choices", slide.items_choices);
    // Points may be taken away, so the range goes from -100 to 100 and not from 0 like the others.
    for (const auto& choice : slide.choices)
        for (const auto& change : choice.relationChanges)
            expect(
                QString("choices[%1].relationChanges.points").arg(choice.id), change.points, mostPoints, -mostPoints);
    expect("background_delay_seconds", slide.background_delay_seconds, mostSeconds);
    expect("character_delay_seconds", slide.character_delay_seconds, mostSeconds);
    for (const auto& point : slide.backgrounds_zoom_points) {
        const auto name = "backgrounds_zoom_points, «" + point.name + "», ";
        expect(name + "strength", point.strength, mostZoom);
        expect(name + "speed", point.speed, mostSeconds);
    }
    if (const auto& volume = slide.audio_volume) { // in percent
        // With 1 as the least, a volume between 0 and 1 is told, as it would be if a share were
        // written instead of a percentage.
        expect("audio_volume.sound", volume->sound.value_or(0), 100, 1);
        expect("audio_volume.music", volume->music.value_or(0), 100, 1);
        expect("audio_volume.music_secondary", volume->music_secondary.value_or(0), 100, 1);
    }
    const auto expectFading = [&](const QString& field, const std::optional<AudioFadeSettingsDto>& fading) {
        if (!fading)
            return;
        expect(field + ".fade_in_duration_sec", fading->fade_in_duration_sec, mostSeconds);
        expect(field + ".fade_out_duration_sec", fading->fade_out_duration_sec, mostSeconds);
        expect(field + ".start_new_after_sec", fading->start_new_after_sec, mostSeconds);
    };
    if (slide.music_fading) {
        expectFading("music_fading.primary", slide.music_fading->primary);
        expectFading("music_fading.secondary", slide.music_fading->secondary);
    }
    if (slide.sound_fading)
        expectFading("sound_fading.primary", slide.sound_fading->primary);
    // A slide without effects gets an empty record, so the checks below need no test of their own.
    // They don't ask for `is_effects_enabled`: numbers of effects that are switched off are looked
    // at, too.
    const auto effects = slide.effects.value_or(SlideEffectsDto());
    if (const auto& shake = effects.screen_shake) {
        expect("effects.screen_shake.duration", shake->duration, mostSeconds);
        expect("effects.screen_shake.strength", shake->strength, 20);
    }
    if (const auto& zoom = effects.zoom) {
        expect("effects.zoom.strength", zoom->strength, mostZoom);
        // Speed is the one kind of number here that can also be too small: 0.1 is told because it
        // is below 0.2.
        expect("effects.zoom.speed", zoom->speed, mostSpeed, leastSpeed);
    }
    if (const auto& flash = effects.color_flash) {
        expect("effects.color_flash.show_speed", flash->show_speed, mostSpeed, leastSpeed);
        expect("effects.color_flash.fade_speed", flash->fade_speed, mostSpeed, leastSpeed);
    }
    if (const auto& glitch = effects.glitch) {
        expect("effects.glitch.speed", glitch->speed, mostSpeed, 0.5);
        expect("effects.glitch.amplitude", glitch->amplitude, 5);
    }
    if (const auto& blur = effects.background_blur)
        expect("effects.background_blur.strength", blur->strength, 30);
    if (const auto& fog = effects.gradient_fog)
        expect("effects.gradient_fog.frequency", fog->frequency, 3);
}

// `owner` is put before the field: it is empty for the slide's own offer and "character_wardrobe."
// for the other person's.
void CheckOffer(const WardrobeChoiceDto& offer, int slide, const QString& owner, Remarks& remarks)
{
    const auto word = offer.show_in_wardrobe;
    // Picks the list that belongs to the word. A word without a list of its own gives null, and
    // then nothing is told here.
    const auto* offered = word == SlideDto::SHOW_IN_WARDROBE_CLOTHES       ? &offer.costumes
                          : word == SlideDto::SHOW_IN_WARDROBE_HAIRSTYLE   ? &offer.hairstyles
                          : word == SlideDto::SHOW_IN_WARDROBE_APPEARANCE  ? &offer.appearances
                          : word == SlideDto::SHOW_IN_WARDROBE_ACCESSORIES ? &offer.accessories
                          : word == SlideDto::SHOW_IN_WARDROBE_MAKEUP      ? &offer.makeups
                                                                           : nullptr;
    if (offer.wardrobe_on && offered && offered->empty())
        remarks.AddOnSlide(slide, owner + "show_in_wardrobe: «" + word +
                                      "», но ничего такого слайд не предлагает. Добавьте, из чего выбирать");
}

// Who is drawn in another way than the story's people isn't seen.
void CheckDrawing(const SlideDto& slide, bool isComposite, Remarks& remarks)
{
    // A slide without a person gets an empty one, which fits neither condition. Someone with both
    // a sprite and layers isn't told either, as the form that the story draws is there.
    const auto person = slide.character.value_or(SlideCharacterDto());
    if (isComposite && !person.sprite.isEmpty() && person.bodyParts.empty())
        remarks.AddOnSlide(slide.id, "character.sprite: люди этой истории из слоёв, и целой картинки никто не увидит. "
                                     "Назовите её в bodyParts слоем body");
    if (!isComposite && person.sprite.isEmpty() && !person.bodyParts.empty())
        remarks.AddOnSlide(
            slide.id, "character.bodyParts: люди этой истории целиком, и слоёв никто не увидит. Укажите sprite");
}

// Conditions of which one rules out the other.
void CheckConditions(const SlideModel& slide, Remarks& remarks)
{
    // Looks at the built slide, so Read calls this only for slides that aren't repeated.
    for (const auto& choice : slide.choices)
        if (!IsEverOpen(choice))
            remarks.AddOnSlide(slide.id,
                QString("choices[%1]: условия исключают друг друга, и этого ответа никто не увидит. Исправьте их")
                    .arg(choice.id));
    for (const auto& way : slide.childs)
        if (!IsEverOpen(way))
            remarks.AddOnSlide(
                slide.id, QString("childs: условия пути на слайд %1 исключают друг друга, и так туда никто не попадёт. "
                                  "Исправьте их")
                              .arg(way.id));
}

// A node that says nothing is one that was deleted, and left `null` behind.
bool HasEmptyNode(const std::vector<SlideNodeDto>& nodes)
{
    return std::ranges::any_of(nodes, [](const SlideNodeDto& node) {
        // A node without content of its own but with children isn't empty; its children are looked
        // at in turn.
        return (node.id == 0 && node.type == 0 && node.image.isEmpty() && node.nodes.empty()) ||
               HasEmptyNode(node.nodes);
    });
}

void CheckLayerTypes(const SlideDto& slide, Remarks& remarks)
{
    // One remark for the slide is enough, however many such nodes it has.
    if (HasEmptyNode(slide.background_node))
        remarks.AddOnSlide(slide.id, "background_node: Значение для ноды не должно быть null!");
    constexpr int withoutFile = 3, dust = 3; // the largest numbers that the game knows
    for (const auto* layer : SlideNodesDtoExtensions::CollectLayers(slide.background_node)) {
        // 0 to 3 pass, so 4 or -1 is told.
        if (layer->layer_type < 0 || layer->layer_type > withoutFile)
            remarks.AddOnSlide(slide.id,
                QString("background_node.layer_type: вида %1 нет, и слоя никто не увидит. Подходят 1 (картинка), "
                        "2 (анимация)")
                    .arg(layer->layer_type));
        // A layer without the field counts as 0, which means no particles and gets no remark.
        if (const int particles = layer->particle_animation.value_or(0); particles < 0 || particles > dust)
            remarks.AddOnSlide(slide.id,
                QString("background_node.particle_animation: частиц %1 нет, и их никто не увидит. Подходят 1 (искры), "
                        "2 (дождь), 3 (пыль)")
                    .arg(particles));
    }
}

// A scene without words: a film, or a picture that moves.
void CheckScene(const SlideDto& slide, const std::set<int>& films, Remarks& remarks)
{
    if (!slide.cutscene)
        return;
    // With answers the text isn't told, so a cutscene may ask a question.
    if (!IsBlank(slide.text) && slide.choices.empty())
        remarks.AddOnSlide(
            slide.id, "text: на слайде с cutscene его никто не увидит. Перенесите его на соседний слайд");
    // `films` is empty when the story isn't among those with cutscenes, so a film that is named
    // for the slide doesn't help then. A filled `cutscene_pos` shows that the still picture is
    // meant.
    if (!films.contains(slide.id) && slide.cutscene_pos.isEmpty())
        remarks.AddOnSlide(slide.id,
            "cutscene: фильма у слайда нет, и читатель увидит одну картинку. Назовите фильм в VideoClips и историю в "
            "Cutscenes, а если так и задумано, укажите cutscene_pos");
}

// What the game shows as it is written, though nobody can have meant it.
void CheckIntent(const SlideDto& slide, Remarks& remarks)
{
    constexpr int longest = 220;
    // Counted without markup, so tags don't use up the space: 220 characters pass and 221 are
    // told.
    if (const auto length = MarkupToPlain(slide.text).size(); length > longest)
        remarks.AddOnSlide(slide.id, QString("text: %1 знаков, и реплика закроет картинку. Разделите её: помещается %2")
                                         .arg(length)
                                         .arg(longest));
    // A cutscene and a choice of items do without words, so an empty text is no mistake there.
    if (IsBlank(slide.text) && !slide.cutscene && slide.items_choices.empty())
        remarks.AddOnSlide(slide.id, "text: пусто, и читатель увидит пустую реплику");
    // Either name is enough, the person's or the slide's own. Id 0 is left to the next check, so
    // one person doesn't get both remarks.
    if (const auto& speaker = slide.character;
        speaker && speaker->id != 0 && !IsBlank(slide.text) && IsBlank(speaker->name) && IsBlank(slide.speaker_name))
        remarks.AddOnSlide(slide.id,
            "character.name: пусто, и вместо имени читатель увидит «...». Впишите имя, а если так и задумано, «...»");
    // An empty person with id 0 is simply nobody. Only a name, a sprite or layers show that
    // someone was meant.
    if (const auto& person = slide.character;
        person && person->id == 0 && !(person->name.isEmpty() && person->sprite.isEmpty() && person->bodyParts.empty()))
        remarks.AddOnSlide(slide.id, "character.id: не указан, и персонажа никто не увидит. Укажите его");
    constexpr int longestAnswer = 120;
    for (const auto& choice : slide.choices) {
        if (IsBlank(choice.text))
            remarks.AddOnSlide(
                slide.id, QString("choices[%1].text: пусто, и читатель увидит пустой ответ").arg(choice.id));
        // The text and the plate have the same limit and are told apart by the field's name in the
        // remark.
        for (const auto& [field, text] : {std::pair("text", choice.text), {"plate", choice.plate}})
            if (const auto length = MarkupToPlain(text).size(); length > longestAnswer)
                remarks.AddOnSlide(slide.id,
                    QString("choices[%1].%2: %3 знаков, и ответ закроет картинку. Сократите его: помещается %4")
                        .arg(choice.id)
                        .arg(field)
                        .arg(length)
                        .arg(longestAnswer));
    }
    // The two lists of answers hold different types, so the check is a generic lambda that takes
    // either.
    const auto checkPrices = [&](const char* list, const auto& choices) {
        for (const auto& choice : choices) {
            const int price = choice.price.value_or(0);
            if (price < 0)
                remarks.AddOnSlide(
                    slide.id, QString("%1[%2].price: меньше нуля, и ответ будет бесплатным").arg(list).arg(choice.id));
            // A free answer needs no currency, so it is asked for only when the price is above
            // zero.
            if (price > 0 && choice.currency_type == int(StoryCurrencyPanel::CurrencyType::None))
                remarks.AddOnSlide(slide.id, QString("%1[%2].currency_type: не указана, и возьмут пончики. Укажите её")
                                                 .arg(list)
                                                 .arg(choice.id));
        }
    };
    checkPrices("choices", slide.choices);
    checkPrices("items_choices", slide.items_choices);
    const auto checkChange = [&](const QString& field, const RelationChangeDto& change) {
        // The game adds the number with its sign also for "sub": 5 gives five points and gets a
        // remark, -5 takes five away and is right.
        if (change.operation == u"sub" && change.points > 0)
            remarks.AddOnSlide(slide.id,
                field + QString(": sub с числом %1 прибавит очки. Поставьте перед ним минус").arg(change.points));
    };
    const auto checkChanges = [&](const char* list, const auto& choices) {
        // As the element is bound as an optional, plain changes and lists with gaps go through the
        // same loop.
        for (const auto& choice : choices)
            for (const std::optional<RelationChangeDto>& change : choice.relationChanges)
                if (change)
                    checkChange(QString("%1[%2].relationChanges").arg(list).arg(choice.id), *change);
    };
    checkChanges("choices", slide.choices);
    checkChanges("items_choices", slide.items_choices);
    for (const auto& change : slide.slide_characters)
        if (change)
            checkChange("slide_characters", *change);
    for (const auto& point : slide.backgrounds_zoom_points)
        if (IsBeyondPicture(point))
            remarks.AddOnSlide(
                slide.id, QString("backgrounds_zoom_points, «%1»: слишком близко к краю картинки, и туда она "
                                  "не сдвинется. Уменьшите pos_x и pos_y или увеличьте strength")
                              .arg(point.name));
    const auto& others = slide.backgrounds_conditions;
    // A picture without conditions always fits, so the game never comes to those after it. As the
    // last of the list it is the usual fallback: only in a list such as conditional,
    // unconditional, conditional is there something to tell.
    const auto always = std::ranges::find_if(others, [](const auto& one) { return one.conditions.empty(); });
    if (always != others.end() && always + 1 != others.end())
        remarks.AddOnSlide(slide.id, "backgrounds_conditions: у одной из картинок нет условий, и тех, что ниже, никто "
                                     "не увидит. Добавьте ей условия или поставьте её последней");
    CheckOwnPoints(slide, remarks);
    // True if at least one effect is there. An effects record with nothing in it has nothing to
    // lose by being switched off, and isn't told.
    const auto hasAny = [](const auto&... effects) { return (effects || ...); };
    if (const auto& has = slide.effects;
        !slide.is_effects_enabled && has &&
        hasAny(has->screen_shake, has->glitch, has->gradient_fog, has->color_flash, has->background_blur, has->zoom))
        remarks.AddOnSlide(slide.id, "effects: эффекты выключены, и их никто не увидит. Поставьте is_effects_enabled");
    // A gap in the list is no change, so a list of gaps alone doesn't count as points.
    const auto isChange = [](const auto& change) { return change.has_value(); };
    if (std::ranges::any_of(slide.slide_characters, isChange) &&
        !(slide.choices.empty() && slide.items_choices.empty()))
        remarks.AddOnSlide(slide.id, "slide_characters: на слайде с ответами эти очки никто не получит. Перенесите их "
                                     "в relationChanges ответов");
    // The name is asked for together with a line of text. A cutscene without answers and a choice
    // of items have none.
    if (slide.can_rename && ((slide.cutscene && slide.choices.empty()) || !slide.items_choices.empty()))
        remarks.AddOnSlide(slide.id, "can_rename: на слайде без реплики имя не спросят. Перенесите его на слайд, где "
                                     "есть только реплика");
    if (slide.timer > 0 && slide.choices.empty())
        remarks.AddOnSlide(slide.id, "timer: отсчёта не будет, потому что нет ответов");
}

void CheckWays(const std::vector<SlideDto>& slides, Remarks& remarks)
{
    const SlideWays ways(slides);
    // Asked by id, so a repeated slide passes here if the first one with its id is reached; Read
    // tells of the repetition.
    for (const auto& slide : slides)
        if (!ways.Reached().contains(slide.id))
            remarks.AddOnSlide(slide.id, "сюда не ведёт ни один ответ и ни один слайд");
    for (const int slide : ways.FindCircles())
        remarks.AddOnSlide(slide, "отсюда читатель возвращается сюда же, и до конца серии ему не дойти");
}

// The picture stays where the last zoom point has left it, also in the next place.
void CheckZoom(const std::vector<SlideDto>& slides, Remarks& remarks)
{
    const SlideWays ways(slides);
    // A slide can be reached both with and without a zoom, and only one of the two may lead to a
    // mistake. So the walk remembers the pair, and visits a slide at most twice.
    std::set<std::pair<const SlideDto*, bool>> known;
    std::set<int> told;
    std::vector<std::pair<const SlideDto*, bool>> ahead;
    if (!slides.empty())
        ahead.emplace_back(&slides.front(), false);
    while (!ahead.empty()) {
        auto [slide, isZoomed] = ahead.back();
        ahead.pop_back();
        if (!known.emplace(slide, isZoomed).second)
            continue;
        // Only the last point counts, as the picture rests there; 0, 0 with strength 1 is the
        // untouched picture. A slide that has no points, or whose zoom is off, passes on the state
        // it was reached with.
        if (const auto& points = slide->backgrounds_zoom_points; slide->background_zoom_state != 0 && !points.empty())
            isZoomed = points.back().pos_x != 0 || points.back().pos_y != 0 || points.back().strength != 1;
        for (const int target : SlideWays::TargetsOf(*slide))
            if (const auto next = ways.Reached().find(target); next != ways.Reached().end()) {
                // The state is passed on also within the same place. If slide 1 ends with strength
                // 2, slide 2 keeps the background and slide 3 changes it, then slide 3 is told.
                ahead.emplace_back(next->second, isZoomed);
                // A target with zoom points of its own isn't told, since it moves the picture
                // itself. `told` keeps a slide with several ways to it from being named twice.
                if (isZoomed && next->second->background != slide->background &&
                    next->second->backgrounds_zoom_points.empty() && told.insert(target).second)
                    remarks.AddOnSlide(target,
                        "background: прошлая картинка осталась приближенной, и эта будет такой же. "
                        "Верните её точкой 0, 0 с strength 1");
            }
    }
}

// The pictures that are always there.
void AddLasting(const std::vector<SlideNodeDto>& nodes, std::set<QString>& pictures)
{
    for (const auto& node : nodes) {
        // Whatever hangs on a condition may be absent, and so may all that lies inside it. So the
        // children are skipped together with the node.
        if (!node.conditions.empty() || node.other_conditions_off || node.main_wardrobe_condition ||
            node.favourite_wardrobe_condition)
            continue;
        if (node.type == SlideNodeDto::Layer)
            pictures.insert(node.image);
        // Nodes of other types add no picture themselves, but may hold layers deeper down.
        AddLasting(node.nodes, pictures);
    }
}

bool ChangesRelations(const SlideDto& slide)
{
    // Serves both lists of answers; a gap in the place of a change doesn't count.
    const auto changes = [](const auto& choice) {
        return std::ranges::any_of(
            choice.relationChanges, [](const std::optional<RelationChangeDto>& change) { return change.has_value(); });
    };
    return std::ranges::any_of(slide.slide_characters, [](const auto& change) { return change.has_value(); }) ||
           std::ranges::any_of(slide.choices, changes) || std::ranges::any_of(slide.items_choices, changes);
}

// As long as the place is the same, its layers are looked at anew only after a change of relations.
void CheckLayers(const std::vector<SlideDto>& slides, Remarks& remarks)
{
    // True if `other` always shows a picture that `slide` doesn't have in any layer. If `other`
    // always has a lamp and rain, and `slide` has the lamp, the rain is left over. A picture that
    // `slide` has under a condition counts as there, since it may be seen.
    const auto lacksOneOf = [](const SlideDto& slide, const SlideDto& other) {
        std::set<QString> lasting;
        AddLasting(other.background_node, lasting);
        for (const auto* layer : SlideNodesDtoExtensions::CollectLayers(slide.background_node))
            lasting.erase(layer->image);
        return !lasting.empty();
    };
    const SlideWays ways(slides);
    std::set<int> told;
    // A slide that changes relations gives no targets, because the layers are looked at anew after
    // it. The others are compared in both directions: one finds layers that begin on the next
    // slide, the other those that end.
    for (const auto& [id, slide] : ways.Reached())
        for (const int target : ChangesRelations(*slide) ? std::vector<int>() : SlideWays::TargetsOf(*slide))
            if (const auto next = ways.Reached().find(target);
                next != ways.Reached().end() && next->second->background == slide->background &&
                (lacksOneOf(*slide, *next->second) || lacksOneOf(*next->second, *slide)) && told.insert(target).second)
                remarks.AddOnSlide(target,
                    "background_node: место то же, и читатель не увидит, что слой начался или кончился. Дайте слайду "
                    "новую картинку background или слою условие");
}

} // namespace

// Fills only the tables that this kind of story uses. The rest stay null, which means unknown and
// not empty; Read relies on that difference.
Task<StoryParts> SlidesReview::LoadParts(Shared<StoryModel> story, int chapterId, std::stop_token token) const
{
    const StoryContent content{.storyId = story->id, .chapterId = chapterId, .locale = "ru", .token = token};
    StoryParts parts{.Stats = StatsOf(*story)};
    // The task is kept in a variable because its result is read a second time below, for the hero.
    // People being set shows that there is a result.
    const auto characters = _looks->GetCharactersDto(content);
    parts.People = co_await OwnersIn(characters);
    if (parts.People)
        for (const auto& character : *characters.Result())
            if (character.main)
                parts.Hero = character.id;
    parts.Items = co_await OwnersIn(_items->GetItemsDto(story->id, {}, "ru", token));
    // People who are whole pictures have no bodies, hairstyles or other layers, so the costumes
    // are the last table to load for them.
    if (!story->isCompositeWardrobe) {
        const auto costumes = _looks->GetCostumesDto(content);
        parts.Costumes = co_await OwnersIn(costumes);
        // With an empty costume table the emotions stay unknown, so the missing costumes don't
        // make the emotions look known and empty as well.
        if (parts.Costumes && !parts.Costumes->empty())
            parts.Emotions = EmotionsOf(*costumes.Result());
        co_return parts;
    }
    const auto faces = _looks->GetEmotionsDto(content);
    parts.Emotions = co_await OwnersIn(faces);
    // If an emotion has the same number as an entry that is there already, try_emplace leaves that
    // entry and its owner alone.
    if (parts.Emotions)
        for (const auto& face : *faces.Result())
            parts.Emotions->try_emplace(face.emotion, 0); // slides may name the face or what it expresses
    parts.Bodies = co_await OwnersIn(_looks->GetBodiesDto(content));
    parts.Costumes = co_await OwnersIn(_looks->GetCompositeCostumesDto(content));
    parts.HairStyles = co_await OwnersIn(_looks->GetHairStylesDto(content));
    // Each of these three tables is asked for only if the story has the feature; otherwise its
    // member stays null.
    if (story->hasChoiceAppearance)
        parts.Appearances = co_await OwnersIn(_looks->GetAppearancesDto(content));
    if (story->supportsAccessories)
        parts.Accessories = co_await OwnersIn(_looks->GetAccessoriesDto(content));
    if (story->supportsMakeup)
        parts.Makeup = co_await OwnersIn(_looks->GetMakeupDto(content));
    co_return parts;
}

Task<> SlidesReview::CheckChapter(int storyId, int chapterId, StoryJob& job, std::stop_token token) const
{
    const auto chapters = co_await IfThere(_chapters->GetChaptersDto(storyId, "ru", token));
    const auto seasons = co_await OwnersIn(_seasons->GetSeasonsDto(storyId, "ru", token));
    ThrowIfStopped(token);
    // If the chapters can't be had, the list is empty, the chapter isn't found and the check ends
    // without a remark.
    const auto records = chapters ? *chapters : std::vector<ChapterDto>();
    const auto chapter = std::ranges::find(records, chapterId, &ChapterDto::id);
    if (chapter == records.end())
        co_return;
    if (IsBlank(chapter->name))
        job.Remarks.Add("name: пусто, и читатель увидит серию без названия. Впишите его");
    // 0 stands for a chapter without a season. A season table that can't be had keeps this quiet,
    // too.
    if (seasons && chapter->season_id != 0 && !seasons->contains(chapter->season_id))
        job.Remarks.Add(QString("season_id: сезона %1 у истории нет").arg(chapter->season_id));
    // The chapter itself is in the list, so the search always finds one. With the orders 1, 2, 2
    // the third chapter is told and pointed to the second, while the second finds itself and is
    // fine.
    if (const auto first = std::ranges::find(records, chapter->order, &ChapterDto::order); first != chapter)
        job.Remarks.Add(QString("order: номер %1 уже у серии с id %2, и до этой читатель не дойдёт. Дайте ей свой")
                .arg(chapter->order)
                .arg(first->id));
}

// `slides` must not be null. The order matters in the loop: the mistakes of a slide are gathered
// first and told after its other remarks.
Task<> SlidesReview::Read(Shared<StoryModel> story, int chapterId, Shared<std::vector<SlideDto>> slides, StoryJob& job,
    std::stop_token token) const
{
    co_await CheckChapter(story->id, chapterId, job, token);
    const StoryContent content{.storyId = story->id, .chapterId = chapterId, .locale = "ru", .token = token};
    // Depth can be compared only where people are made of layers. CheckDepth and the makeup check
    // bear a missing table: it leads to no remark from them.
    if (story->isCompositeWardrobe) {
        const auto figures = co_await IfThere(_looks->GetBodiesDto(content));
        const auto costumes = co_await IfThere(_looks->GetCompositeCostumesDto(content));
        const auto hairStyles = co_await IfThere(_looks->GetHairStylesDto(content));
        const auto accessories = co_await IfThere(_looks->GetAccessoriesDto(content));
        CheckDepth(costumes, figures, job.Remarks);
        CheckDepth(hairStyles, figures, job.Remarks);
        CheckDepth(accessories, figures, job.Remarks);
    }
    if (story->supportsMakeup) {
        const auto makeup = co_await IfThere(_looks->GetMakeupDto(content));
        const auto faces = co_await IfThere(_looks->GetEmotionsDto(content));
        if (makeup && faces)
            CheckMakeup(*makeup, *faces, job.Remarks);
    }
    const auto parts = co_await LoadParts(story, chapterId, token);
    // Stops before anything is judged by tables that may be lacking just because the loading was
    // broken off.
    ThrowIfStopped(token);
    // For LostPartsTable, what the game doesn't read in such a story counts as an empty table: the published bundles
    // have an empty one, too.
    auto shared = parts;
    // Emotions and bodies are left out, so these two stay unknown in `shared` if they are unknown
    // in `parts`. Take accessories in a story without them: an accessory named on a slide then
    // goes to the lost parts, while the writer's remarks, made from `parts`, treat the table as
    // unknown.
    for (auto* kind : {&shared.People, &shared.Items, &shared.Costumes, &shared.HairStyles, &shared.Appearances,
             &shared.Accessories, &shared.Makeup})
        if (!*kind)
            kind->emplace();
    const SlideWalk walk(*slides);
    // Stays empty if the story isn't listed in the cutscene settings, even when clips are named
    // for its slides.
    std::set<int> films;
    if (std::ranges::count(ReadCutsceneSettings().Stories, story->id) > 0)
        for (const auto& film : _settings->VideoClips)
            films.insert(film.SlideId);
    // Goes by position, because two slides with the same id can be told apart only by their place
    // in the list.
    for (size_t i = 0; i < slides->size(); ++i) {
        const auto& record = (*slides)[i];
        SlideMistakes mistakes;
        // A repeated slide isn't built or searched for lost parts, as the game uses the first one.
        // The checks of the raw record below still look at it.
        if (walk.IsRepeated(i)) {
            mistakes.push_back({SlideMistake::Kind::RepeatedSlide, "id"});
        } else {
            // BuildSlide reports into `mistakes` what it can't make sense of; the lost parts are
            // added to the same list afterwards.
            const auto slide = BuildSlide(record, story->isCompositeWardrobe, walk, mistakes);
            for (const auto& mistake : FindLostParts(*slide, shared))
                job.LostParts.push_back(NameLostPart(record.id, mistake));
            std::ranges::copy(FindLostParts(*slide, parts), std::back_inserter(mistakes));
            CheckConditions(*slide, job.Remarks);
        }
        CheckIntent(record, job.Remarks);
        if (record.can_rename && !story->canChangeHeroName)
            job.Remarks.AddOnSlide(
                record.id, "can_rename: имя не спросят, пока у истории в Stories не стоит can_change_hero_name");
        CheckNumbers(record, job.Remarks);
        CheckLayerTypes(record, job.Remarks);
        CheckScene(record, films, job.Remarks);
        CheckDrawing(record, story->isCompositeWardrobe, job.Remarks);
        CheckOffer(record, record.id, {}, job.Remarks);
        // The other person's wardrobe is an offer of its own, so it gets the same check with a
        // prefix for its fields.
        if (record.character_wardrobe)
            CheckOffer(*record.character_wardrobe, record.id, "character_wardrobe.", job.Remarks);
        for (const auto& mistake : mistakes) {
            const auto table = FindEmptyTable(mistake, parts, *story, chapterId);
            // An empty table explains the mistake better than the single id that isn't found in
            // it, so its name takes the place of the usual text.
            const auto what =
                table.isEmpty() ? Explain(mistake) : "таблицы " + table + " нет, или она пуста. Добавьте её";
            // The value is put in only where the text has a place for it, since QString::arg warns
            // if there is none.
            job.Remarks.AddOnSlide(record.id, mistake.Field + ": " +
                                                  (what.contains("%1") ? what.arg(mistake.Value) : what) +
                                                  TellLookAlikes(mistake.Value));
        }
    }
    // From here on the slides are looked at as a whole, because these mistakes lie in the ways
    // between them and not in a single record.
    CheckWays(*slides, job.Remarks);
    // The endings are no mistakes: they go into a list of their own in the job, in the order of
    // their ids.
    for (const int slide : SlideWays(*slides).FindEndings())
        job.Endings += QString::number(slide);
    CheckZoom(*slides, job.Remarks);
    CheckLayers(*slides, job.Remarks);
    job.Remarks.Add(FindTakenIds(slides));
}

} // namespace Code
