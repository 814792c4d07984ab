#include "devserver/Years.h"

#include "devserver/Goods.h"

#include <ranges>

namespace Code::Devserver {

namespace {

using Json::Value;

constexpr Moment DayLength = 86'400'000;
constexpr std::array HeroNames{"", "Вера", "Нина", "Саша"};

// A kind of clothes: its table, the flag of stories that have it, and what it is called in the data of all stories, in
// a save and in what was worn in a chapter.
struct Kind
{
    const char *table, *flag;
    const char *ownedByHero, *ownedByOthers, *worn, *owned;
    const char* inSave;
    const char *ofHero, *ofOthers;
};
constexpr Kind KindsOfClothes[] = {
    {"outfits", "new_wardrobe", "savedCostumes", "savedCharactersCostumes", "CurrentCostumeId", "IncludedCostumes",
        "currentCostumeId", "CostumeId", "CharactersCostumes"},
    {"Costumes", "migrated_from_legacy_height", "savedCostumes", "savedCharactersCostumes", "CurrentCostumeId",
        "IncludedCostumes", "currentCostumeId", "CostumeId", "CharactersCostumes"},
    {"Hairstyles", "new_wardrobe", "savedHairStyles", "savedCharactersHairStyles", "CurrentCostumeId",
        "IncludedCostumes", "currentHairStylesId", "HairStyleId", "CharactersHairStyles"},
    {"Accessories", "supports_accessories", "savedAccessories", "savedCharactersAccessories", "CurrentId", "Included",
        "currentAccessoryId", "AccessoryId", "CharactersAccessories"},
    {"Appearance", "has_choice_appearance", "savedAppearances", "savedCharactersAppearances", "CurrentId", "Included",
        "currentAppearanceId", "AppearanceId", "CharactersAppearances"},
    {"Makeups", "supports_makeup", "savedMakeup", "savedCharactersMakeup", "CurrentId", "Included", "currentMakeupId",
        "MakeupId", "CharactersMakeup"},
};

struct Chapter
{
    int id = 0, order = 0;
    std::map<int, Value> slides{}; // none before it is out

