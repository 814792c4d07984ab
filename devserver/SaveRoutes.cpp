#include "devserver/Offers.h"
#include "devserver/Routes.h"

namespace Code::Devserver {

namespace {

constexpr int MostSlots = StorySaves::MostOwn + 1; // with the subscribers' one

int SlotNumber(const ServerCall& call, const char* name)
{
    const int slot = call.Int(name);
    if (slot < 0 || slot > MostSlots)
        throw Refusal(400, QString("\"%1\" can't be %2").arg(name).arg(slot));
    return slot;
}

int SlotsCount(const ServerCall& call, int story)
{
    return call.player.stories.at(story).ownSlots + call.server.HasPremium(call.player);
}

bool IsDone(const Json::Value& chapter)
{
    return chapter["done"].Bool();
}

int CountCompleted(const Slot& slot)
{
    return std::ranges::count_if(slot.chapters, [](const auto& chapter) { return IsDone(chapter.second); });
}

Json::Value ChapterProgress(int id, const Json::Value& chapter)
{
    const auto lastSlide = Json::Read<Json::Value>(chapter["gameData"].Text()).value_or(nullptr)["LastSlideId"];
    return Json::Value::Object({{"chapterID", id}, {"slideID", lastSlide}, {"done", IsDone(chapter)}});
}

Json::Value StoryProgress(const ServerCall& call, int story, const StorySaves& saves, const Slot& slot)
{
    auto chapters = Json::Value::Object();
    for (const auto& [id, chapter] : slot.chapters)
        chapters.Set(QString::number(id), ChapterProgress(id, chapter));
    return Json::Value::Object({
        {"storyID", story},
        {"slotsCount", SlotsCount(call, story)},
        {"activeSlot", saves.activeSlot},
        {"chaptersCompleted", CountCompleted(slot)},
        {"chaptersTotal", call.server.content.CountChapters(story)},
        {"maxChapter", slot.mostCompleted},
        {"chapters", chapters},
        {"done", slot.story["done"].Bool()},
    });
}

Json::Value GetProgress(ServerCall& call)
{
    std::map<int, Json::Value> bySlot;
    for (const auto& [story, saves] : call.server.Told(call.player).stories)
        for (const auto& [index, slot] : saves.saved)
            bySlot[index].Set(QString::number(story), StoryProgress(call, story, saves, slot));

    auto all = Json::Value::Object();
    for (const auto& [index, stories] : bySlot)
        all.Set(QString::number(index), Json::Value::Object({{"stories", stories},
                                            {"slotsPrice", ToJson(StorySaves::SlotPrices)}, {"saveSlot", index}}));
    return Json::Value::Object({{"slots", all}});
}

Json::Value GetGameData(ServerCall& call)
{
    return Json::Value::Object(
        {{"gameData", call.server.Told(call.player).gameData}, {"appMetrica", call.player.appMetrica}});
}

Json::Value SaveGameData(ServerCall& call)
{
    call.ObjectInText("gameData");
    call.server.WillChange(call.player);
    call.player.gameData = call.Text("gameData");
    return nullptr;
}

const Slot* FindSlot(const ServerCall& call, const Player& player)
{
    const auto saves = player.stories.find(call.IntInPath("story"));
    if (saves == player.stories.end())
        return nullptr;
    const auto slot = saves->second.saved.find(call.IntInPath("slot"));
    return slot == saves->second.saved.end() ? nullptr : &slot->second;
}

Json::Value LoadStory(ServerCall& call)
{
    const auto* const slot = FindSlot(call, call.server.Told(call.player));
    return slot ? slot->story : nullptr;
}

Json::Value SaveStory(ServerCall& call)
{
    call.Int("progress");
    call.Bool("done");
    call.ObjectInText("gameData");
    const int slot = SlotNumber(call, "saveSlot"), active = SlotNumber(call, "activeSlot");
    const int story = call.Int("storyId");
    call.server.WillChange(call.player);
    auto& saves = call.player.stories[story];
    saves.activeSlot = active;
    saves.saved[slot].story = call.Body();
    return nullptr;
}

Json::Value CopyStory(ServerCall& call)
{
    const int from = SlotNumber(call, "saveSlotOld"), to = SlotNumber(call, "saveSlotNew");
    auto& saved = call.player.stories[call.Int("storyID")].saved;
    if (!saved.contains(from))
        throw Refusal(409, "there is nothing in this slot");
    saved[to] = saved[from];
    return nullptr;
}

// Slot 0 is where subscribers' second saves once lay.
Json::Value MoveOldSlots(ServerCall& call)
{
    for (auto story = call.player.stories.begin(); story != call.player.stories.end(); ++story) {
        auto& saves = story.value();
        auto old = saves.saved.extract(0);
        if (old.empty())
            continue;
        old.key() = saves.saved.empty() ? 1 : saves.saved.rbegin()->first + 1;
        saves.ownSlots = std::max(saves.ownSlots, old.key());
        saves.saved.insert(std::move(old));
    }
    return nullptr;
}

Json::Value BuySlot(ServerCall& call)
{
    auto& saves = call.player.stories[call.Int("storyId")];
    if (saves.ownSlots >= StorySaves::MostOwn)
        throw Refusal(409, "there are no more slots to buy");
    const int price = StorySaves::SlotPrices[saves.ownSlots - 1];
    if (call.player.balance.donuts < price) {
        OfferForLack(call.server, call.player);
        throw Refusal(402, QString("the slot costs %1 donuts").arg(price));
    }
    call.player.balance.donuts -= price;
    ++saves.ownSlots;
    return nullptr;
}

Json::Value LoadLastChapter(ServerCall& call)
{
    const auto* const slot = FindSlot(call, call.server.Told(call.player));
    return slot && !slot->chapters.empty() ? slot->chapters.back().second : nullptr;
}

Json::Value LoadChapter(ServerCall& call)
{
    const auto* const slot = FindSlot(call, call.server.Told(call.player));
    const int id = call.IntInPath("chapter");
    return slot && slot->chapters.contains(id) ? slot->chapters.at(id) : nullptr;
}

Json::Value SaveChapter(ServerCall& call)
{
    for (const auto* const number : {"chapterNumber", "progress"})
        call.Int(number);
    call.Bool("done");
    call.Bool("dontReset");
    if (!call.ObjectInText("gameData")["LastSlideId"].IsInteger())
        throw Refusal(400, "\"gameData\" has to hold a whole number \"LastSlideId\"");
    const int story = call.Int("storyID"), chapter = call.Int("chapterID"), index = SlotNumber(call, "saveSlot");
    call.server.WillChange(call.player);
    auto& slot = call.player.stories[story].saved[index];
    if (slot.chapters.empty())
        OfferForStory(call.server, call.player, story);
    if (!slot.chapters.contains(chapter))
        call.server.TakeCoffee(call.player);
    slot.chapters[chapter] = call.Body();
    slot.mostCompleted = std::max(slot.mostCompleted, CountCompleted(slot));
    call.player.lastBonus = {}; // the chapter was read once more
    return nullptr;
}

Json::Value ResetChapter(ServerCall& call)
{
    const int order = call.IntInPath("order");
    const auto* const slot = FindSlot(call, call.player);
    if (!slot)
        return nullptr;
    OrderedMap<int, Json::Value> kept;
    for (const auto& [id, chapter] : slot->chapters)
        if (chapter["chapterNumber"].Int() < order)
            kept[id] = chapter;
    call.server.WillChange(call.player);
    call.player.stories[call.IntInPath("story")].saved[call.IntInPath("slot")].chapters = std::move(kept);
    return nullptr;
}

constexpr Route SaveList[] = {
    {"GET", "user/stories_progress_all_slots", GetProgress},
    {"GET", "user/get", GetGameData},
    {"POST", "user/save", SaveGameData},
    {"GET", "user/load_story/{story}/{slot}", LoadStory},
    {"POST", "user/save_story", SaveStory},
    {"POST", "user/copy_story", CopyStory},
    {"POST", "user/migrate_fake_premium_slot", MoveOldSlots},
    {"POST", "user/buy_save_slot", BuySlot},
    {"GET", "user/load_chapter/{story}/{slot}", LoadLastChapter},
    {"GET", "user/load_chapter_by_id/{story}/{chapter}/{slot}", LoadChapter},
    {"POST", "user/save_chapter/", SaveChapter},
    {"GET", "user/reset_chapter/{story}/{order}/{slot}", ResetChapter},
};

} // namespace

constinit const std::span<const Route> SaveRoutes = SaveList;

} // namespace Code::Devserver
