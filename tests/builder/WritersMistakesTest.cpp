/*
 * Spoils story tables on purpose, runs the builder, the shop review and the catalogue sources over
 * them, and checks through fragments of the job log that writers are told what is wrong and where.
 * A test edits the tables first, because what is read later must already hold the mistake, then
 * builds or reads, then looks into the log text that the fixture gathers. Mistakes fall into two
 * kinds: those that are told while the build still goes through, and those that make it throw.
 * Counterexamples check that unusual but right content stays unmentioned.
 */
#include "tests/builder/BuilderFixture.h"

#include "builder/BuilderSettings.h"
#include "builder/catalogues/MenuAssetsDownloader.h"
#include "builder/catalogues/OutfitsAssetsDownloader.h"
#include "builder/catalogues/PostersAssetsDownloader.h"
#include "builder/checks/ShopReview.h"
#include "builder/files/RegularDownloaderService.h"
#include "platform/Bundle.h"
#include "story/model/ContentRequests.h"

using namespace Code;
using namespace testing;

namespace {

using Json::Value;

// Googletest makes a new fixture for every test, so the gathered log starts empty and one test's
// edits to the members are not seen by the next.
struct WritersMistakesTest : BuilderFixture
{
    // In both languages.
    void ChangeSlide(int id, const std::function<void(Value& slide)>& change) const
    {
        // The table is found from the slide's number by integer division: 401006 / 1000 = 401
        // gives Slides/401. The id is compared inside the callback, so a number that no slide has
        // changes nothing and raises no error; a mistyped id shows up only as a missing line in
        // the log.
        content.Change(QString("Slides/%1").arg(id / 1000), [&](Value& slide) {
            if (slide["id"].Int() == id)
                change(slide);
        });
    }
    // Hands over the whole table at once, so that records can be added, removed or looked up by
    // key, which a change of one record at a time can't do. It rewrites just the named file: a
    // translation such as Stories.en has to be changed by a call of its own. The table must be
    // readable JSON beforehand.
    void ChangeList(const QString& list, const std::function<void(Value& records)>& change) const
    {
        auto records = Json::Read<Value>(ReadFile(content.ListPath(list))).value();
        change(records);
        WriteFile(content.ListPath(list), Json::Write(records));
    }
    // Judges by the story's bundle manifest in the published folder. Once a build has succeeded
    // the file stays, so this can prove that nothing was published only in a test where no earlier
    // build went through.
    bool IsPublished() const
    {
        return QFile::exists(folder.filePath("lamplight/bundles/Prod/Android/TLT/StoryBundlesManifest.json"));
    }
    // Looks for each text anywhere in the log, regardless of order and of how often it occurs.
    // Lines from earlier steps of the same test count too, unless the test has emptied the log in
    // between.
    void ExpectTold(const std::vector<const char*>& lines) const
    {
        for (const char* line : lines)
            EXPECT_TRUE(said.contains(line)) << line;
        // HasFailure covers the whole test so far, not just the loop above. The full log is
        // printed once here, since the missing fragment alone wouldn't show what was said in its
        // place.
        if (HasFailure())
            ADD_FAILURE() << said.toStdString();
    }

