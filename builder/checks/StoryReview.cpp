/*
 * Checks a story's tables for mistakes that don't stop the build, and adds advice in Russian to
 * the remarks of the job. Load comes first and gathers the slides and outfits as they were
 * written; Read then takes them, compares the story with the lists that the menu uses and with its
 * translations, and at last checks the tables themselves. Those last checks are plain functions
 * over one set of tables and return remarks of their own, so they can run on a worker away from
 * the job. Most of them walk untyped JSON by the names of its fields, so one walk serves slides,
 * clothes and records alike.
 */
#include "builder/checks/StoryReview.h"

#include "builder/BuilderSettings.h"
#include "builder/checks/ClothesReview.h"
#include "builder/checks/SeenParts.h"
#include "builder/checks/StoryTables.h"
#include "builder/checks/TakenIds.h"
#include "builder/checks/TranslationChecks.h"
#include "builder/common/Required.h"
#include "builder/story/StoryJob.h"
#include "features/conspiracy/ConspiracyConfig.h"
#include "features/glossary/GlossaryCategoryItem.h"
#include "platform/FrameLoop.h"
#include "platform/Text.h"
#include "story/model/IStoriesServices.h"
#include "story/model/SlideDto.h"
#include "story/model/StatGroups.h"
#include "story/screen/StoryWidgetFactory.h"

#include <QMetaEnum>