    bool IsOut() const { return !slides.empty(); }
};

struct Clothes
{
    const Kind& kind;
    int person = 0;         // 0: the hero
    std::vector<int> ids{}; // what they begin in, and what they may have put on since
};

struct Story
{
    int id = 0;
    bool canRenameHero = false;
    std::vector<Chapter> chapters{};
    std::vector<Clothes> clothes{};
};

// Clothes, answers and ways that are there for everybody.
bool IsFree(const Value& one)
{
    const auto asks = [](const Json::Member& member) {
        return member.first.endsWith("conditions") && member.second.Count() > 0;
    };
    return one["price"].Int() == 0 && std::ranges::none_of(one.Members(), asks);
}

std::vector<int> FindClothes(const Value& table, const Value& person)
{
    if (const int appearance = person["default_appearance"].Int(); FindById(table, appearance))
        return {appearance};
    std::vector<int> ids;
    for (const auto& one : table.Items())
        if (one["character"] == person["id"] && IsFree(one))
            ids.insert(one["main"].Bool() ? ids.begin() : ids.end(), one["id"].Int());
    return ids;
}

Story ReadStory(const ContentFiles& content, const Value& record)
{
    Story story{record["id"].Int(), record["can_change_hero_name"].Bool()};
    const auto read = [&](const char* table, int id) { return content.Read(QString("%1/%2").arg(table).arg(id)); };
    const auto chapters = read("Chapters", story.id), people = read("Characters", story.id);
    for (const auto& one : chapters.Items()) {
        auto& chapter = story.chapters.emplace_back(one["id"].Int(), one["order"].Int());
        if (one["enabled"].Bool()) {
            const auto slides = read("Slides", chapter.id);
            for (const auto& slide : slides.Items())
                chapter.slides[slide["id"].Int()] = slide;
        }
    }
    std::ranges::sort(story.chapters, {}, &Chapter::order);
    for (const auto& kind :
        KindsOfClothes | std::views::filter([&](const Kind& one) { return record[one.flag].Bool(); }))
    {
        const auto table = read(kind.table, story.id);
        for (const auto& person : people.Items())
            if (person["main"].Bool() || person["supports_wardrobe"].Bool())
                if (auto ids = FindClothes(table, person); !ids.empty())
                    story.clothes.push_back({kind, person["main"].Bool() ? 0 : person["id"].Int(), std::move(ids)});
    }
    return story;
}

// Reads a chapter to its end, or until so many answers were given, and returns the slide. Each slot has answers of its
// own.
int ReadChapter(const Chapter& chapter, int slot, int answers, Value& points)
{
    const auto change = [&](const Value& changes) {
        for (const auto& one : changes.Items()) {
            auto& known = points.Edit(one["charId"].Text());
            const int before = one["operation"].Text() == "set" ? 0 : known["Points"].Int();
            known = Value::Object(
                {{"CharId", one["charId"]}, {"CharName", one["charName"]}, {"Points", before + one["points"].Int()}});
        }
    };
    int last = 0;
    for (auto slide = chapter.slides.begin(); slide != chapter.slides.end();) {
        last = slide->first;
        const auto& choices = slide->second["choices"];
        const bool isQuestion = choices.Count() > 0;
        std::vector<const Value*> ways;
        for (const auto& way : (isQuestion ? choices : slide->second["childs"]).Items())
            if (IsFree(way))
                ways.push_back(&way);
        if (ways.empty() || answers == 0)
            break;
        const auto& way = *ways[isQuestion ? slot % ways.size() : 0];
        change(isQuestion ? way["relationChanges"] : slide->second["slide_characters"]);
        slide = chapter.slides.find(way[isQuestion ? "slide" : "id"].Int());
        answers -= isQuestion;
    }
    return last;
}

// Ids as saves have them: the first and the last of each unbroken row.
Value Rows(const auto& ids)
{
    std::vector<Value> rows;
    for (const int id : ids)
        if (!rows.empty() && rows.back().Int() == id - 1)
            rows.back() = id;
        else
            rows.insert(rows.end(), {id, id});
    return Value::Array(std::move(rows));
}
Value SlidesOf(const Chapter& chapter)
{
    return Rows(chapter.slides | std::views::keys);
}

QString ToText(const Value& data)
{
    return QString::fromUtf8(Json::Write(data));
}

// So many chapters are read, the last one to its end or amid it.
void SaveChapters(const Story& story, int index, int count, bool isDone, Moment begunAt, Slot& slot)
{
    std::vector<int> ahead;
    for (const auto& chapter : story.chapters | std::views::drop(1))
        if (chapter.IsOut())
            ahead.push_back(chapter.id);
    auto points = Value::Object(), notes = Value::Array();
    for (int i = 0; i < count; ++i) {
        const auto& chapter = story.chapters[i];
        const auto& next = i + 1 < int(story.chapters.size()) ? story.chapters[i + 1] : Chapter();
        const bool isRead = i + 1 < count || isDone;
        const int last = ReadChapter(chapter, index, isRead ? 1000 : 2, points);
        const auto passed =
            Rows(std::ranges::subrange(chapter.slides.begin(), chapter.slides.find(last)) | std::views::keys);
        notes.Add(Value::Object({{"Id", chapter.id}, {"Number", chapter.order}, {"Paid", SlidesOf(chapter)},
            {"Read", isRead ? SlidesOf(chapter) : Value::Array()}, {"Passed", isRead ? Value::Array() : passed}}));
        const auto data = Value::Object({{"RelationProgress", points}, {"LastSlideId", last}, {"Version", nullptr},
            {"Order", chapter.order}, {"NextChapterId", next.id}, {"NextSlides", SlidesOf(next)},
            {"Ahead", Rows(ahead)}, {"Notes", notes}, {"Left", Json::Value::Array()}, {"Finished", nullptr},
            {"PartBegan", nullptr}, {"BegunAt", begunAt + i}, {"AreNumbersShared", false},
            {"Looks", Value::Object({{"Brought", Value::Object()}, {"Set", Value::Object()}})},
            {"Turned", Value::Object()}});
        slot.chapters[chapter.id] = Value::Object(
            {{"storyID", story.id}, {"chapterID", chapter.id}, {"chapterNumber", chapter.order}, {"progress", 1},
                {"saveSlot", index}, {"gameData", ToText(data)}, {"done", isRead}, {"dontReset", true}});
        slot.mostCompleted += isRead;
    }
}

// In each slot everybody wears something else, from the first chapter on.
void SaveStory(const Story& story, int index, int active, Moment begunAt, Slot& slot)
{
    auto nothing = Value::Object(), others = Value::Object(), inChapter = Value::Object();
    for (const auto& kind : KindsOfClothes) {
        nothing.Set(kind.inSave, 0);
        inChapter.Set(kind.ofHero, 0).Set(kind.ofOthers, Value::Object());
    }
    auto hero = nothing;
    for (const auto& [kind, person, ids] : story.clothes) {
        const int id = ids[index % ids.size()];
        const auto name = QString::number(person);
        if (person == 0) {
            hero.Set(kind.inSave, id);
            inChapter.Set(kind.ofHero, id);
        } else {
            if (!others.Has(name))
                others.Set(name, nothing);
            others.Edit(name).Set(kind.inSave, id);
            inChapter.Edit(kind.ofOthers).Set(name, id);
        }
    }
    auto inChapters = Value::Object();
    for (const auto& [_, chapter] : slot.chapters)
        inChapters.Set(chapter["chapterNumber"].Text(), inChapter);

    auto data = Value::Object({{"version", "3.0"},
        {"heroName", story.canRenameHero ? HeroNames[index % HeroNames.size()] : ""},
        {"slotMetaData", Value::Object({{"Name", nullptr}, {"Description", nullptr}, {"IsOpen", true},
                             {"ViewState", int(index == active)}, {"ChosenAt", begunAt}})},
        {"statsCostumes", Value::Object({{"DataByChapters", nullptr}})},
        {"chaptersEquippedItems", Value::Object({{"Data", Value::Object({{QString::number(story.id), inChapters}})}})},
        {"wardrobeCharactersOrder", Value::Array()},
        {"wardrobeCharactersData", Value::Object({{"wardrobeCharactersData", others}})}});
    for (const auto& [name, id] : hero.Members())
        data.Set(name, id);
    slot.story = Value::Object({{"storyId", story.id}, {"saveSlot", index}, {"activeSlot", active}, {"progress", 1},
        {"gameData", ToText(data)}, {"done", false}});
}

// What is owned counts in all of a story's slots.
void OwnClothes(const Story& story, int active, Value& gameData)
{
    const auto storyName = QString::number(story.id), chapter = QString::number(story.chapters.front().id);
    for (const auto& [kind, person, ids] : story.clothes) {
        auto& record = person == 0 ? gameData.Edit(kind.ownedByHero).Edit(storyName)
                                   : gameData.Edit(kind.ownedByOthers).Edit(storyName).Edit(QString::number(person));
        if (!record.IsNull())
            continue;
        record.Set(kind.worn, ids[active % ids.size()]);
        record.Set(kind.owned, Value::Object({{chapter, Value::Array({ids.begin(), ids.end()})}}));
        if (kind.owned == std::string_view("Included"))
            record.Set("Purchased", nullptr);
    }
}

} // namespace

void AddSaves(const Backend& server, Player& player, int count)
{
    const auto isEmpty = [&](int story, int slot) {
        const auto known = player.stories.find(story);
        return known == player.stories.end() || !known->second.saved.contains(slot);
    };
    const auto catalogue = server.content.Read("Stories");
    std::vector<std::pair<Value, std::vector<int>>> begun; // stories and their slots
    for (const auto& story : catalogue.Items())
        if (story["enabled"].Bool() && server.content.CountChapters(story["id"].Int()) > 0)
            begun.push_back({story, {}});
    int left = count;
    for (int slot = 1; slot <= StorySaves::MostOwn; ++slot)
        for (auto& [story, slots_] : begun)
            if (left > 0 && isEmpty(story["id"].Int(), slot))
                slots_.push_back(slot), --left;
    if (left > 0)
        throw Refusal(400, QString("the content's stories have room for %1 more saves").arg(count - left));

    auto gameData = Json::Read<Value>(player.gameData).value_or(nullptr);
    gameData.Edit("chaptersEquippedItems").Edit("Data").EditMembers();
    gameData.Edit("storyFlags").EditMembers();
    for (const auto& kind : KindsOfClothes)
        gameData.Edit(kind.ownedByHero).EditMembers(), gameData.Edit(kind.ownedByOthers).EditMembers();
    for (const auto& [record, slots_] : begun) {
        if (slots_.empty())
            continue;
        const auto story = ReadStory(server.content, record);
        const int chapters = int(std::ranges::count_if(story.chapters, &Chapter::IsOut));
        auto& saves = player.stories[story.id];
        if (saves.saved.empty())
            saves.activeSlot = slots_.back();
        for (const int index : slots_) {
            const auto begunAt = server.Now() - (count - left) * DayLength;
            const int half = left++ % (2 * chapters);
            auto& slot = saves.saved[index];
            SaveChapters(story, index, half / 2 + 1, half % 2 == 1, begunAt, slot);
            SaveStory(story, index, saves.activeSlot, begunAt, slot);
            auto& flags = gameData.Edit("storyFlags").Edit(QString::number(story.id));
            flags.Set("ChoosesHintsEnabled", true).Edit("PlayedAt").Set(QString::number(index), begunAt);
        }
        saves.ownSlots = std::max(saves.ownSlots, int(saves.saved.size()));
        OwnClothes(story, saves.activeSlot, gameData);
    }
    player.gameData = ToText(gameData);

    const auto outfits = server.content.Read("WardrobeEntities");
    bool isBought = false;
    for (const auto& outfit : outfits.Items()) // every second one, so that the shop has something left
        if (const int id = outfit["id"].Int(); player.stories.contains(outfit["story"].Int()))
            if (isBought = !isBought; isBought && !Contains(player.outfits, id))
                GiveOutfit(server, player, id);
}

void AddLetters(const Backend& server, Player& player, int count)
{
    std::erase_if(player.mail, [&](const Letter& letter) { return letter.id <= count; });
    for (int id = 1; id <= count; ++id) {
        const int daysAgo = count - id;
        const bool isNew = daysAgo < 3 || daysAgo % 10 == 0;
        player.mail.push_back({id, isNew ? 1 : 2, DateOf(server.Now() - daysAgo * DayLength)});
    }
}

} // namespace Code::Devserver