    // Declared before the subscription that writes to it: members are destroyed in reverse order,
    // so the subscription goes first and the string is still there for as long as it exists.
    QString said;
    const Subscription listening =
        tool->Get<JobLog>().Written.Subscribe([this](const JobLog::Line& line) { said += line.Text + '\n'; });
};

// How one is made, and what the tool says.
struct Mistake
{
    // The number decides which slide is changed, not which one is named in the answer: the change
    // to 401039 is expected to be told at 401040.
    int Slide;
    std::function<void(Value& slide)> Make;
    const char* Told;
};
// Put on slide 401008 without switching effects on, so the complaint is about the switch and not
// about the values.
const auto Shake = Value::Object({{"screen_shake", Value::Object({{"strength", 3}})}});
const auto RedFlash = Value::Object({{"color_flash", Value::Object({{"color", "red"}})}});
// Both speeds lie under the usual ranges in the expected lines, 0.01 against 0.5 for the glitch
// and 0.01 against 0.2 for the fade. One change thus serves two rows of the table below.
const auto Endless = Value::Object({{"glitch", Value::Object({{"speed", 0.01}, {"amplitude", 1}})},
    {"color_flash", Value::Object({{"show_speed", 2}, {"fade_speed", 0.01}})}});
// Serves two different mistakes. With x = 90 the point is told to be too near the edge; with x =
// 10 the complaint is that the picture of the next slide is still zoomed.
Value ZoomTo(int x)
{
    return Value::Array({Value::Object({{"name", "lamp"}, {"speed", 1}, {"strength", 1.2}, {"pos_x", x}})});
}
// Makes a condition or a change on the points of 48, in the shape the tables use. Pairs of these
// form the contradictions below, such as ge 3 together with lt 3.
Value WarmthOf(const char* operation, int points)
{
    return Value::Object({{"charId", 48}, {"operation", operation}, {"points", points}});
}
// Changes the key in place, so the value and the position among the members stay as they were and
// the name is the sole mistake. The field must exist, because the result of the search is used
// without a check.
void Rename(Value& record, const QString& field, const QString& name)
{
    std::ranges::find(record.EditMembers(), field, &Json::Member::first)->first = name;
}
// Every change in this table is applied before one single build, from top to bottom. Rows for the
// same slide therefore build on each other, and a row with an empty function expects one more line
// from a change made in an earlier row. Moving a row or dropping one can take away what another
// relies on. A mistake that stops the build doesn't belong here, since the test also expects the
// story to be published.
const std::vector<Mistake> WithoutHarm{
    {401002, [](auto& slide) { slide.Set("text", QString(230, u'a')); }, "слайд 401002, text: 230 знаков"},
    {401003, [](auto& slide) { slide.Set("text", "<b>Билет</b> <colour=red>есть"); },
        "id 401003, text: «<colour=red>» игра не знает"},
    {401006, [](auto& slide) { slide.Edit("choices").EditItems()[0].Set("price", -5); },
        "слайд 401006, choices[4010061].price: меньше нуля"},
    {401006, [](auto& slide) { slide.Edit("choices").EditItems()[1].Set("slide", 401999); },
        "слайд 401006, choices[4010062].slide: слайда 401999 нет"},
    {401006, [](auto& slide) { slide.Edit("choices").EditItems()[2].Set("price", 5).Set("currency_type", 9); },
        "слайд 401006, choices[4010063].currency_type: валюты 9 нет, и этот ответ достанется даром"},
    {401006,
        [](auto& slide) {
            // The change itself is well formed. What is wrong is its place: on a slide with
            // answers the points must hang on an answer, or nobody gets them.
            const auto change = Value::Object({{"charId", 48}, {"operation", "add"}, {"points", 1}});
            slide.Set("slide_characters", Value::Array({change}));
        },
        "слайд 401006, slide_characters: на слайде с ответами эти очки никто не получит"},
    {401006,
        [](auto& slide) {
            slide.Edit("choices").EditItems()[0].Edit("relationChanges").EditItems()[0].Set("operation", "sub");
        },
        "слайд 401006, choices[4010061].relationChanges: sub с числом"},
    {401006,
        [](auto& slide) {
            auto& choices = slide.Edit("choices");
            // The hundred new answers alone would just reach the limit of 100. Together with
            // answers the slide already had, the count comes to 102, which is what the expected
            // line names.
            for (int id = 1; id <= 100; ++id)
                choices.Add(Value::Object({{"id", id}, {"text", "!"}, {"slide", 401007}}));
        },
        "слайд 401006, choices: их 102, и игра покажет только первые 100"},
    {401005,
        [](auto& slide) {
            // One thing carries three mistakes. It costs money and is the way onward, 1500 is
            // beyond the usual 0 to 500, and currency_type is left out. The two rows after this
            // one expect the other two complaints.
            const auto thing = Value::Object({{"id", 1}, {"item_id", 1}, {"slide", 401006}, {"price", 1500}});
            slide.Set("items_choices", Value::Array({thing}));
        },
        "слайд 401005, items_choices: читатель, которому не хватит денег, останется здесь"},
    {401005, [](auto&) {}, "слайд 401005, items_choices[1].price = 1500: обычно это от 0 до 500"},
    {401005, [](auto&) {}, "слайд 401005, items_choices[1].currency_type: не указана, и возьмут пончики"},
    {401005, [](auto& slide) { slide.Edit("character").Set("name", "").Set("sprite", ""); },
        "слайд 401005, character.name: пусто"},
    {401005, [](auto&) {}, "слайд 401005, character.sprite: картинка не указана"},
    {401007, [](auto& slide) { slide.Set("is_effects_enabled", true).Set("effects", RedFlash); },
        "слайд 401007, effects.color_flash.color: цвета «red» игра не знает"},
    {401008, [](auto& slide) { slide.Set("effects", Shake); }, "слайд 401008, effects: эффекты выключены"},
    {401009, [](auto& slide) { slide.Set("background_delay_seconds", 1000); },
        "слайд 401009, background_delay_seconds = 1000: обычно это от 0 до 30"},
    {401010, [](auto& slide) { slide.Set("audio_volume", Value::Object({{"music", 0.85}})); },
        "слайд 401010, audio_volume.music = 0.85: обычно это от 1 до 100"},
    {401011, [](auto& slide) { slide.Set("cutscene", true); }, "слайд 401011, text: на слайде с cutscene"},
    {401011, [](auto&) {}, "слайд 401011, cutscene: фильма у слайда нет"},
    {401011, [](auto& slide) { slide.Set("can_rename", true); },
        "слайд 401011, can_rename: на слайде без реплики имя не спросят"},
    {401011, [](auto&) {}, "слайд 401011, can_rename: имя не спросят, пока у истории"},
    {401012,
        [](auto& slide) {
            // Costume 41399 is in no wardrobe, so the way that depends on it can't open. The
            // slide's effects are changed here as well, for the two rows that follow.
            const auto inACape = Value::Object({{"costumes", Value::Array({41399})}});
            slide.Edit("childs").Add(Value::Object({{"id", 401013}, {"conditions", Value::Array({inACape})}}));
            slide.Set("is_effects_enabled", true).Set("effects", Endless);
        },
        "слайд 401012, childs.conditions.costumes: 41399 нет в гардеробе"},
    {401012, [](auto&) {}, "слайд 401012, effects.glitch.speed = 0.01: обычно это от 0.5"},
    {401012, [](auto&) {}, "слайд 401012, effects.color_flash.fade_speed = 0.01: обычно это от 0.2"},
    {401013,
        [](auto& slide) {
            // The unknown layer type 7, the unknown particles 9 and the null sit one level down,
            // inside nodes. The expected lines still name them directly under background_node, so
            // the checks have to go into nested nodes.
            const auto layer = Value::Object(
                {{"type", 3}, {"layer_type", 7}, {"particle_animation", 9}, {"image", "/img/bg/canal_night.webp"}});
            slide.Set("background_node",
                Value::Array({Value::Object({{"type", 1}, {"nodes", Value::Array({layer, nullptr})}})}));
        },
        "слайды 401013, 401014, background_node: место то же"},
    {401013, [](auto&) {}, "слайд 401013, background_node: Значение для ноды не должно быть null!"},
    {401013, [](auto&) {}, "слайд 401013, background_node.layer_type: вида 7 нет"},
    {401013, [](auto&) {}, "слайд 401013, background_node.particle_animation: частиц 9 нет"},
    {401014, [](auto& slide) { slide.Edit("character").Set("id", 499); },
        "слайд 401014, character.id: персонажа 499 нет"},
    {401015, [](auto& slide) { Rename(slide, "speaker_name", "speaker"); },
        "id 401015, speaker: такого поля игра не знает. Может быть, это speaker_name?"},
    {401016, [](auto& slide) { slide.Set("vignette", "dark"); }, "слайд 401016, vignette: слова «dark» игра не знает"},
    {401017, [](auto& slide) { slide.Set("is_effects_enabled", true); }, "слайд 401017, effects: эффекты включены"},
    {401018, [](auto& slide) { slide.Edit("character").Set("pos", "centre"); },
        "слайд 401018, character.pos: слова «centre» игра не знает"},
    {401019, [](auto& slide) { slide.Set("text", u" \u200b"_qs); }, "слайд 401019, text: пусто"},
    {401020,
        [](auto& slide) {
            // With ge 3 on every answer, a reader with 2 points would be left with none. The next
            // row adds lt 3 to the third answer, and that contradicts only because ge 3 has been
            // put there first.
            for (auto& choice : slide.Edit("choices").EditItems())
                choice.Set("conditions", Value::Array({WarmthOf("ge", 3)}));
        },
        "слайд 401020, choices: если ни одно условие не выполнится, ответов не будет"},
    {401020, [](auto& slide) { slide.Edit("choices").EditItems()[2].Edit("conditions").Add(WarmthOf("lt", 3)); },
        "слайд 401020, choices[4010203]: условия исключают друг друга"},
    {401020,
        [](auto& slide) {
            slide.Edit("choices").EditItems()[1].Edit("relationChanges").EditItems()[0].Set("operation", "ad");
        },
        "слайд 401020, choices[4010202].relationChanges.operation: слова «ad» игра не знает"},
    {401020,
        [](auto& slide) {
            // 84 is neither a person nor a stat of the story, while the operation stays right. The
            // row before spoils the operation of another answer, so the two complaints don't hide
            // each other.
            slide.Edit("choices").EditItems()[0].Edit("relationChanges").EditItems()[0].Set("charId", 84);
        },
        "слайд 401020, choices.relationChanges.charId: персонажа и показателя 84 в истории нет"},
    {401021, [](auto& slide) { slide.Set("vignette", "р\u03bfor"); }, // Russian and Greek
        "слова «р\u03bfor» игра не знает, и виньетки не будет. Подходят poor, medium, strong. Здесь не латинские "
        "буквы: "
        "«р\u03bf»"},
    {401022, [](auto& slide) { slide.Edit("character").Set("emotion", 9); },
        "слайд 401022, character.emotion: эмоции 9 нет"},
    {401024, [](auto& slide) { Rename(slide, "character", "сhаracter"); }, // two Russian letters
        "id 401024, сhаracter: такого поля игра не знает. Может быть, это character? Здесь не латинские буквы: «са»"},
    {401025, [](auto& slide) { slide.Edit("character").Set("main", true); },
        "слайд 401025, character.main: главный герой истории: персонаж 41"},
    {401026,
        [](auto& slide) { slide.Set("choices", Value::Array({Value::Object({{"id", 4010063}, {"slide", 401027}})})); },
        "слайд 401026, choices[4010063].id: он уже у ответа на слайде 401006"},
    {401026, [](auto& slide) { slide.Edit("choices").EditItems()[0].Set("price", 5).Set("currency_type", 1); },
        "слайд 401026, choices: читатель, которому не хватит денег, останется здесь"},
    {401027,
        [](auto& slide) { slide.Set("show_in_wardrobe", "clothes").Set("costumes", Value::Array({41301, 41399})); },
        "слайд 401027, costumes: 41399 нет в гардеробе"},
    {401029, [](auto& slide) { slide.Set("wardrobe_on", true).Set("show_in_wardrobe", "hairstyle"); },
        "слайд 401029, show_in_wardrobe: «hairstyle», но ничего такого слайд не предлагает"},
    {401030,
        [](auto& slide) {
            // More than 2 and less than 3 leaves no whole number. Unlike ge 3 with lt 3, this is
            // found only by a check that takes points as integers.
            const auto never = Value::Array({WarmthOf("gt", 2), WarmthOf("lt", 3)});
            slide.Edit("childs").Add(Value::Object({{"id", 401032}, {"conditions", never}}));
        },
        "слайд 401030, childs: условия пути на слайд 401032 исключают друг друга"},
    {401031, [](auto& slide) { slide.Edit("childs").EditItems()[0].Set("id", 401998); },
        "слайд 401031, childs.id: слайда 401998 нет"},
    {401031,
        [](auto& slide) {
            // Points given by the slide itself come after its ways have been chosen. A condition
            // on 48 here would still see the old number.
            const auto change = Value::Object({{"charId", 48}, {"operation", "add"}, {"points", 1}});
            slide.Set("slide_characters", Value::Array({change}));
        },
        "слайд 401031, childs: условия сработают раньше, чем изменятся очки 48"},
    {401034,
        [](auto& slide) {
            // The same picture is listed twice without conditions. The first one fits every
            // reader, so the second can't be reached; a single such entry at the end would be a
            // plain fallback.
            const auto always = Value::Object({{"background", "/img/bg/tram_night.webp"}});
            slide.Set("backgrounds_conditions", Value::Array({always, always}));
        },
        "слайд 401034, backgrounds_conditions: у одной из картинок нет условий, и тех, что ниже, никто не увидит"},
    {401035, [](auto& slide) { slide.EditMembers().emplace_back("text", "Ещё одна"); },
        "id 401035, text: это поле записано дважды, и прочтут только последнее"},
    {401036, [](auto& slide) { slide.Edit("childs").Add(Value::Object({{"id", 401038}})); },
        "слайд 401036, childs: путь без условий уже есть выше, и на слайд 401038 отсюда никто не попадёт"},
    {401037,
        [](auto& slide) { slide.Edit("childs").EditItems()[0].Edit("conditions").EditItems()[0].Set("charId", 94); },
        "слайд 401037, childs.conditions.charId: очков 94 в истории ничто не меняет"},
    {401038, [](auto& slide) { slide.Set("background_zoom_state", 1).Set("backgrounds_zoom_points", ZoomTo(90)); },
        "слайд 401038, backgrounds_zoom_points, «lamp»: слишком близко к краю"},
    {401039, [](auto& slide) { slide.Set("background_zoom_state", 1).Set("backgrounds_zoom_points", ZoomTo(10)); },
        "слайд 401040, background: прошлая картинка осталась приближенной"},
};

// Puts all the harmless mistakes into one build. That shows that they don't drown each other out,
// and that none of them keeps the story from being published.
TEST_F(WritersMistakesTest, EachIsToldWithItsPlaceAndReadersHaveTheRest)
{
    // Gives item_id 1, which the priced thing on slide 401005 refers to, an entry in the story's
    // list of items.
    const auto ticket = Value::Object({{"id", 1}, {"name", "Билет"}, {"sprite", "/img/icon/heart.webp"}});
    WriteFile(content.ListPath("Items/4"), Json::Write(Value::Array({ticket})));
    for (const auto& mistake : WithoutHarm)
        ChangeSlide(mistake.Slide, mistake.Make);
    const auto story = Story(4);
    Finish(Builder().Build(story, {}));
    // The story has been built, but its card for the menu hasn't, so this call adds the line that
    // the list of expected texts starts with.
    Builder().TellMissingCard(*story.Story, "Соберите меню");
    std::vector<const char*> lines{"Игроки ещё не найдут «Последний трамвай»"};
    // The pointer to the member serves as the function: it takes the expected text out of each
    // row, so a new row in the table is checked without a change here.
    std::ranges::transform(WithoutHarm, std::back_inserter(lines), &Mistake::Told);
    ExpectTold(lines);
    EXPECT_TRUE(IsPublished());
}

// Checks tables against one another rather than slides: wardrobe, glossary, outfits, translations
// and the lists that repeat chapters and seasons of several stories.
TEST_F(WritersMistakesTest, WhatTheListsOfAllStoriesLackIsTold)
{
    const auto condition = Value::Object({{"charId", 48}, {"operation", "more"}});
    content.Change("Costumes/4",
        [&](auto& costume) { costume.Set("character", 49).Set("conditions", Value::Array({condition})); });
    // Listing one article twice gives three complaints: the second has an id that is taken, the
    // title is empty, and there is no category 9.
    const auto article = Value::Object({{"id", 4001}, {"category", 9}, {"title", ""}});
    WriteFile(content.ListPath("GlossaryArticles/4"), Json::Write(Value::Array({article, article})));
    // Moves the outfits to story 4, so that their costumes are looked at when that story is built.
    // Costume 11303 then shows two mistakes: the outfit's person lacks it, and slide 401027 offers
    // what is sold only with an outfit.
    content.Change("WardrobeEntities", [](auto& outfit) { outfit.Set("story", 4); });
    ChangeSlide(401027, [](auto& slide) {
        const auto costumes = Value::Array({11303});
        slide.Set("costumes", costumes).Set("character_wardrobe", Value::Object({{"id", 42}}));
    });
    // Removes the story from the English list alone. The slides keep their translation, and that
    // makes this an oversight; a story that is told only in Russian is left alone in another test
    // below.
    ChangeList("Stories.en", [](Value& stories) {
        std::erase_if(stories.EditItems(), [](const Value& story) { return story["id"].Int() == 4; });
    });
    // ChaptersAll is keyed by story id and holds a list of chapters under each key. The name is
    // changed here and not in Chapters/4, so the two no longer agree. The seasons get the opposite
    // treatment: there the story's own table is changed.
    ChangeList("ChaptersAll", [](Value& chapters) { chapters.Edit("4").EditItems()[0].Set("name", "Как раньше"); });
    content.Change("Seasons/4", [](auto& season) { season.Set("name", "Зима"); });
    Finish(Builder().DownloadCommonFiles(Story(4), {}, {}, {}));
    ExpectTold({"«Осеннее пальто», id 41301, character: персонажа 49 в истории нет",
        "«Осеннее пальто», id 41301, conditions.operation: слова «more» игра не знает", "id 4001: такой id уже есть",
        "id 4001, title: пусто", "id 4001, category: раздела 9 нет",
        "наряд «Алый обход», id 1: костюма 11303 нет в гардеробе персонажа 11",
        "Stories (en): нет перевода, и игроки увидят русский текст, а если он не менялся, прежний перевод: «Последний "
        "трамвай»",
        "слайд 401027, costumes: 11303 продаётся только с нарядом «Алый обход»",
        "слайд 401027, character_wardrobe.id: персонажа 42 не переодеть",
        "ChaptersAll: серии с id 401 там не такие, как в Chapters/4",
        "SeasonsAll: сезоны там не такие, как в Seasons/4"});

    // A value of the wrong type is no matter for a warning. The list of stories can't be read into
    // its model, so even asking for the story throws, with Misfit as the reason.
    content.Change("Stories", [](auto& story) { story.Set("status", "new"); });
    EXPECT_THAT([&] { Story(4); }, Throws<ContentError>(Field(&ContentError::Why, ContentError::Reason::Misfit)));
    ExpectTold({"status = \"new\": здесь нужно целое число"});
}

// Covers clothes that can't be shown or worn as meant, then a few settings of the story itself
// that contradict the rest of its content.
TEST_F(WritersMistakesTest, ClothesThatNobodyCouldSeeOrThatArentHadAsMeantAreTold)
{
    ChangeList("Costumes/4", [](Value& costumes) {
        // The copy keeps the main flag of the first costume, so two pieces claim it. With three
        // sprites left, the pictures for emotions 4 and 5 are missing. Person 42 isn't the hero,
        // and this table is for the hero's costumes.
        auto other = costumes[0];
        other.Edit("sprites").EditItems().resize(3);
        costumes.Add(other.Set("id", 42301).Set("name", "Шуба").Set("character", 42).Set("price", -5));
    });
    // The only hairstyle has neither a picture nor a main flag, which is the opposite mistake to
    // the two main costumes above.
    WriteFile(content.ListPath("Hairstyles/4"),
        R"([{"id": 41601, "name": "Коса", "character": 41, "price": 12, "sprites": []}])");
    content.Change("Stories", [](auto& story) {
        // The description is a single space, and it is expected to be told as empty: blank text
        // counts as no text.
        story.Set("can_change_hero_name", true).Set("description", " ");
        // The second stat gets person 48, who already belongs to the stat above it. The interface
        // is borrowed from story 5, for which the game has none.
        if (story["id"].Int() == 4)
            story.Set("ui_source_story_id", 5).Edit("stats").EditItems()[1].Set("character", 48);
    });
    WriteFile(content.ListPath("StatGroup/4"), R"([{"type": 9, "characters": [48]}])");
    Finish(Builder().DownloadCommonFiles(Story(4), {}, {}, {}));
    ExpectTold({"«Осеннее пальто», id 41301; «Шуба», id 42301: main сразу у всех",
        "«Шуба», id 42301, character: здесь костюмы только главного героя", "«Шуба», id 42301, price = -5: меньше нуля",
        "«Шуба», id 42301, sprites: нет картинок для эмоций 4, 5",
        "«Коса», id 41601, sprites: картинки нет, и игра этого не продаст", "«Коса», id 41601: ни у чего нет main",
        "Stories, can_change_hero_name: имя нигде не спросят", "Stories, description: пусто",
        "Stories, is_custom_ui: в игре нет интерфейса истории 5", "character: он уже у показателя выше",
        "StatGroup, type = 9: такого нет"});
}

// A slide that offers nothing but clothes for money traps a reader who can't pay. The four offers
// below differ in whether something free remains, and only two of them are mistakes.
TEST_F(WritersMistakesTest, ASlideThatKeepsWhoeverCantPayForClothesIsTold)
{
    constexpr std::array paid{11604, 11304, 12701, 12702};
    for (const char* table : {"outfits/1", "Hairstyles/1", "Accessories/1"})
        content.Change(table, [&](auto& piece) {
            // Price and main flag are changed together, because a piece marked main could count as
            // owned already, and then the offer wouldn't be entirely for money. Piece 11301 is
            // left out of the list on purpose: it is the free way out on slide 103010.
            if (std::ranges::count(paid, piece["id"].Int()) > 0)
                piece.Set("price", 500).Set("main", false);
        });
    // The field in the table says the reverse of the parameter: exclude_current_wardrobe_item is
    // true when what is worn is not offered.
    const auto offer = [this](int id, const char* kind, const std::vector<Value>& pieces, bool isWornOffered) {
        ChangeSlide(id, [&](auto& slide) {
            // The offer may sit in character_wardrobe or on the slide itself. Writing to the slide
            // while it has the inner object would leave the real offer untouched.
            auto& choice = slide.Has(u"character_wardrobe") ? slide.Edit("character_wardrobe") : slide;
            choice.Set(kind, Value::Array(pieces)).Set("exclude_current_wardrobe_item", !isWornOffered);
        });
    };
    // Here the worn hairstyle is excluded and the sole piece costs money, so there is no way on.
    // Slide 102019 also has one paid piece, but the worn costume is offered beside it, so the
    // reader can keep that.
    offer(101059, "hairstyles", {11604}, false);
    offer(102019, "costumes", {11304}, true);
    offer(103010, "costumes", {11304, 11301}, false); // the first of them is hers from the beginning
    offer(103017, "accessories", {12702}, true);      // he has none to begin with
    Finish(Builder().DownloadCommonFiles(Story(1), {}, {}, {}));
    ExpectTold({"слайд 101059, hairstyles: всё это за деньги, и читатель, которому их не хватит, останется здесь",
        "слайд 103017, character_wardrobe.accessories: всё это за деньги"});
    for (const char* slide : {"102019", "103010"})
        EXPECT_FALSE(said.contains(slide)) << said.toStdString();

    ChangeSlide(202051, [](auto& slide) { slide.Set("costumes", Value::Array({21302})); });
    // Story 2 repeats the trap with a plain list of costumes directly on the slide and without
    // touching exclude_current_wardrobe_item.
    content.Change("Costumes/2", [](auto& costume) { costume.Set("price", 500); });
    Finish(Builder().DownloadCommonFiles(Story(2), {}, {}, {}));
    ExpectTold({"слайд 202051, costumes: всё это за деньги"});
}

TEST_F(WritersMistakesTest, OfOutfitsAndPostersItIsToldWhatPlayersSee)
{
    // The poster is switched off and has no picture. That must not count as a failure to build;
    // the log merely says that players don't see it yet.
    content.Change("PosterCarousel", [](auto& poster) { poster.Set("Enabled", false).Set("Poster", ""); });
    // Emptying a name only in the English list means a missing translation. Outfit 2 below loses
    // its name through the change of WardrobeEntities itself, and is told as having no name at
    // all.
    for (const char* list : {"WardrobeEntities.en", "PackWardrobeEntities.en"})
        ChangeList(list, [](Value& records) { records.EditItems()[0].Set("name", ""); });
    content.Change("WardrobeEntities", [](auto& outfit) {
        if (outfit["id"].Int() == 2)
            outfit.Set("name", "");
    });
    // Outfits and posters go through the same interface: the items a source gives are built under
    // its group. An empty result means that no item failed, even though the log has complaints.
    for (ICatalogueSource* source : std::initializer_list<ICatalogueSource*>{
             &tool->Get<OutfitsAssetsDownloader>(), &tool->Get<PostersAssetsDownloader>()})
        EXPECT_THAT(
            Finish(tool->Get<CatalogueBuilder>().Build(source->Group(), Finish(source->GetItems({})), {})), IsEmpty());
    ExpectTold(
        {"WardrobeEntities (en): нет перевода, и игроки увидят русский текст, а если он не менялся, прежний перевод: "
         "«Алый обход»",
            "PackWardrobeEntities (en): нет перевода, и игроки увидят русский текст, а если он не менялся, прежний "
            "перевод: «Двое опоздавших»",
            "id 2: WardrobeEntities: нет имени", "Игроки ещё не видят: Фонарщица"});
}

// They wait for their story.
TEST_F(WritersMistakesTest, WhatIsPreparedForAHiddenStoryIsNoFailure)
{
    // Hides story 1 and leaves every other one enabled. What belongs to it may then be unfinished.
    content.Change("Stories", [](auto& story) { story.Set("enabled", story["id"].Int() != 1); });
    // With shop and wheel empty, no outfit of the hidden story is on offer. Offering one would be
    // a mistake of its own, which another test checks.
    for (const char* list : {"ShopWardrobeEntities", "ActualWheelBox"})
        WriteFile(content.ListPath(list), "[]");
    content.Change("WardrobeEntities", [](auto& outfit) { outfit.Set("body_files", Value::Array()); });
    content.Change("PosterCarousel", [](auto& poster) { poster.Set("Story", 1).Set("Poster", ""); });
    for (ICatalogueSource* source : std::initializer_list<ICatalogueSource*>{
             &tool->Get<OutfitsAssetsDownloader>(), &tool->Get<PostersAssetsDownloader>()})
        EXPECT_THAT(
            Finish(tool->Get<CatalogueBuilder>().Build(source->Group(), Finish(source->GetItems({})), {})), IsEmpty());
}

// Guards against false alarms: each change looks like a mistake from the tests above but differs
// in the one point that makes it right.
TEST_F(WritersMistakesTest, WhatIsUnusualAndRightIsLeftAlone)
{
    // Told in Russian only; a hidden chapter that the menu's list lacks; a thing with the number of an answer.
    QFile::remove(content.ListPath("Slides/401.en"));
    ChangeList("Stories.en", [](Value& stories) {
        std::erase_if(stories.EditItems(), [](const Value& story) { return story["id"].Int() == 4; });
    });
    ChangeList("ChaptersAll.en", [](Value& stories) {
        std::erase_if(stories.EditMembers(), [](const Json::Member& story) { return story.first == "4"; });
    });
    // The chapter is copied before it is changed, so the first one stays as it is. Being disabled,
    // chapter 402 may be missing from ChaptersAll and may have no slides.
    ChangeList("Chapters/4",
        [](Value& chapters) { chapters.Add(Value(chapters[0]).Set("id", 402).Set("order", 2).Set("enabled", false)); });
    // Answer 4010061 exists on slide 401006, yet this is a thing and not an answer. The two are
    // numbered apart, so the same number is no clash.
    ChangeSlide(401002, [](auto& slide) {
        slide.Set("items_choices", Value::Array({Value::Object({{"id", 4010061}, {"slide", 401003}})}));
    });
    Finish(Builder().DownloadCommonFiles(Story(4), {}, {}, {}));
    // The closing line says that everything is in place, so it is enough to check this one instead
    // of listing the complaints that must be absent.
    ExpectTold({"Общее: собрано, бандлов 5. Всё на месте."});
}

TEST_F(WritersMistakesTest, TranslatedListsOfChaptersOnlyNameThem)
{
    // Empties the log before each build, so a check sees the last build only. The edits themselves
    // add up: when the name is emptied, the chapter is still disabled in the English list.
    const auto change = [&](const QString& field, const Value& value) {
        ChangeList("ChaptersAll.en", [&](Value& all) { all.Edit("4").EditItems()[0].Set(field, value); });
        said.clear();
        Finish(Builder().DownloadCommonFiles(Story(4), {}, {}, {}));
    };
    // Whether a chapter is out is decided by the Russian list. A different value in the
    // translation must pass without a word, while an empty name there must not.
    change("enabled", false);
    ExpectTold({"Всё на месте."});
    change("name", "");
    ExpectTold({"ChaptersAll (en): нет перевода, и игроки увидят русский текст, а если он не менялся, прежний перевод: "
                "«Последний трамвай»"});
}

TEST_F(WritersMistakesTest, AFilmWithoutABundleOfItsOwnIsTold)
{
    // A reference into the live settings, so the changes made to the rows further down reach the
    // tool without being set again.
    auto& films = tool->Get<BuilderSettings>().VideoClips;
    const VideoClipRow row{
        .StoryId = 4, .SlideId = 401002, .BundleName = "film", .Folder = "TLT/films", .Film = "video/ballroom.webm"};
    // Two slides with the same film and the same bundle name are right. The name clashes only when
    // it stands for two different films, which the next step brings about.
    films = {row, row};
    films.back().SlideId = 401003;
    const auto story = Story(4);
    Finish(Builder().DownloadCommonFiles(story, {}, {}, {}));
    EXPECT_FALSE(said.contains("BundleName")) << "slides may share one";
    films.back().Film = "video/other.webm";
    Finish(Builder().DownloadCommonFiles(story, {}, {}, {}));
    ExpectTold({"слайд 401003, VideoClips, BundleName: film уже у другого фильма"});
    // Without a folder there is no place to put the bundle, so this throws, whereas a shared
    // bundle name is just told.
    films.front().Folder = "";
    EXPECT_THROW(Finish(Builder().DownloadCommonFiles(story, {}, {}, {})), std::runtime_error);
    ExpectTold({"video/ballroom.webm: укажите в VideoClips его BundleName и Folder (слайд 401002)"});
}

TEST_F(WritersMistakesTest, AFilmOfAnotherKindIsTold)
{
    // The length is given because the text starts with zero bytes and would otherwise end at once.
    // The literal is split because f is a hexadecimal digit: joined, \x8 and ftyp would be read as
    // \x8f and typ. The result is an MP4 box of 8 bytes, a header with nothing in it.
    WriteFile(content.OwnMedia() + "/video/phone.mp4", QByteArray("\0\0\0\x8"
                                                                  "ftyp",
                                                           8));
    tool->Get<BuilderSettings>().VideoClips = {
        {.StoryId = 4, .SlideId = 401002, .BundleName = "film", .Folder = "TLT/films", .Film = "video/phone.mp4"}};
    EXPECT_THROW(Finish(Builder().DownloadCommonFiles(Story(4), {}, {}, {})), std::runtime_error);
    ExpectTold({"video/phone.mp4: такие фильмы игра не показывает. Сохраните его в H.264 или VP9 (слайд 401002)"});
}

// Follows what happens when a writer copies a chapter, then a chapter with its id, then a story,
// and forgets the numbers. Clashes between slides and answers are told; two chapters or two
// stories under one id can't be built.
TEST_F(WritersMistakesTest, WhatWasCopiedWithItsIdIsTold)
{
    auto chapters = Json::Read<Value>(ReadFile(content.ListPath("Chapters/4"))).value();
    chapters.Add(Value(chapters[0]).Set("id", 402).Set("order", 2));
    WriteFile(content.ListPath("Chapters/4"), Json::Write(chapters));
    // The second chapter gets the very same slides, so every slide id and every answer id in it is
    // already taken by the first.
    QFile::copy(content.ListPath("Slides/401"), content.ListPath("Slides/402"));
    auto all = Json::Read<Value>(ReadFile(content.ListPath("ChaptersAll"))).value();
    // Puts chapter 401 under story 2 as well, in the shared list only. Chapters/2 doesn't have it.
    all.Edit("2").Add(chapters[0]);
    WriteFile(content.ListPath("ChaptersAll"), Json::Write(all));
    Finish(Builder().DownloadCommonFiles(Story(4), {}, {}, {}));
    ExpectTold({"слайд 401006, choices[4010061].id: он уже у ответа на слайде 401006",
        "и ещё 35, id: такой же у слайда другой серии", "Chapters/4: серия с id 401 есть и у истории 2"});
    tool->Get<JobLog>().BeginRun();
    said.clear();
    // Reaches the same clash by another road: the chapters are built one by one and the story is
    // published afterwards, without the common files being built again.
    for (const int chapter : {401, 402})
        BuildChapter(Story(4), chapter);
    Finish(Builder().Publish(Story(4).Story, {}));
    ExpectTold({"слайд 401006, choices[4010061].id: он уже у ответа на слайде 401006"});

    // Now both chapters have number 401. Nothing could tell which one was asked for, so the build
    // throws and names both.
    chapters.EditItems()[1].Set("id", 401).Set("name", "Ещё раз");
    WriteFile(content.ListPath("Chapters/4"), Json::Write(chapters));
    EXPECT_THAT([&] { BuildChapter(Story(4), 401); },
        ThrowsMessage<std::runtime_error>(HasSubstr("id 401 стоит сразу у серий «Последний трамвай», «Ещё раз»")));

    auto stories = Json::Read<Value>(ReadFile(content.ListPath("Stories"))).value();
    // stories[3] is the story with id 4, and the copy keeps that id under another name.
    stories.Add(Value(stories[3]).Set("name", "Первый трамвай"));
    WriteFile(content.ListPath("Stories"), Json::Write(stories));
    const auto building = Builder().Build(Story(4), {});
    Finish(Settled(building));
    EXPECT_THAT([&] { building.Result(); }, ThrowsMessage<std::runtime_error>(HasSubstr("id 4 стоит сразу у историй")));
    const auto cards = Finish(tool->Get<MenuAssetsDownloader>().GetItems({}));
    // The clash blocks just the card concerned. The first card, of a story whose id is its own,
    // reports no problem.
    EXPECT_TRUE(cards[3].Problem.contains("«Последний трамвай», «Первый трамвай»"));
    EXPECT_EQ(cards[0].Problem, "");
}

// Repeats one record in many tables at once. In some tables this is a line in the log, in the
// catalogues it is a problem of the item, which keeps it from being published.
TEST_F(WritersMistakesTest, AnIdThatOccursTwiceInATableIsTold)
{
    for (const char* list : {"Seasons/4", "PosterCarousel", "WardrobeEntities", "PackWardrobeEntities"})
        ChangeList(list, [](Value& records) { records.Add(Value(records[0])); });
    // Faces and bodies are told apart by person and id together. Person 41 has number 1 twice,
    // which is a clash; person 42 has it once, which is not.
    for (const char* list : {"Emotions/401", "Bodies/401"})
        WriteFile(content.ListPath(list),
            R"([{"id": 1, "character": 41}, {"id": 1, "character": 41}, {"id": 1, "character": 42}])");
    content.Change("Stories", [](auto& story) { story.Edit("stats").Add(Value(story["stats"][0])); });
    content.Shorten(401, 2);
    Finish(Builder().DownloadCommonFiles(Story(4), {}, {}, {}));
    BuildChapter(Story(4), 401);
    ExpectTold({"«Сезон 1», id 41: такой id уже есть", "«Тепло», id 4801: такой id уже есть",
        "лицо 1 персонажа 41: такой id уже есть", "тело 1 персонажа 41: такой id уже есть"});
    EXPECT_FALSE(said.contains("персонажа 42: такой id")) << "each person's are apart";

    // Joins the problems of all items without a separator. The exact comparison for posters
    // therefore also shows that a clash of two is told once and that no other poster has a
    // problem.
    const auto findProblems = [this](ICatalogueSource& source) {
        QString problems;
        for (const auto& item : Finish(source.GetItems({})))
            problems += item.Problem;
        return problems;
    };
    EXPECT_EQ(findProblems(tool->Get<PostersAssetsDownloader>()),
        "id 1 стоит сразу у постеров «Фонарщица», «Фонарщица». Дайте им разные, до этого они не публикуются");
    const auto problems = findProblems(tool->Get<OutfitsAssetsDownloader>());
    EXPECT_TRUE(problems.contains("id 1 стоит сразу у нарядов «Алый обход», «Алый обход»")) << problems.toStdString();
    EXPECT_TRUE(problems.contains("id 1 стоит сразу у наборов «Двое опоздавших»")) << problems.toStdString();
}

// A number may be used once for each kind of clothes. The test makes numbers coincide between
// kinds and expects that neither kind is taken for the other.
TEST_F(WritersMistakesTest, CostumesHairstylesAndAccessoriesHaveIdsOfTheirOwn)
{
    const auto rename = [this](const char* list, int from, int to) {
        content.Change(list, [=](auto& record) {
            if (record["id"].Int() == from)
                record.Set("id", to);
        });
    };
    rename("Hairstyles/1", 12601, 11303); // a costume's, which is another person's
    rename("Hairstyles/1", 13601, 13302);
    // After these changes 13302 is a hairstyle and no longer a costume. The outfit that needs
    // costume 13302 must be told as lacking it, which a search by number alone would miss.
    rename("outfits/1", 13302, 13399);
    // 11303 is now also a hairstyle, offered on the slides of chapter 104. It must not be confused
    // with the costume of that number, so the number may not turn up in the log.
    content.Change("Slides/104", [](auto& slide) { slide.Set("hairstyles", Value::Array({11303})); });
    Finish(Builder().DownloadCommonFiles(Story(1), {}, {}, {}));
    ExpectTold({"наряд «Смена окончена», id 3: костюма 13302 нет в гардеробе персонажа 13"});
    EXPECT_FALSE(said.contains("11303")) << said.toStdString();
}

TEST_F(WritersMistakesTest, WhatShopAndWheelOfferInVainIsTold)
{
    Story(4); // whoever has asked for stories has each table reviewed
    // Empties the log before reading, so each result holds the complaints of that one review. The
    // log stays filled afterwards, and a later check can still look into it.
    const auto read = [this] {
        said.clear();
        Finish(tool->Get<ShopReview>().Read({}));
        return said.toStdString();
    };
    // The untouched tables must give no complaint at all, or the checks after it would prove
    // little.
    EXPECT_EQ(read(), "");
    content.Change("ShopWardrobeEntities", [](auto& sale) {
        // A pack with four mistakes: its id 5 belongs to an outfit, there is no pack 7, there is
        // no outfit 77, and outfit 4 is in it twice. The sale with id 1 becomes a single outfit
        // that doesn't exist.
        if (sale["id"].Int() == 901)
            sale.Set("id", 5).Set("pack", 7).Set("pack_items", Value::Array({4, 77, 4}));
        else if (sale["id"].Int() == 1)
            sale.Set("id", 78);
    });
    content.Change("ActualWheelBox", [](auto& box) {
        // The prizes name an outfit that doesn't exist, and with every chance at 0 the wheel has
        // nothing to give.
        for (auto& prize : box.Edit("items").EditItems())
            prize.Set("id", 79).Set("drop_chance", 0);
    });
    EXPECT_THAT(
        read(), AllOf(HasSubstr("id 5, id: он уже у наряда"), HasSubstr("набора 7 нет"), HasSubstr("наряда 77 нет"),
                    HasSubstr("наряд 4 назван не один раз"), HasSubstr("id 78, id: такого наряда нет"),
                    HasSubstr("наряда 79 нет"), HasSubstr("нет ни одного наряда с drop_chance")));

    content.Change("ShopWardrobeEntities", [](auto& sale) { sale.Set("price", "free"); });
    read();
    ExpectTold({"price = \"free\": здесь нужно целое число"});
    // A file without content is told in the same words as a missing table. An empty list would be
    // a different matter: it is valid and offers nothing.
    WriteFile(content.ListPath("ShopWardrobeEntities"), "");
    EXPECT_THAT(read(), HasSubstr("ShopWardrobeEntities: таблицы нет"));
}

TEST_F(WritersMistakesTest, OutfitsOfAStoryThatIsntOutAreToldAndMayBeMeantSo)
{
    content.Change("Stories", [](auto& story) { story.Set("enabled", story["id"].Int() != 1); });
    // Fails the test as soon as a line of the kind Failure is written. The subscription has to be
    // kept in a variable so that it lasts through the review. Selling outfits early may be
    // intended, so it is told as something milder.
    const auto failures = tool->Get<JobLog>().Written.Subscribe(
        [](const JobLog::Line& line) { EXPECT_NE(line.LineKind, JobLog::Kind::Failure) << line.Text.toStdString(); });
    Finish(tool->Get<ShopReview>().Read({}));
    ExpectTold({"История «Фонарщица» ещё не вышла, а её наряды уже можно купить или выиграть, и надеть их негде: "
                "«Алый обход»"});
}

TEST_F(WritersMistakesTest, WhoWouldStandInTheWardrobeWithoutAFaceIsTold)
{
    // The flag is taken from person 12 in the tables of all four chapters, so that no face is left
    // to stand for that person in the wardrobe.
    for (const int chapter : {101, 102, 103, 104})
        content.Change(QString("Emotions/%1").arg(chapter), [](auto& face) {
            if (face["character"].Int() == 12)
                face.Set("main", false);
        });
    // The new person has no face with that number in any table, but stands on no slide either, so
    // there is nothing to tell yet.
    ChangeList("Characters/1", [](Value& people) { people.Add(Value(people[1]).Set("id", 17)); }); // on no slide yet
    Finish(Builder().DownloadCommonFiles(Story(1), {}, {}, {}));
    ExpectTold({"персонаж 12, Emotions: ни у чего нет main"});
    EXPECT_FALSE(said.contains("персонаж 17, Emotions")) << said.toStdString();
}

TEST_F(WritersMistakesTest, ClothesBeneathTheFigureAreToldButWingsMayBeThere)
{
    content.Shorten(104, 2);
    // Moves every layer of one piece to the same depth, so no layer is left above the figure to
    // make the piece look right.
    const auto sink = [this](const char* list, int look, int z) {
        content.Change(list, [=](auto& record) {
            if (record["id"].Int() == look)
                for (auto& layer : record.Edit("sprites").EditItems())
                    layer.Set("z", z);
        });
    };
    // Depth alone doesn't decide. The hairstyle and accessory 11703 both go to 50, but only the
    // hairstyle is told; accessory 11702 at 0 is told as well.
    sink("Hairstyles/1", 11601, 50);
    sink("outfits/1", 11302, 0);
    sink("Accessories/1", 11702, 0);
    sink("Accessories/1", 11703, 50);
    BuildChapter(Story(1), 104);
    ExpectTold({"id 11601, sprites: z меньше, чем у фигуры", "id 11302, sprites: z", "id 11702, sprites: z"});
    EXPECT_FALSE(said.contains("id 11703")) << said.toStdString();
}

TEST_F(WritersMistakesTest, AMissingTableIsntToldAsAWrongId)
{
    content.Shorten(104, 3);
    // With the table gone, every figure on the slides refers to nothing. One line about the table
    // must stand for all of them, and none may blame the numbers on the slides.
    QFile::remove(content.ListPath("Bodies/104"));
    BuildChapter(Story(1), 104);
    ExpectTold({"таблицы Bodies/104 нет, или она пуста"});
    EXPECT_FALSE(said.contains("фигуры"));
}

// Tries archives as writers make them: files inside a folder, files with extras beside them, a
// broken skeleton and one that is too large. The contents of the resulting folder show what was
// accepted.
TEST_F(WritersMistakesTest, AnAnimationIsPackedAsTheGameFindsItAndAlone)
{
    const auto media = content.OwnMedia();
    std::map<QString, QByteArray> inFolder,
        withMore{{"notes/draft.json", "{}"}, {"huge.psd", QByteArray(1 << 20, ' ')}};
    // One chained assignment fills both archives: the same three files go to the root of one and
    // into the folder gulls of the other.
    for (const char* file : {"gulls.json", "gulls.txt", "gulls.png"})
        inFolder[QString("gulls/") + file] = withMore[file] =
            ReadFile(SOURCE_FOLDER "/devserver/content/animations/gulls/" + QString(file));
    // Overwrites the same archive and uses the same target folder on every call. An empty result
    // after a successful one therefore also shows that the old files are gone.
    const auto fetch = [&](const std::map<QString, QByteArray>& files) {
        WriteFile(media + "/animations/gulls.zip", Bundle::Pack(files));
        const WantedFile wanted{"/animations/gulls.zip", FileKind::Animation, folder.filePath("made"), "gulls"};
        Finish(tool->Get<RegularDownloaderService>().Download({wanted}, 1, {}));
        return QDir(folder.filePath("made/gulls")).entryList(QDir::AllEntries | QDir::NoDotAndDotDot);
    };
    EXPECT_THAT(fetch(inFolder), IsEmpty());
    ExpectTold({"файлы анимации лежат в архиве в папке «gulls»"});
    // The draft and the large drawing are left out, and an asset file that wasn't in the archive
    // has been added. The expected order is by name, as entryList sorts by default.
    EXPECT_THAT(fetch(withMore), ElementsAre("gulls.json", "gulls.png", "gulls.txt", "gulls_skeletondata.asset"));
    withMore["gulls.json"] = "{}";
    EXPECT_THAT(fetch(withMore), IsEmpty()) << "nobody could show it";
    // 65 << 20 is 68,157,440 bytes. The generator fills whole 32-bit numbers, so the count is the
    // size divided by 4, here without a remainder. The fixed seed keeps the data the same on every
    // run.
    QByteArray huge(65 << 20, Qt::Uninitialized); // it can't be packed any smaller
    QRandomGenerator(1).fillRange(reinterpret_cast<quint32*>(huge.data()), huge.size() / 4);
    withMore["gulls.json"] = huge;
    EXPECT_THAT(fetch(withMore), IsEmpty());
    ExpectTold({"слишком велик для игры: gulls.json"});
}

// Two stories are damaged in different ways, one by a value of the wrong type and one by broken
// JSON. A third story must still be built, and the two must fail only when they are asked for.
TEST_F(WritersMistakesTest, AMistakeInOneStorysChaptersKeepsNobodyFromTheOthers)
{
    content.Change("Chapters/2", [](auto& chapter) { chapter.Set("order", "last"); });
    WriteFile(content.ListPath("Chapters/1"), "[{]");
    Finish(Builder().DownloadCommonFiles(Story(4), {}, {}, {}));
    ExpectTold(
        {"Chapters/1, строка 1: не хватает", "Chapters/2, строка 1, id 201, order = \"last\"", "Общее: собрано"});
    for (const int story : {1, 2})
        EXPECT_THROW(Finish(Builder().Build(Story(story), {})), std::runtime_error);
    ExpectTold({"В таблице Chapters/2 ошибки, они названы выше"});

    EXPECT_THROW(Finish(Builder().LoadAgain(2, true, {})), std::runtime_error);
    // Puts the order right from the id: 201 % 100 = 1. Loading again then succeeds, so the earlier
    // failure has not been kept.
    content.Change("Chapters/2", [](auto& chapter) { chapter.Set("order", chapter["id"].Int() % 100); });
    Finish(Builder().DownloadCommonFiles(Finish(Builder().LoadAgain(2, true, {})), {}, {}, {}));
}

TEST_F(WritersMistakesTest, AWayThatOnlyComesBackKeepsTheChapterFromReaders)
{
    // The way from 401032 now goes back to 401031. From there the reader can take another way, so
    // this loop doesn't trap anyone.
    ChangeSlide(401032, [](auto& slide) { slide.Edit("childs").EditItems()[0].Set("id", 401031); });
    const auto story = Story(4);
    Finish(Builder().Build(story, {}));
    EXPECT_TRUE(IsPublished()) << "there is another way";
    // Slide 401033 now leads to itself, and the next change sends 401032 there too. A reader who
    // arrives can't get out, so the build throws and the chapter published before stays in place.
    ChangeSlide(401033, [](auto& slide) { slide.Edit("childs").EditItems()[0].Set("id", 401033); });
    ChangeSlide(401032, [](auto& slide) { slide.Edit("childs").EditItems()[0].Set("id", 401033); });
    EXPECT_THROW(Finish(Builder().Build(story, {})), std::runtime_error);
    ExpectTold({"слайд 401033, отсюда читатель возвращается сюда же",
        "Серия 1 остаётся как была: со слайда 401033 читатель возвращается на него же"});
}

// Checks that a table with values that can't be read is gone through to its end: the wrong types
// and the missing slide are told in one run, so a writer needn't build again for each.
TEST_F(WritersMistakesTest, WhatCantBeReadIsToldAtOnceAndNothingIsPublished)
{
    ChangeSlide(401006, [](auto& slide) {
        // The same slide has one value that can't be read and one that can but is wrong. The
        // second must be told even though the first has already spoiled the table.
        slide.Edit("choices").EditItems()[0].Set("price", "five");
        slide.Edit("choices").EditItems()[1].Set("slide", 401999);
    });
    ChangeSlide(401012, [](auto& slide) { slide.Set("childs", 401013); });
    content.Change("Costumes/4", [](auto& costume) { costume.Set("price", "dear"); });
    const auto path = content.ListPath("Slides/401");
    WriteFile(path, "\xef\xbb\xbf" + ReadFile(path)); // as some editors do
    // Without an English table the Russian one serves for both languages. Its mistakes must then
    // be told once and not a second time under the English name.
    QFile::remove(content.ListPath("Slides/401.en"));
    const auto story = Story(4);
    EXPECT_THROW(Finish(Builder().Build(story, {})), std::runtime_error);
    ExpectTold({"Slides/401, строка 1, id 401006, choices[4010061].price = \"five\": здесь нужно целое число",
        "Slides/401, строка 1, id 401012, childs = 401013: здесь нужен список",
        "слайд 401006, choices[4010062].slide: слайда 401999 нет", "Costumes/4, строка 1, id 41301, price = \"dear\"",
        "В таблице Slides/401 ошибки, они названы выше"});
    EXPECT_FALSE(said.contains("Slides/401 (en)")) << "it is the same file";

    said.clear();
    // Taken from the source folder because the changed table has been written as one line, as the
    // expected places above show. A line number would prove nothing there.
    auto text = ReadFile(SOURCE_FOLDER "/devserver/content/api/Data/Slides/401.json");
    const auto comma = text.indexOf(",\n", text.indexOf("401003"));
    WriteFile(path, text.remove(comma, 1));
    EXPECT_THROW(Finish(Builder().Build(story, {})), std::runtime_error);
    const auto line = QString("Slides/401, строка %1: не хватает запятой").arg(text.left(comma).count('\n') + 2);
    ExpectTold({qUtf8Printable(line)});

    // The line break stands inside a text, which JSON doesn't allow. The text begins on the second
    // line, and that is the line told. The empty list after it is valid JSON, but a chapter
    // without slides can't be built either.
    WriteFile(path, "[{\"id\": 401001,\n\"text\": \"Раз\nДва\"}]");
    EXPECT_THROW(BuildChapter(story, 401), std::runtime_error);
    WriteFile(path, "[]");
    EXPECT_THAT([&] { BuildChapter(story, 401); },
        ThrowsMessage<std::runtime_error>(HasSubstr("В таблице Slides/401 нет ни одного слайда")));
    ExpectTold({"Slides/401, строка 2: посреди текста перенос строки. Напишите вместо него \\n"});
    EXPECT_FALSE(IsPublished());
}

// As editors save it that know only their own machine's letters.
TEST_F(WritersMistakesTest, ATableInAnotherEncodingIsntPublishedButADamagedLetterIs)
{
    content.Shorten(401, 3);
    const auto path = content.ListPath("Slides/401");
    const auto text = ReadFile(path);
    // Replaces the two bytes of one letter with the single byte e5. In UTF-8 that byte must be
    // followed by continuation bytes, and the next letter starts with d0, so exactly this place is
    // invalid.
    WriteFile(path, QByteArray(text).replace("Последний", "Посл\xe5дний"));
    const auto story = Story(4);
    Finish(Builder().Build(story, {}));
    ExpectTold({"Slides/401, строка 1: здесь испорчена буква"});

    QByteArray foreign;
    // Writes one byte per letter, as Windows-1251 does: Russian А, U+0410, becomes c0, and е,
    // U+0435, becomes 435 - 410 + c0 = e5. ASCII stays as it is, so the JSON around the texts
    // remains whole and just the encoding is wrong.
    for (const auto letter : QString::fromUtf8(text))
        foreign += char(letter.unicode() < 0x80 ? letter.unicode() : letter.unicode() - 0x410 + 0xc0);
    WriteFile(path, foreign);
    EXPECT_THROW(BuildChapter(story, 401), std::runtime_error);
    ExpectTold({"Slides/401, таблица сохранена не в UTF-8"});
}

TEST_F(WritersMistakesTest, WhatHasNoNameAndAFileThatNoAddressCanNameAreTold)
{
    content.Shorten(401, 2);
    content.Change("Stories", [](auto& story) { story.Set("name", ""); });
    // A single space must count as no name, as it does for a description.
    content.Change("Chapters/4", [](auto& chapter) { chapter.Set("name", " "); });
    // In an address, # starts the fragment, which isn't sent to the server, so a file with that
    // sign can't be asked for by its name. The missing names are merely told; this is what makes
    // the chapter fail.
    ChangeSlide(401001, [](auto& slide) { slide.Set("background", "/img/bg/lake #1.webp"); });
    const auto story = Story(4);
    Finish(Builder().DownloadCommonFiles(story, {}, {}, {}));
    EXPECT_THROW(BuildChapter(story, 401), std::runtime_error);
    ExpectTold({"Stories, name: пусто", "Серия 1, name: пусто",
        "img/bg/lake #1.webp: файл со знаком # в имени никому не получить. Переименуйте его"});
}

TEST_F(WritersMistakesTest, ADrawingThatIsCalledAPictureAndAPictureThatIsCalledMusicAreToldAtOnce)
{
    content.Shorten(401, 2);
    // The same file is right as a background and wrong as music, so the complaint must name the
    // field along with the slide.
    ChangeSlide(401002,
        [](auto& slide) { slide.Set("background", "/img/icon/heart.webp").Set("music", "/img/icon/heart.webp"); });
    WriteFile(content.OwnMedia() + "/img/bg/tram_night.webp", "<svg xmlns='http://www.w3.org/2000/svg'/>");
    EXPECT_THROW(BuildChapter(Story(4), 401), std::runtime_error);
    ExpectTold({"img/bg/tram_night.webp: это страница или рисунок SVG",
        "Не хватает: img/icon/heart.webp (слайд 401002, music)"});
    EXPECT_FALSE(said.contains("Сервер молчит"));
}

TEST_F(WritersMistakesTest, OfAPictureOrASoundThatTheGameCantTakeItIsToldWhichItCan)
{
    content.Shorten(401, 2);
    // 60,000 by 600 is 36 million points, above the 33 million in the expected line. One grey byte
    // per point keeps the picture small in memory.
    QImage picture(60'000, 600, QImage::Format_Grayscale8);
    picture.fill(0);
    const auto path = content.OwnMedia() + "/img/bg/tram_night.webp";
    QFile::remove(path);
    // The format has to be named, since the file name ends in webp and Qt would otherwise choose
    // by that.
    ASSERT_TRUE(picture.save(path, "png"));
    // A JPEG segment with a colour profile. Its length, hexadecimal 14, is 20: two bytes for the
    // length itself and 18 for the data. The 18 is passed explicitly because the data contains a
    // zero byte. The frame header after it declares 16 by 16 points with four components.
    const auto profile = QByteArray::fromHex("ffe20014") + QByteArray("ICC_PROFILE\0\1\1CMYK", 18),
               fourColours = QByteArray::fromHex("ffc00008080010001004");
    WriteFile(content.OwnMedia() + "/img/bg/print.jpg", "\xff\xd8" + profile + fourColours + "\xff\xd9");
    ChangeSlide(401002, [](auto& slide) { slide.Set("background", "/img/bg/print.jpg"); });
    // OggS is how an Ogg file starts. The name says mp3, so the content and not the name has to be
    // looked at.
    WriteFile(content.OwnMedia() + "/audio/music/tram.mp3", "OggS");
    EXPECT_THROW(BuildChapter(Story(4), 401), std::runtime_error);
    ExpectTold({"img/bg/tram_night.webp: картинка слишком велика. В WebP помещается 33 млн точек",
        "img/bg/print.jpg: цветовой профиль картинки игра не читает (может быть, он для печати, CMYK)",
        "audio/music/tram.mp3: игра такой звук не сыграет. Сохраните его в MP3"});
}

TEST_F(WritersMistakesTest, WhoIsOnlyHeardLacksNoPicture)
{
    content.Shorten(201, 2);
    // Chapter 201 is built without any spoiled value. An empty sprite is told for slide 401005
    // above, so this is the case where a picture may rightly be absent.
    BuildChapter(Story(2), 201);
    EXPECT_FALSE(said.contains("картинка не указана")) << said.toStdString();
}

TEST_F(WritersMistakesTest, AMissingFileIsToldWithItsSlideAndFoundOnceItIsThere)
{
    const auto story = Story(4);
    // The sound is refused during the first build and available for the second. That the second
    // succeeds shows that a failed download is asked for again.
    server.Fail({.path = "bell.mp3", .status = 404, .times = 0});
    EXPECT_THROW(BuildChapter(story, 401), std::runtime_error);
    server.EndFaults();
    EXPECT_NO_THROW(BuildChapter(story, 401));

    const auto films = Story(1);
    server.Fail({.path = "ballroom.webm", .status = 404, .times = 0});
    EXPECT_THROW(Finish(Builder().DownloadCommonFiles(films, {}, {}, {})), std::runtime_error);
    // The log hasn't been emptied since the start, so the line about the sound comes from the
    // first build and the one about the film from the last.
    ExpectTold({"Не хватает: audio/sound/bell.mp3 (слайд 401010, sound)",
        "Не хватает: video/ballroom.webm: сервер отказал, такого файла там нет (слайд 101011)"});
}

TEST_F(WritersMistakesTest, ACardComesWithoutItsPictureButNotForAStoryThatOpensForNobody)
{
    content.Shorten(401, 2);
    // Leaves story 4 as the sole enabled one and takes away the banner, so the card has to be
    // built without a picture.
    content.Change("Stories", [](auto& story) { story.Set("enabled", story["id"].Int() == 4).Set("banner", ""); });
    const auto story = Story(4);
    Finish(Builder().Build(story, {}));
    auto& cards = tool->Get<MenuAssetsDownloader>();
    auto& catalogues = tool->Get<CatalogueBuilder>();
    // Builds and publishes the card of story 4 alone. The other cards are taken out first, so a
    // throw from here can be put down to this one.
    const auto publish = [&] {
        auto items = Finish(cards.GetItems({}));
        std::erase_if(items, [](const auto& item) { return item.Id() != 4; });
        Finish(catalogues.Build(cards.Group(), items, {}));
        Finish(catalogues.Publish(cards.Group(), {}));
    };
    publish();
    said.clear();
    // Asks both places that can complain about a card. Right after publishing, neither has
    // anything to say; after a change to the description, players still see the old text.
    const auto tellCard = [&] {
        Builder().TellMissingCard(*story.Story, "Соберите меню");
        Finish(catalogues.TellOld(cards, "Меню", 4, {}));
    };
    tellCard();
    EXPECT_EQ(said, "");
    content.Change("Stories", [](auto& one) { one.Set("description", "Исправлено"); });
    tellCard();
    ExpectTold({"Игроки ещё не видят правок: «Последний трамвай»"});

    // This setting makes the story open for nobody. Its card is then refused with a throw, while
    // publishing the story itself goes through and only tells the reason. The story is fetched
    // anew for that, because the one held above was read before the change.
    content.Change("Stories", [](auto& one) { one.Set("migrated_from_legacy_height", false); });
    EXPECT_THROW(publish(), std::runtime_error);
    Finish(Builder().Publish(Story(4).Story, {}));
    ExpectTold({"Остаётся как было: «Последний трамвай», карточка истории 4: она ни у кого не откроется",
        "История «Последний трамвай»: она ни у кого не откроется"});
}

} // namespace