namespace Code {

namespace {

using Json::Value;

// Is told where somebody's points are changed or asked for: "choices.relationChanges.charId".
using Visit = std::function<void(int character, bool isChange, const QString& place)>;

// Walks the whole value and builds the place from the names of the fields on the way. Lists add
// nothing to it, so an answer's charId 5 inside choices and relationChanges is visited as
// "choices.relationChanges.charId", whichever answer it was.
void ForEachPoints(const Value& value, int storyId, const Visit& visit, const QString& place = {})
{
    // What belongs to another story is left out together with all that is inside it. A story_id of
    // 0 names no other story.
    if (const int other = value["story_id"].Int(); other != 0 && other != storyId)
        return;
    for (const auto& item : value.Items())
        ForEachPoints(item, storyId, visit, place);
    for (const auto& [key, member] : value.Members()) {
        const auto field = place.isEmpty() ? key : place + '.' + key;
        // The same two fields serve both for asking and for changing. Which of them it is depends
        // on the field around them, and is decided at the visit.
        const bool isCondition = key == u"charId" || key == u"charId_two";
        // Points that clothes and appearances bring.
        const bool isGift =
            key == u"characterId" || key == u"character_id" || (key == u"stat_id" && value.Has(u"has_stat"));
        // Other fields are searched further, while an id ends the walk. An id of 0 names nobody
        // and isn't visited. Gifts always change points; a charId does so only right under
        // relationChanges or slide_characters, and anywhere else it asks.
        if (!isCondition && !isGift)
            ForEachPoints(member, storyId, visit, field);
        else if (member.Int() != 0)
            visit(
                member.Int(), isGift || place.endsWith("relationChanges") || place.endsWith("slide_characters"), field);
    }
}

template <class T>
Value ToValue(const T& records)
{
    // Written out and read back, typed records can be walked by the names of their fields like the
    // tables that come as text. If that fails, the value is empty and the walks find nothing.
    return Json::Read<Value>(Json::Write(records)).value_or(Value());
}

// Visits all conditions, each with its place.
void ForEachCondition(const Value& value,
    const std::function<void(const Value& condition, const QString& place)>& visit, const QString& place = {})
{
    // The place is that of the condition itself, without a field of its own, so callers add
    // ".operation" or the like. A condition is also searched inside, as others may be nested in
    // it.
    for (const auto& item : value.Items())
        ForEachCondition(item, visit, place);
    if (value.Has(u"charId") && value.Has(u"operation"))
        visit(value, place);
    for (const auto& [key, member] : value.Members())
        ForEachCondition(member, visit, place.isEmpty() ? key : place + '.' + key);
}

// Compares who has points with who gains or is asked for them. It goes over everything twice: the
// first time it only collects ids, since a slide of chapter 1 may ask for points that chapter 5
// changes, and the second time it tells what has no counterpart.
Remarks FindLostPoints(const StoryTables& tables, std::set<int> known)
{
    // The card game changes points by itself, so its ids count both as changed and as known.
    std::set<int> changed = tables.CardGame;
    known.insert(tables.CardGame.begin(), tables.CardGame.end());
    // An id that some condition asks for counts as known, even if no person or stat has it. A
    // change of its points then does have an effect.
    const auto note = [&](int character, bool isChange, const QString&) {
        (isChange ? changed : known).insert(character);
    };
    for (const auto& [name, text] : tables.Common)
        if (name.endsWith(".json"))
            ForEachPoints(tables.Find(name), tables.StoryId, note);
    std::vector<Value> chapters;
    // The converted slides are kept for the second pass, which would otherwise have to convert
    // them again.
    for (const auto& slides : tables.Slides)
        ForEachPoints(chapters.emplace_back(ToValue(*slides)), tables.StoryId, note);

    Remarks remarks;
    for (const auto& slides : chapters)
        for (const auto& slide : slides.Items())
            ForEachPoints(slide, tables.StoryId, [&](int character, bool isChange, const QString& place) {
                // If slide 4 adds points to 9, and 9 is no person, no stat and in no condition,
                // the points go nowhere.
                if (isChange && !known.contains(character))
                    remarks.AddOnSlide(slide["id"].Int(),
                        QString("%1: персонажа и показателя %2 в истории нет, и эти очки ни на что не влияют. "
                                "Исправьте id")
                            .arg(place)
                            .arg(character));
                // If a condition asks for 9 and nothing adds points to 9, the answer is the same
                // for every reader.
                if (!isChange && !changed.contains(character))
                    remarks.AddOnSlide(slide["id"].Int(),
                        QString(
                            "%1: очков %2 в истории ничто не меняет, и условие всегда решит одинаково. Исправьте id")
                            .arg(place)
                            .arg(character));
            });
    for (const auto& [name, text] : tables.Common) {
        const auto records = tables.Find(name.endsWith(".json") ? name : QString());
        for (const auto& record : records.Items())
            ForEachPoints(record, tables.StoryId, [&](int character, bool isChange, const QString& place) {
                // In the common tables only conditions are told of. Changes made there have served
                // to fill the set of changed ids.
                if (!isChange && !changed.contains(character))
                    remarks.Add(QString("«%1», id %2, %3: очков %4 в истории ничто не меняет, и условие всегда решит "
                                        "одинаково. Исправьте id")
                            .arg(record["name"].Text(), record["id"].Text(), place, QString::number(character)));
            });
    }
    return remarks;
}

void CheckGlossary(const StoryTables& tables, Remarks& remarks)
{
    const auto articles = tables.Find("glossary_articles_config.json");
    // The numbers of the categories are read from the enum itself, so the check and the range
    // named in the advice follow it when it grows.
    const auto categories = QMetaEnum::fromType<GlossaryCategoryItem::Category>();
    for (const auto& article : articles.Items()) {
        const auto tell = [&](const QString& what) {
            remarks.Add(
                QString("статья глоссария «%1», id %2, ").arg(article["title"].Text(), article["id"].Text()) + what);
        };
        if (article["title"].Text().trimmed().isEmpty())
            tell("title: пусто, и читатель увидит статью без названия");
        if (article["text"].Text().trimmed().isEmpty())
            tell("text: пусто, и читать в статье нечего");
        // valueToKey gives null for a number that no category has.
        if (!categories.valueToKey(article["category"].Int()))
            tell(QString("category: раздела %1 нет, и статью никто не найдёт. Подходят от %2 до %3")
                    .arg(article["category"].Int())
                    .arg(categories.value(0))
                    .arg(categories.value(categories.keyCount() - 1)));
    }
}

// Finds records with the id of another, and conditions that never hold since the game doesn't know their word.
void CheckRecords(const Value& records, Remarks& remarks)
{
    // The set is new for each table, so ids must differ only within one. Of the ids 3, 5, 3 the
    // last record is told, and records without an id aren't compared.
    std::set<int> known;
    for (const auto& record : records.Items()) {
        if (record.Has(u"id") && !known.insert(record["id"].Int()).second)
            remarks.Add(QString("«%1», id %2: ")
                            .arg(record[record.Has(u"title") ? u"title" : u"name"].Text(), record["id"].Text()) +
                        RepeatedId);
        ForEachCondition(record, [&](const Value& condition, const QString& place) {
            const auto word = condition["operation"].Text();
            // The parser answers None for words that it doesn't know. An empty word and "none"
            // itself are therefore let through first, as they are no misspellings.
            if (!word.isEmpty() && word != "none" &&
                ConditionOperationUtils::ParseToEnum(word) == ConditionOperation::None)
                remarks.Add(QString("«%1», id %2, %3.operation: слова «%4» игра не знает, и условие никогда не "
                                    "выполнится. Подходят gt, lt, ge, le, eq, neq")
                                .arg(record["name"].Text(), record["id"].Text(), place, word) +
                            TellLookAlikes(word));
        });
    }
}

void CheckPeople(const Value& people, Remarks& remarks)
{
    for (const auto& person : people.Items()) {
        const auto tell = [&](const QString& what) {
            remarks.Add(QString("персонаж %1, ").arg(person["id"].Text()) + what);
        };
        if (person["name"].Text().trimmed().isEmpty())
            tell("name: пусто, и игроки увидят его без имени");
        // The hero is exempt: only the others whom the player can dress need a picture to be told
        // apart.
        if (person["supports_wardrobe"].Bool() && !person["main"].Bool() && person["icon_path"].Text().isEmpty())
            tell("icon_path: картинка не указана, и в гардеробе его не узнать");
        // The bounds themselves pass: 1 and -1 are fine, 1.5 is told. It may be meant, so the
        // advice only asks to check it.
        for (const char* place : {"text_box_height", "top_boundary", "bottom_boundary", "offset_x", "offset_y"})
            if (const double value = person[place].Double(); std::abs(value) > 1)
                tell(QString("%1 = %2: обычно это от -1 до 1. Проверьте, так ли задумано").arg(place).arg(value));
    }
}

// Whom the player can dress besides the hero: the wardrobe shows them as their main figure and face. Those who only
// come in a hidden chapter may have none yet.
void CheckDressed(const StoryTables& tables, Remarks& remarks)
{
    const auto favorites = tables.Find("wardrobe_favorites_config.json");
    for (const auto& person : favorites.Items())
        for (const auto& [models, table] : {std::pair("BodyModels", "Bodies"), {"EmotionModels", "Emotions"}})
            if (person[models].Items().empty() && tables.Seen.Has(SeenParts::Kind::Person, person["CharacterId"].Int()))
                remarks.Add(QString("персонаж %1, %2: ни у чего нет main, и в гардеробе этого не будет. Поставьте его "
                                    "одному")
                        .arg(person["CharacterId"].Text(), table));
}

void CheckStatGroups(const Value& groups, Remarks& remarks)
{
    for (const auto& group : groups.Items())
        if (const int type = group["type"].Int(); type < 0 || type > int(StatGroupType::Love))
            remarks.Add(QString("StatGroup, type = %1: такого нет, и у ответов не будет значка. Подходят 1 (дружба), "
                                "2 (любовь)")
                    .arg(type));
}

// What slides offer, and the flag of the story without which nobody can have it.
void CheckFlags(const Value& story, const std::vector<SlideDto>& slides, Remarks& remarks)
{
    // The flag matters only where a slide uses what it opens, so a story that offers no makeup may
    // leave supports_makeup off without a remark.
    const auto check = [&](const SlideDto& slide, const QString& field, bool isUsed, const QString& flag) {
        if (isUsed && !story[flag].Bool())
            remarks.AddOnSlide(slide.id, field + ": этого никто не получит, пока у истории в Stories не стоит " + flag);
    };
    // The owner is put before the name of the field, so that the writer finds the right one:
    // "hairstyles" for the slide's own offer, "character_wardrobe.hairstyles" for the one inside
    // it.
    const auto checkOffer = [&](const SlideDto& slide, const WardrobeChoiceDto& offer, const QString& owner) {
        // People who are one picture can change nothing but their costume.
        check(slide, owner + "hairstyles", !offer.hairstyles.empty(), "new_wardrobe");
        check(slide, owner + "appearances", !offer.appearances.empty(), "has_choice_appearance");
        check(slide, owner + "accessories", !offer.accessories.empty(), "supports_accessories");
        check(slide, owner + "makeups", !offer.makeups.empty(), "supports_makeup");
    };
    for (const auto& slide : slides) {
        // A slide can itself be taken as an offer, and its fields need no prefix.
        checkOffer(slide, slide, {});
        check(slide, "character_wardrobe", slide.character_wardrobe.has_value(), "supports_favourite_wardrobe");
        if (slide.character_wardrobe)
            checkOffer(slide, *slide.character_wardrobe, "character_wardrobe.");
    }
}

// Checks the story's record in the list of all stories.
void CheckStory(const Value& story, const StoryTables& tables, bool areSlidesKnown, Remarks& remarks)
{
    const auto tell = [&](const QString& what) { remarks.Add("Stories, " + what); };
    if (story["name"].Text().trimmed().isEmpty())
        tell("name: пусто, и игроки увидят историю без названия. Впишите его");
    // The highest number that passes is that of the enum's None, which the advice doesn't offer.
    if (const int status = story["status"].Int(); status < 0 || status > int(StoryStatusEnum::None))
        tell(QString("status = %1: такого нет. Подходят 0 (объявлена), 1 (новая), 2 (выходит), 3 (закончена)")
                .arg(status));
    if (story["description"].Text().trimmed().isEmpty())
        tell("description: пусто, и на странице истории о ней ничего не сказано. Впишите его");
    // Points are kept by character, so two stats with the same one would always show the same
    // number. The later of the two is told.
    std::set<int> counted;
    for (const auto& stat : story["stats"].Items()) {
        if (stat["name"].Text().trimmed().isEmpty())
            tell("stats, id " + stat["id"].Text() + ", name: пусто, и игроки увидят показатель без названия");
        if (!counted.insert(stat["character"].Int()).second)
            tell(
                "stats, id " + stat["id"].Text() + ", character: он уже у показателя выше, и очки у них одни на двоих");
    }
    const auto asksForName = [](const auto& slides) { return std::ranges::any_of(*slides, &SlideDto::can_rename); };
    // Asked only if the slides of all chapters could be read, as the renaming might stand in one
    // that couldn't.
    if (story["can_change_hero_name"].Bool() && areSlidesKnown && std::ranges::none_of(tables.Slides, asksForName))
        tell("can_change_hero_name: имя нигде не спросят. Поставьте can_rename слайду с репликой");
    if (!story["supports_glossary"].Bool() && !tables.Find("glossary_articles_config.json").Items().empty())
        tell("supports_glossary: статьи есть, а глоссарий не открыть. Включите его");
    // A story may borrow the interface of another. With id 12 and ui_source_story_id 7 it is story
    // 7 that must have one, with 0 it is story 12 itself.
    const int lender = story["ui_source_story_id"].Int(), owner = lender != 0 ? lender : story["id"].Int();
    if (story["is_custom_ui"].Bool() && !HasOwnInterface(owner))
        tell(QString("is_custom_ui: в игре нет интерфейса истории %1, и эта выглядит как обычно. Закажите его или "
                     "снимите отметку")
                .arg(owner));
    for (const auto& slides : tables.Slides)
        CheckFlags(story, *slides, remarks);
}

// Runs on a worker, so it takes all it needs from the tables and gives its remarks back instead of
// writing to the job.
Remarks FindMistakes(const StoryTables& tables, bool areSlidesKnown)
{
    Remarks remarks;
    for (const auto& [name, text] : tables.Common)
        if (name.endsWith(".json"))
            CheckRecords(tables.Find(name), remarks);
    CheckGlossary(tables, remarks);
    remarks.Add(ReviewClothes(tables));
    // Collects everybody who can have points: the people here, and further down the characters of
    // the story's stats. FindLostPoints needs both.
    std::set<int> known;
    QStringList heroes;
    const auto characters = tables.Find("characters_config.json");
    for (const auto& person : characters.Items()) {
        known.insert(person["id"].Int());
        if (person["main"].Bool())
            heroes += person["id"].Text();
    }
    CheckPeople(characters, remarks);
    CheckStatGroups(tables.Find("stat_groups_config.json"), remarks);
    const auto things = tables.Find("items_config.json");
    for (const auto& thing : things.Items())
        if (thing["name"].Text().trimmed().isEmpty())
            remarks.Add("вещь " + thing["id"].Text() + ", name: пусто, и читатель увидит её без названия");
    // The game needs exactly one hero, so none and several are both told, the latter with all
    // their ids.
    if (heroes.isEmpty())
        remarks.Add("герои: ни у кого не стоит main, и историю не открыть. Отметьте главного героя");
    if (heroes.size() > 1)
        remarks.Add("герои: main стоит сразу у " + heroes.join(", ") + ". Оставьте его у главного героя");
    const auto story = tables.Find("story.json");
    // The record may be missing if the list of stories couldn't be had. Then it isn't checked, or
    // each of its fields would be told as empty.
    if (story.Has(u"id"))
        CheckStory(story, tables, areSlidesKnown, remarks);
    if (story["new_wardrobe"].Bool())
        CheckDressed(tables, remarks);
    // The stats are a list inside the story's record, so they are handed over separately to have
    // their ids compared.
    CheckRecords(story["stats"], remarks);
    for (const auto& stat : story["stats"].Items())
        known.insert(stat["character"].Int());
    // With a chapter unread, points that only it changes would be told as never changing.
    if (areSlidesKnown)
        remarks.Add(FindLostPoints(tables, known));
    remarks.Add(FindTakenIds(tables.Slides));
    return remarks;
}

// The ids of chapters that differ between the story's own list and the menu's. Hidden ones may stand in only one of
// them.
QString FindDifferent(const Chapters& chapters, const std::vector<ChapterDto>& listed)
{
    QStringList different;
    for (const auto& chapter : chapters) {
        const auto one = std::ranges::find(listed, chapter->id, &ChapterDto::id);
        // A chapter that the menu lacks differs only if it is open. If both have it, its order,
        // its state and its name must all agree.
        if (one == listed.end()
                ? chapter->isEnabled
                : one->order != chapter->order || one->enabled != chapter->isEnabled || one->name != chapter->name)
            different += QString::number(chapter->id);
    }
    // The other direction: chapters that the menu shows though the story has none such. The loop
    // above can't have named these, as it goes by the story's own.
    for (const auto& one : listed)
        if (one.enabled && !FindChapter(chapters, &ChapterModel::id, one.id))
            different += QString::number(one.id);
    return different.join(", ");
}

// What isn't translated, though players see it.
class LeftRussian
{
public:
    void Add(const QString& translated, const QString& original)
    {
        // A text that is blank in Russian can't be left untranslated. Callers pass an empty
        // translation where the record is missing altogether.
        if (!original.trimmed().isEmpty() && IsLeftRussian(translated, original))
            _texts += "«" + InOneLine(original).left(40) + "»";
    }
    void Add(const StoryDto& translated, const StoryDto& original)
    {
        Add(translated.name, original.name);
        Add(translated.description, original.description);
        const auto stats = translated.stats.value_or(std::vector<StatDto>());
        // The stats are matched by id and not by position, so a translation may have them in
        // another order. Either list may be absent, and then counts as empty.
        for (const auto& stat : original.stats.value_or(std::vector<StatDto>())) {
            const auto named = std::ranges::find(stats, stat.id, &StatDto::id);
            Add(named == stats.end() ? QString() : named->name, stat.name);
        }
    }
    void Add(const std::vector<ChapterDto>& translated, const Chapters& originals)
    {
        for (const auto& chapter : originals)
            if (const auto one = std::ranges::find(translated, chapter->id, &ChapterDto::id); chapter->isEnabled)
                Add(one == translated.end() ? QString() : one->name, chapter->name);
    }
    void Add(const std::vector<SeasonDto>& translated, const std::vector<SeasonDto>& originals)
    {
        // Goes by the Russian seasons, so one that stands only in the translation is ignored.
        for (const auto& season : originals) {
            const auto one = std::ranges::find(translated, season.id, &SeasonDto::id);
            Add(one == translated.end() ? QString() : one->name, season.name);
        }
    }
    bool IsEmpty() const { return _texts.isEmpty(); }
    QString Tell(const QString& table) const { return table + ": " + NoTranslation + _texts.join(", "); }

private:
    QStringList _texts;
};

} // namespace

// Must be called before the other methods. It keeps the addresses of the settings and services and
// not copies, so they have to outlive this object.
void StoryReview::Construct(const BuilderSettings& settings, const AppSettingsConfig& appSettings,
    IStoriesDtoService& stories, IChaptersDtoService& chapters, ISeasonsDtoService& seasons, ISlidesDtoService& slides,
    const IAppServerService& server, IRequestService& requests)
{
    _content = {server, requests};
    _settings = &settings;
    _appSettings = &appSettings;
    _stories = &stories;
    _chapters = &chapters;
    _seasons = &seasons;
    _slides = &slides;
}

// Collects what the later checks need of the story as it was written. The result is passed to
// Read, which hands it on to CheckTables.
Task<WrittenStory> StoryReview::Load(Shared<StoryModel> story, Chapters chapters, std::stop_token token) const
{
    WrittenStory written;
    std::set<int> ids;
    // A chapter that is listed twice is loaded once. Otherwise its slides would stand twice among
    // the chapters, and their ids would look taken.
    for (const auto& chapter : chapters)
        if (ids.insert(chapter->id).second)
            written.Chapters.push_back(
                {chapter->isEnabled, co_await IfThere(_slides->GetSlidesDto(chapter->id, "ru", token))});
    if (const auto outfits =
            co_await IfThere(_content.GetList<WardrobeEntityDto>("/WardrobeEntities?locale=ru", {}, token)))
        std::ranges::copy_if(*outfits, std::back_inserter(written.Outfits),
            [&](const auto& outfit) { return outfit.story == story->id; });
    std::set<int> open;
    for (const auto& chapter : chapters)
        if (chapter->isEnabled)
            open.insert(chapter->id);
    // In a hidden story nobody sees anything yet, whatever its chapters say, so no story is named
    // then.
    const auto stories = story->isEnabled ? std::set{story->id} : std::set<int>();
    written.SeenOutfits = co_await SeenOutfits::Load(_content, stories, open, token);
    co_return written;
}

// Takes one step after another, as they all write to the same job.
Task<> StoryReview::Read(
    Shared<StoryModel> story, Chapters chapters, WrittenStory written, StoryJob& job, std::stop_token token) const
{
    co_await CheckMenu(*story, chapters, job, token);
    co_await CheckSeasons(story->id, job, token);
    for (const auto& locale : _settings->Translations)
        co_await ReadTranslation(story, chapters, locale, job, token);
    // The tables are judged only if the job could read everything. With some of them missing,
    // records that are there would be told as lost.
    if (job.Unread.isEmpty())
        co_await CheckTables(story->id, std::move(written), job, token);
}

// The menu goes by one list of all stories, and by one of all chapters.
Task<> StoryReview::CheckMenu(
    const StoryModel& story, const Chapters& chapters, StoryJob& job, std::stop_token token) const
{
    const auto all = co_await IfThere(_chapters->GetAllStoriesChaptersDto("ru", token));
    // A stopped job ends here, before a missing list is taken to mean that there is nothing to
    // compare.
    ThrowIfStopped(token);
    if (!all)
        co_return;
    const auto table = QString("Chapters/%1").arg(story.id);
    for (const auto& [other, records] : *all)
        for (const auto& one : records)
            if (other != story.id && FindChapter(chapters, &ChapterModel::id, one.id))
                job.Remarks.Add(QString("%1: серия с id %2 есть и у истории %3. Слайды у них одни на двоих, "
                                        "и награду за них дадут один раз. Дайте ей свой id")
                        .arg(table)
                        .arg(one.id)
                        .arg(other));
    const auto listed = all->find(story.id);
    // If the menu doesn't have the story at all, it is compared with an empty list, and each open
    // chapter is told.
    if (const auto different =
            FindDifferent(chapters, listed == all->end() ? std::vector<ChapterDto>() : listed->second);
        !different.isEmpty())
        job.Remarks.Add(QString("ChaptersAll: серии с id %1 там не такие, как в %2, а меню показывает их "
                                "оттуда. Повторите там то же самое")
                .arg(different, table));
}

Task<> StoryReview::CheckSeasons(int storyId, StoryJob& job, std::stop_token token) const
{
    const auto asking = IfThere(_seasons->GetSeasonsDto(storyId, "ru", token));
    const auto all = co_await IfThere(_seasons->GetAllStoriesSeasonsDto("ru", token));
    const auto own = co_await asking;
    ThrowIfStopped(token);
    // Without both lists nothing can be compared, and it is left without a remark.
    if (!own || !all)
        co_return;
    // Finds repeated ids among the seasons, which as typed records have to be converted first.
    CheckRecords(ToValue(*own), job.Remarks);
    for (const auto& season : *own)
        if (season.name.trimmed().isEmpty())
            job.Remarks.Add(QString("Seasons/%1, id %2, name: пусто, и игроки увидят сезон без названия")
                    .arg(storyId)
                    .arg(season.id));
    const auto listed = all->find(storyId);
    // Comparing the written JSON takes in every field that is written and the order of the
    // seasons, so a difference in any of them is told.
    if (Json::Write(*own) != Json::Write(listed == all->end() ? std::vector<SeasonDto>() : listed->second))
        job.Remarks.Add(QString("SeasonsAll: сезоны там не такие, как в Seasons/%1, а меню показывает их оттуда. "
                                "Повторите там то же самое")
                .arg(storyId));
}

// Compares each translated list with its Russian one and leaves one remark for each list where
// something is still in Russian.
Task<> StoryReview::ReadTranslation(
    Shared<StoryModel> story, Chapters chapters, QString locale, StoryJob& job, std::stop_token token) const
{
    const int id = story->id;
    if (!co_await IsAnyTranslated(chapters, locale, token))
        co_return;
    // The story's own lists and those of the menu, each with its texts in Russian.
    const auto record = [id](const std::vector<StoryDto>& stories) {
        const auto found = std::ranges::find(stories, id, &StoryDto::id);
        return found == stories.end() ? StoryDto() : *found;
    };
    // Serves both chapters and seasons. A story without an entry gets an empty list of the right
    // kind, with the same effect.
    const auto listed = [id](const auto& all) {
        const auto found = all.find(id);
        return found == all.end() ? decltype(found->second)() : found->second;
    };
    // The types of the arguments choose the matching Add, so stories, chapters and seasons all go
    // through here.
    const auto tell = [&](const QString& table, const auto& translated, const auto& original) {
        LeftRussian left;
        left.Add(translated, original);
        if (!left.IsEmpty())
            job.Remarks.Add(left.Tell(NameTable(table, locale)));
    };
    const auto stories = co_await IfThere(_stories->GetStoriesDto({}, "ru", token));
    // A list that can't be had in either language is skipped, as that says nothing about its
    // texts.
    if (const auto translated = co_await IfThere(_stories->GetStoriesDto({}, locale, token)); stories && translated)
        tell("Stories", record(*translated), record(*stories));
    // The Russian names of chapters come from the story's own model, so only the translation is
    // asked for.
    if (const auto all = co_await IfThere(_chapters->GetAllStoriesChaptersDto(locale, token)))
        tell("ChaptersAll", listed(*all), chapters);
    if (const auto own = co_await IfThere(_chapters->GetChaptersDto(id, locale, token)))
        tell(QString("Chapters/%1").arg(id), *own, chapters);
    const auto seasons = co_await IfThere(_seasons->GetSeasonsDto(id, "ru", token));
    if (const auto own = co_await IfThere(_seasons->GetSeasonsDto(id, locale, token)); seasons && own)
        tell(QString("Seasons/%1").arg(id), *own, *seasons);
    if (const auto all = co_await IfThere(_seasons->GetAllStoriesSeasonsDto(locale, token)); seasons && all)
        tell("SeasonsAll", listed(*all), *seasons);
    ThrowIfStopped(token);
}

// A story of which no chapter is translated may be meant for Russian readers only: then nothing is missing.
Task<bool> StoryReview::IsAnyTranslated(Chapters chapters, QString locale, std::stop_token token) const
{
    // Stops at the first translated chapter, so in a translated story the rest are mostly not
    // asked about.
    for (const auto& chapter : chapters)
        if (co_await IsTranslated(*_slides, chapter->id, locale, token))
            co_return true;
    co_return false;
}

Task<> StoryReview::CheckTables(int storyId, WrittenStory written, StoryJob& job, std::stop_token token) const
{
    StoryTables tables{.StoryId = storyId, .Outfits = written.Outfits, .Seen = SeenParts(written)};
    // Only chapters whose slides are there are taken over, and the count below shows whether any
    // was left out.
    for (const auto& chapter : written.Chapters)
        if (chapter.Slides)
            tables.Slides.push_back(chapter.Slides);
    for (const auto& [folder, files] : job.Texts)
        tables.Common.insert(files.begin(), files.end());
    if (const auto stories = co_await IfThere(_stories->GetStoriesDto({}, "ru", token)))
        for (const auto& story : *stories)
            if (story.id == storyId)
                tables.Common["story.json"] = Json::Write(story);
    // The card game belongs to one story. Its characters gain points outside the slides and
    // tables, and without them here conditions on those points would be told as never changing.
    if (const auto game = ConspiracyConfig::Read(_appSettings->AdminPanelDeploy); game.StoryId == storyId) {
        tables.CardGame.insert(game.StateCharacterRelation.CharacterId);
        for (const auto& one : game.Conspirators)
            tables.CardGame.insert(
                {one.PointsCharacterRelation.CharacterId, one.ConspiratorFlagCharacterRelation.CharacterId});
    }
    ThrowIfStopped(token);
    // With 12 chapters of which 11 have slides this is false, and the checks that need them all
    // are skipped.
    const bool areSlidesKnown = tables.Slides.size() == written.Chapters.size();
    // The tables are copied into the function, so the worker has its own and shares no local of
    // this coroutine. The job is written to only after the result is back.
    const auto find = [=] { return FindMistakes(tables, areSlidesKnown); };
    job.Remarks.Add(co_await OnWorker(find, token));
}

} // namespace Code
