/*
 * Opens one story from folders on disk through the game's own bundle service, and gathers what
 * would keep a reader from reading it. The common files come first, since nothing else is tried
 * without them. Then the chapters are read in the manifest's order, and what all of them share is
 * read after the first chapter without flaws. All steps write into the one proof, where a flaw
 * lands in the common list or in its chapter's list by the button that mends it. Slides are also
 * kept chapter by chapter, because the search for taken ids needs them together at the end.
 */
#include "builder/checks/StoryProofreading.h"

#include "builder/checks/SlideWays.h"
#include "builder/checks/SlidesReview.h"
#include "builder/checks/TakenIds.h"
#include "builder/checks/TranslationChecks.h"
#include "builder/common/FindAddresses.h"
#include "builder/common/JobFolders.h"
#include "builder/common/Switches.h"
#include "builder/story/TitlePictures.h"
#include "characters/CharacterModel.h"
#include "content/bundles/AssetBundleService.h"
#include "content/bundles/BundleAddresses.h"
#include "story/model/ChapterModel.h"
#include "story/model/ItemModel.h"
#include "story/model/SlideTextTables.h"
#include "story/model/SlideWalk.h"
#include "story/model/TranslatedRecords.h"

namespace Code {

namespace {

const QString CommonButton = "Общее для истории", TranslationButton = "Перевод общего (%1)";

template <class T>
QByteArray ToJson(const Records<T>& records)
{
    // A table that the story lacks becomes empty bytes, so that ReadChapter can search slides,
    // emotions and bodies in one loop.
    return records ? Json::Write(*records) : QByteArray();
}

void Append(Flaws& to, const Flaws& more)
{
    to.insert(to.end(), more.begin(), more.end());
}

} // namespace

// The game gets two manifests made here in memory: a list of stories that names only this one, and
// the story's own under the address story.json. Both are written from _story, so _story must stay
// declared before _game, and _game before _bundles, which refers to a service inside it.
StoryProofreading::StoryProofreading(const AppSettingsConfig& settings, std::vector<SharedFolder> folders,
    StoryBundlesManifest story, Chapters waiting, std::vector<VideoClipRow> films)
    : _story(std::move(story)), _waiting(std::move(waiting)), _films(std::move(films)),
      _game(settings, std::move(folders),
          {{"AssetBundlesManifest.json", Json::Write(AssetBundlesManifest{
                                             .StoryManifestos = {{.StoryId = _story.StoryId, .Url = "story.json"}}})},
              {"story.json", Json::Write(_story)}}),
      _bundles(_game.Get<AssetBundleService>())
{
}

Task<StoryProof> StoryProofreading::Read(std::stop_token token)
{
    // Without its common files no chapter can be judged, so the proof then holds the common flaws
    // alone.
    if (!co_await OpenStory(token))
        co_return _proof;
    bool isOpen = false;
    for (const auto& chapter : _story.ChapterBundles) {
        co_await ReadChapter(chapter, token);
        // The game loads a story's clothes only together with a chapter.
        if (_proof.Chapters[chapter.ChapterId].Flaws.empty() && !std::exchange(isOpen, true))
            co_await ReadCommon(token);
    }
    // This must follow the loop, which fills _read with the slides of each chapter that opened.
    _proof.Remarks = FindTakenIds(_read);
    // The common records are taken from the bundle service, which has them only once a chapter has
    // been loaded.
    if (isOpen)
        co_await FindUntranslated(token);
    co_return _proof;
}

// Returns true only if nothing at all was noted, so a single missing bundle is enough to end the
// reading.
Task<bool> StoryProofreading::OpenStory(std::stop_token token)
{
    co_await _game.Await(_bundles.InitializeAssetBundles({}), token);
    const bool isOpen = co_await _game.Await(_bundles.LoadStoryBundles({_story.StoryId, 1}, {}), token);
    const auto people = _bundles.GetCharactersDto(_story.StoryId);
    // A null list of people counts as missing files, and is ruled out here before the search for a
    // hero dereferences it.
    if (!isOpen || !people)
        _proof.Common = {{"нет общих файлов", CommonButton}};
    else if (std::ranges::none_of(*people, &CharacterDto::main))
        _proof.Common = {{"нет главного героя", CommonButton}};
    // The assignments above replace the whole list, so the missing bundles have to be added after
    // them.
    TellMissingBundles(_proof.Common, CommonButton);
    co_return _proof.Common.empty();
}

void StoryProofreading::TellMissingBundles(Flaws& ofChapter, const QString& button)
{
    for (const auto& name : _game.Disk().TakeMissing()) {
        const auto& common = _story.CommonBundles;
        // A common bundle may be first asked for while a chapter loads. It is still noted for the
        // story, because building that chapter again wouldn't make it.
        const bool isCommon = std::ranges::find(common, name, &AssetBundlesData::BundleName) != common.end();
        (isCommon ? _proof.Common : ofChapter).push_back({"нет " + name, isCommon ? CommonButton : button});
    }
}

Task<> StoryProofreading::ReadCommon(std::stop_token token)
{
    // Every asset in the common text bundles is searched for addresses, whatever table it is.
    for (const auto& entry : _story.CommonBundles) {
        if (!Is(entry.ContentType, ContentType::Text))
            continue;
        const auto tables = co_await Open(entry, {}, token);
        // A bundle that didn't open has a null In, and gives no names to go through.
        for (const auto& name : tables.In ? tables.In->GetAllAssetNames() : std::vector<QString>())
            Append(_proof.Common, co_await FindMissing(FindAddresses(tables.In->Read(name)), CommonButton));
    }
    TellMissingBundles(_proof.Common, CommonButton);
}

// The arguments are taken by value, so that they live in the coroutine while it waits. The set
// also makes sure that an address named by many records is looked for once.
Task<Flaws> StoryProofreading::FindMissing(std::set<QString> addresses, QString button)
{
    Flaws flaws;
    for (const auto& address : addresses)
        if (!co_await _bundles.FindAsset(address, KindOfAddress(address)))
            flaws.push_back({"нет " + address.section('/', -1), button});
    co_return flaws;
}

Task<StoryProofreading::Tables> StoryProofreading::Open(AssetBundlesData entry, QString locale, std::stop_token token)
{
    Tables tables{.Entry = entry, .Locale = locale};
    const auto url = _game.Get<BundleAddresses>().Of(entry.Url);
    tables.In = co_await _game.Disk().DownloadAssetBundle(url, entry.BundleName, {}, token);
    // Without a language the bundle is opened only to be searched, and Texts stays empty. With
    // one, the marks of the original texts are loaded too, by which FindMoved later tells whether
    // a text has changed.
    if (tables.In && !locale.isEmpty())
        co_await tables.Texts.Load(tables.In, SlideTextTables::Names(), {locale, OriginalMarks}, token);
    co_return tables;
}

Task<> StoryProofreading::ReadChapter(ChapterBundlesData chapter, std::stop_token token)
{
    // This makes the chapter's entry even if no flaw follows. The reference stays valid across the
    // waits below, since a std::map doesn't move its entries.
    auto& proof = _proof.Chapters[chapter.ChapterId];
    const auto button = QString("Собрать серию %1").arg(chapter.ChapterOrder);
    const auto model = std::make_shared<ChapterModel>();
    model->id = chapter.ChapterId;
    const bool isOpen = co_await _bundles.LoadChapterBundles(model, {}, true, token);
    const auto slides = _bundles.GetSlidesDto(_story.StoryId);
    // All the remaining bundles are brought and opened before the missing ones are counted.
    // Counted earlier, a bundle that is still on its way would go unnoticed.
    co_await _bundles.BringAll({}, 0, {}, token);
    co_await _game.Disk().UntilAllIsOpen(token); // readers don't wait for all of it
    _bundles.BringNoMore();
    TellMissingBundles(proof.Flaws, button);
    // Without slides there is nothing for the other checks to look at. The chapter then stays out
    // of _read too.
    if (!isOpen || !slides || slides->empty()) {
        proof.Flaws.push_back({"нет слайдов", button + " (ru)"});
        co_return;
    }
    _read.push_back(slides);
    for (const auto& records : {Json::Write(*slides), ToJson(_bundles.GetEmotionsDto(_story.StoryId)),
             ToJson(_bundles.GetBodiesDto(_story.StoryId))})
        Append(proof.Flaws, co_await FindMissing(FindAddresses(records), button));
    Append(proof.Flaws, CheckWay(*slides));

    // The Russian texts are the measure for the lines, the lost parts and each translation below.
    // If a chapter has several text bundles, the last one stands.
    Tables russian;
    for (const auto& entry : chapter.AssetBundles)
        if (Is(entry.ContentType, ContentType::Text))
            russian = co_await Open(entry, "ru", token);
    Append(proof.Flaws, CheckLines(*slides, russian, button));
    Append(proof.Flaws, CheckParts(*slides, russian));
    Append(proof.Flaws, co_await CheckTitleAndFilms(chapter.ChapterId, slides));
    for (const auto& entry : chapter.AssetBundles) {
        if (!Is(entry.ContentType, ContentType::LocalizedText))
            continue;
        // Flaws of a translation are kept apart from the chapter's own, so a poor translation
        // doesn't stop Read from counting the chapter as readable in Russian. A language without
        // flaws gets no entry.
        const auto locale = TranslationOf(entry);
        const auto translated = co_await Open(entry, locale, token);
        auto flaws = CheckTranslation(*slides, russian, translated, button);
        Append(flaws, co_await CheckCommonTranslation(locale, token));
        if (!flaws.empty())
            proof.Translations[locale] = flaws;
    }
}

// The slides name the table in which their line stands. Choices bring their own texts.
Flaws StoryProofreading::CheckLines(const Slides& slides, const Tables& russian, const QString& button) const
{
    Flaws flaws;
    for (const auto& slide : slides)
        SlideTextTables::ForEachText(slide, [&](const SlideTextTables::Place& place, const QString& own) {
            const auto table = place.TableName();
            // An answer carries its text in the slide, so only other texts are looked up. An empty
            // text needs no line in the table.
            if (!own.isEmpty() && !place.IsOfAnswer &&
                russian.Texts.Get(table, QString::number(place.Id), "ru") == TextTables::NoLocalization)
                flaws.push_back({SwitchOf(table).Missing + QString(" на слайде %1").arg(slide.id), button});
        });
    return flaws;
}

// From the first slide on every way must go on, and one must end.
Flaws StoryProofreading::CheckWay(const Slides& slides) const
{
    // Only slides that can be reached are judged: a broken slide to which nothing leads doesn't
    // hold the chapter back.
    const SlideWays ways(slides);
    const auto items = _bundles.GetItemsDto(_story.StoryId);
    const auto isThere = [&](const ItemChoiceDto& choice) {
        return items && std::ranges::find(*items, choice.item_id, &ItemDto::id) != items->end();
    };
    const auto& reached = ways.Reached();
    Flaws flaws;
    for (const auto& [id, slide] : reached) {
        // One thing that the story has is enough to go on with, so the choice is a flaw only if it
        // has none of them.
        if (!slide->items_choices.empty() && std::ranges::none_of(slide->items_choices, isThere))
            flaws.push_back({QString("на слайде %1 нет ни одной вещи").arg(id), CommonButton});
        const auto targets = SlideWays::TargetsOf(*slide);
        // One living way is enough here as well. With targets 7 and 8 of which only 8 exists, the
        // slide passes; if neither exists, the flaw names 7, the first.
        if (!targets.empty() && std::ranges::none_of(targets, [&](int target) { return reached.contains(target); }))
            flaws.push_back({QString("слайд %1 ведёт на слайд %2, которого нет").arg(id).arg(targets.front()), {}});
    }
    // A chapter whose way breaks off may have no ending for that very reason, so the lack of one
    // is told only if nothing else was found.
    if (ways.FindEndings().empty() && flaws.empty())
        return {{"у серии нет конца", {}}};
    for (const int id : ways.FindCircles())
        flaws.push_back({QString("со слайда %1 читатель возвращается на него же").arg(id), {}});
    return flaws;
}

// Finds people, things and clothes that the slides name and the common bundles lack, since they are older than the
// slides.
Flaws StoryProofreading::CheckParts(const Slides& slides, const Tables& russian) const
{
    using Kind = SlideMistake::Kind;
    // The words are in the genitive, as they follow "нет". Mistakes of kinds that aren't listed
    // here are passed over.
    static const std::map<Kind, QString> words{
        {Kind::LostPerson, "персонажа"}, {Kind::LostItem, "вещи"}, {Kind::LostLook, "наряда или внешности"}};
    const auto table = russian.In ? russian.In->Read(LostPartsTable, AssetKind::Text) : QByteArray();
    if (table.isNull()) // the chapter was built before there was such a table
        return {};
    // A table that can't be parsed counts as empty, and then excuses none of the parts found
    // below.
    const auto lost = Json::Read<std::vector<QString>>(table).value_or(std::vector<QString>());
    // A table that isn't there gives nullopt, while one without records gives an empty map, so the
    // two can be told apart.
    const auto find = [](const auto& records) { return records ? OwnersOf(records) : std::nullopt; };
    const int id = _story.StoryId;
    const auto people = _bundles.GetCharactersDto(id);
    StoryParts parts{.People = find(people),
        .Items = find(_bundles.GetItemsDto(id)),
        .Costumes =
            _story.IsSlicedCharacter ? find(_bundles.GetCompositeCostumesDto(id)) : find(_bundles.GetCostumesDto(id)),
        .HairStyles = find(_bundles.GetHairStylesDto(id)),
        .Appearances = find(_bundles.GetAppearancesDto(id)),
        .Accessories = find(_bundles.GetAccessoriesDto(id)),
        .Makeup = find(_bundles.GetMakeupDto(id))};
    // Relies on OpenStory, which ends the reading unless the people are there and one of them is
    // main. If several are, the last becomes the hero.
    for (const auto& person : *people)
        if (person.main)
            parts.Hero = person.id;
    const SlideWalk walk(slides);
    Flaws flaws;
    for (const auto& record : slides) {
        // BuildSlide has to put its own mistakes somewhere, but they aren't used here. Only what
        // FindLostParts returns counts.
        SlideMistakes others;
        const auto slide = BuildSlide(record, _story.IsSlicedCharacter, walk, others);
        // A part listed in the table is the writer's mistake and doesn't hold the chapter back.
        // Slide 12 with field F and value 5 is looked up as "12 F 5", the form that NameLostPart
        // gives.
        for (const auto& mistake : FindLostParts(*slide, parts))
            if (const auto word = words.find(mistake.What);
                word != words.end() && std::ranges::count(lost, NameLostPart(record.id, mistake)) == 0)
                flaws.push_back(
                    {QString("на слайде %1 нет %2 %3").arg(record.id).arg(word->second, mistake.Value), CommonButton});
    }
    return flaws;
}

template <class T>
Task<T> StoryProofreading::ReadCommonTable(QString name) const
{
    // A table that is missing or can't be parsed gives an empty value. For the titles this means
    // that no picture is missed, for the films that none is there yet.
    const auto table = co_await _bundles.FindAsset(name, AssetKind::Text);
    co_return Json::Read<T>(table ? table.Read() : QByteArray()).value_or(T());
}

Task<Flaws> StoryProofreading::CheckTitleAndFilms(int chapterId, Shared<Slides> slides) const
{
    Flaws flaws;
    if (!FindChapter(_waiting, &ChapterModel::id, chapterId))
        co_return flaws;
    // Only a picture that the content server lacks holds the chapter back. One that was merely left out comes when the
    // common files are built next.
    const auto untitled = co_await ReadCommonTable<std::vector<int>>(LostTitlesTable);
    // The list is asked first, so the picture is loaded only for a chapter that stands in it.
    if (std::ranges::count(untitled, chapterId) > 0 &&
        (co_await _bundles.GetPreviewBackgroundSprite(chapterId)).isNull())
        flaws.push_back({"нет титульной картинки", CommonButton});
    const auto shown = co_await ReadCommonTable<std::map<int, QString>>("video_clips_config");
    // The films are those of many slides, so each is matched by story and by a slide of this
    // chapter before the common table is asked for it.
    for (const auto& film : _films)
        if (film.StoryId == _story.StoryId && std::ranges::count(*slides, film.SlideId, &SlideDto::id) > 0 &&
            !shown.contains(film.SlideId))
            flaws.push_back({QString("нет фильма на слайде %1").arg(film.SlideId), CommonButton});
    co_return flaws;
}

// Finds slides that would show the translation of another text, because texts have moved between ids. A text has moved
// when its old version now stands elsewhere, or its new version stood elsewhere before. Otherwise it was only
// corrected, and keeps its translation.
std::set<int> StoryProofreading::FindMoved(const Slides& slides, const Tables& russian, const Tables& translated)
{
    using Text = std::pair<std::string_view, QString>; // its table and its mark
    // Both sets must be complete before any slide is judged, as a text may have moved to a later
    // one. Say slide 3 went from mark A to B, and slide 4 from B to C: B is both gone and come, so
    // both slides have moved. If slide 3 alone went from A to B, it was only corrected.
    std::set<Text> gone, come;
    std::vector<std::tuple<int, Text, Text>> changed;
    for (const auto& slide : slides)
        SlideTextTables::ForEachText(slide, [&](const SlideTextTables::Place& place, const QString& own) {
            const auto table = place.TableName(), key = QString::number(place.Id);
            // The table is part of the comparison, so equal texts in two different tables aren't
            // taken for one that moved.
            const Text before(place.Table, translated.Texts.Get(table, key, OriginalMarks));
            const Text now(place.Table, MarkOf(place.IsOfAnswer ? own : russian.Texts.Get(table, key, "ru")));
            // A text without a mark can't be compared, and an unchanged one is neither gone nor
            // come.
            if (own.isEmpty() || before.second == TextTables::NoLocalization || before == now)
                return;
            gone.insert(before);
            come.insert(now);
            changed.emplace_back(slide.id, before, now);
        });
    std::set<int> moved;
    for (const auto& [slide, before, now] : changed)
        if (come.contains(before) || gone.contains(now))
            moved.insert(slide);
    return moved;
}

// A translation that was made with fewer switches lacks whole tables, one that is older than the slides lacks lines.
Flaws StoryProofreading::CheckTranslation(
    const Slides& slides, const Tables& russian, const Tables& translated, const QString& button) const
{
    const auto hasTable = [&](const QString& table) {
        return translated.In && !translated.In->Find(table + '_' + translated.Locale, AssetKind::Text).isNull();
    };
    const auto inLanguage = [&](const QString& locale) { return QString("%1 (%2)").arg(button, locale); };
    // Decides which button helps. A translation of version 4 beside Russian slides of version 5
    // has to be made anew. If it has version 6 and still doesn't fit, the Russian chapter is what
    // must be built. Equal versions count as older.
    const bool isOlder = translated.Entry.FolderVersion <= russian.Entry.FolderVersion;
    std::set<QString> tables;
    for (const auto& table : SlideTextTables::Names())
        if (hasTable(table))
            tables.insert(table);
    Flaws flaws;
    const auto check = [&](const SlideTextTables::Place& place, const QString& own, int slide) {
        const auto table = place.TableName(), key = QString::number(place.Id);
        // What is empty in Russian needs no translation.
        if (own.isEmpty() || (!place.IsOfAnswer && russian.Texts.Get(table, key, "ru").isEmpty()))
            return;
        // A whole missing table takes two steps to mend, the switch and then the build. They
        // become two flaws with the same words, which Describe tells once, followed by both helps.
        if (!tables.contains(table))
            for (const auto& help : {SwitchOf(table).Name, inLanguage(translated.Locale)})
                flaws.push_back({SwitchOf(table).Missing, help});
        else if (translated.Texts.Get(table, key, translated.Locale) == TextTables::NoLocalization)
            flaws.push_back(
                {QString("слайд %1 не переведён").arg(slide), inLanguage(isOlder ? translated.Locale : "ru")});
    };
    for (const auto& slide : slides)
        SlideTextTables::ForEachText(
            slide, [&](const auto& place, const QString& own) { check(place, own, slide.id); });
    // These lines do have a translation, so the check above lets them pass.
    for (const int slide : FindMoved(slides, russian, translated))
        flaws.push_back({QString("на слайде %1 был бы перевод другого текста").arg(slide),
            inLanguage(isOlder ? translated.Locale : "ru")});
    return flaws;
}

// The table of things stands for the whole common translation: one bundle that has it in this
// language is enough. A story without any bundle of common translations ends in the flaw below.
Task<Flaws> StoryProofreading::CheckCommonTranslation(QString locale, std::stop_token token)
{
    for (const auto& entry : _story.CommonBundles) {
        if (!Is(entry.ContentType, ContentType::LocalizedText))
            continue;
        const auto tables = co_await Open(entry, {}, token);
        if (tables.In && !tables.In->Find("items_localized_" + locale, AssetKind::Text).isNull())
            co_return Flaws();
    }
    co_return Flaws{{"нет названий вещей и нарядов", TranslationButton.arg(locale)}};
}

Task<> StoryProofreading::FindUntranslated(std::stop_token token)
{
    // The languages are taken from the chapters, so one in which no chapter is translated isn't
    // asked for.
    std::set<QString> locales;
    for (const auto& chapter : _story.ChapterBundles)
        for (const auto& entry : chapter.AssetBundles)
            if (Is(entry.ContentType, ContentType::LocalizedText))
                locales.insert(TranslationOf(entry));
    for (const auto& entry : _story.CommonBundles) {
        if (!Is(entry.ContentType, ContentType::LocalizedText))
            continue;
        const auto tables = co_await Open(entry, {}, token);
        for (const auto& locale : tables.In ? locales : std::set<QString>())
            co_await FindUntranslated(tables.In, locale, token);
    }
}

Task<> StoryProofreading::FindUntranslated(Shared<Bundle> translation, QString locale, std::stop_token token)
{
    TextTables texts;
    // English stands in for a missing text in other languages. For "de" a name found in either
    // "de" or "en" is fine, for "en" only its own counts.
    const auto languages = locale == "en" ? QStringList{locale} : QStringList{locale, "en"}; // else it is in Russian
    const QString marks = locale + '_' + OriginalMarks;
    co_await texts.Load(translation, NamesOfTablesInBundles(), languages + QStringList{marks}, token);
    const auto isIn = [&](const QString& language, const QString& table, int record) {
        return texts.Get(table, QString::number(record), language) != TextTables::NoLocalization;
    };
    const int id = _story.StoryId;
    // `content` is the writer's table, from which the others are made.
    const auto check = [&]<class T>(const char* content, const Records<T>& records) {
        const auto& tables = TablesInBundles<T>;
        Flaws flaws;
        for (const auto& [table, text] : tables)
            for (const auto& record : records ? *records : std::vector<T>())
                if (!(record.*text).trimmed().isEmpty() &&
                    std::ranges::none_of(languages, [&](const auto& one) { return isIn(one, table, record.id); }))
                    flaws.push_back({"«" + record.*tables.front().Text + "»",
                        isIn(marks, table, record.id) ? QString() : TranslationButton.arg(locale)});
        // The key names the writer's table, the story and the language, as in "Items/7 (de)". It
        // is made only if there are flaws.
        if (!flaws.empty())
            Append(_proof.Untranslated[QString("%1/%2 (%3)").arg(content).arg(id).arg(locale)], flaws);
    };
    if (_story.IsSlicedCharacter)
        check("outfits", _bundles.GetCompositeCostumesDto(id));
    else
        check("Costumes", _bundles.GetCostumesDto(id));
    check("Hairstyles", _bundles.GetHairStylesDto(id));
    check("Appearance", _bundles.GetAppearancesDto(id));
    check("Makeups", _bundles.GetMakeupDto(id));
    check("Accessories", _bundles.GetAccessoriesDto(id));
    check("Items", _bundles.GetItemsDto(id));
    auto articles = _bundles.GetGlossaryArticles(id);
    if (articles) {
        // Articles that are switched off are left out. The records are shared with the game, so a
        // copy is thinned out and not the list itself.
        auto open = *articles;
        std::erase_if(open, [](const GlossaryArticleDto& article) { return !article.enable; });
        articles = std::make_shared<const std::vector<GlossaryArticleDto>>(std::move(open));
    }
    check("GlossaryArticles", articles);
}

} // namespace Code
