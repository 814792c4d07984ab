#include "save/ChapterSaves.h"
#include "tests/save/RandomPlay.h"
#include "tests/support/Setting.h"

#include <ranges>
#include <span>

using namespace Code;

namespace {

constexpr int SlidesInChapter = 12;
constexpr Seconds Tick = 250ms;
constexpr int OwnSlots = 2;
constexpr int Friend = 5;                       // the character whose points are earned
constexpr int Admirer = 6, PointsForLooks = 10; // which each costume brings once

// Between a reading and the write that builds on it another device may write too, and what it wrote just before that
// reading wasn't told yet.
constexpr Seconds Moment = 14s;

// Every fourth slide is reached by a choice that earns points.
struct Place
{
    int chapter = 1;
    int slide = 0;

    friend auto operator<=>(const Place&, const Place&) = default;
    friend std::ostream& operator<<(std::ostream& to, const Place& place)
    {
        return to << "chapter " << place.chapter << " slide " << place.slide;
    }
};

using Device = SaveWorld::Device;

const auto AllSlots = std::views::iota(1, ISlotsService::MAX_SLOTS + 1);

// Something of which the last change counts. What a device couldn't send is known to it alone, and may still come. Of
// what two devices have written in the same moment either may stay.
class Remembered
{
public:
    explicit Remembered(const QString& first) : _changes{{.value = first, .isSent = true}} {}

    void Change(const Device& device, const QString& value)
    {
        _changes.push_back({.device = &device, .value = value, .time = Now()});
    }
    void MayChange(const QString& value) { _changes.push_back({.value = value, .time = Now()}); }
    void IsSent(const QString& value)
    {
        auto& change = *std::ranges::find(std::views::reverse(_changes), value, &One::value);
        change.isContested = change.time <= _lastClash;
        change.isSent = !change.isContested;
        change.sentAt = Now();
        for (auto& later : std::span(&change + 1, &_changes.back() + 1)) // an old one may have come over them
            later.isSent = false;
    }
    // What another device has changed since the reset began may have come before it, or after.
    void IsReset(const QString& value)
    {
        IsSent(value);
        if (_changes.back().value != value)
            MayChange(value);
    }
    // What couldn't be sent before comes with whatever the device writes next.
    void IsWrittenBy(const Device& device)
    {
        for (auto& change : _changes)
            if (change.device == &device && !change.isSent)
                change.sentAt = Now();
    }
    // What was chosen in pages that count no more goes with them, unless the server has it.
    void IsVoid(const Device& device)
    {
        for (auto& change : _changes)
            change.isContested |= change.device == &device && !change.isSent;
    }
    void Clash()
    {
        _lastClash = Now();
        for (auto& change : _changes)
            if (std::max(change.time, change.sentAt) > Now() - Moment)
                change.isContested = true, change.isSent = false;
    }
    // For a device that has asked then.
    std::set<QString> Expected(const Device& device, Seconds askedAt) const
    {
        std::set<QString> values;
        bool isOld = false;
        for (const auto& change : std::views::reverse(_changes)) {
            const bool isSent = change.isSent && change.sentAt < askedAt - Moment;
            if (!isOld || !isSent)
                values.insert(change.value);
            isOld = isOld || isSent || (change.device == &device && !change.isContested);
        }
        return values;
    }

private:
    static Seconds Now() { return FrameLoop::Current().RealTime(); }

    struct One
    {
        const Device* device = nullptr;
        QString value{};
        bool isSent = false, isContested = false;
        Seconds time{-Moment}, sentAt{-Moment};
    };
    std::vector<One> _changes;
    Seconds _lastClash{-Moment};
};

// What must be there of one save slot.
struct SlotBook
{
    // The way since a device opened the story.
    struct Way
    {
        std::vector<std::pair<Seconds, Place>> places{};
        bool isOld = true; // another device has saved since

        void LoseFrom(Seconds time)
        {
            while (places.size() > 1 && places.back().first > time)
                places.pop_back();
        }
    };
    std::vector<std::pair<Seconds, Place>> onServer{{}};
    std::set<std::pair<Place, int>> states{{Place(), 0}}; // wherever somebody was, with the points they had there
    const Device* restartedOn = nullptr;                  // and nothing was read since
    Place restartedFrom{};
    std::set<const Device*> restarting{}; // also when it was cut off: both outcomes are fine
    // Since a restart, until they open the story where the server has it. What they couldn't send before is void, but
    // is shown as long as the server is too slow to tell so.
    std::set<const Device*> behind{};
    std::map<const Device*, Way> ways{};
    Remembered name{""}, costume{"0"};
    // The costumes that have brought points, and when the server has confirmed them.
    std::map<int, std::optional<Seconds>> admired{};

    // The least that counts for whoever asked then.
    Place Told(Seconds askedAt) const
    {
        const auto since = askedAt - Moment;
        auto least = onServer.back().second;
        for (auto known = onServer.rbegin(); known != onServer.rend(); ++known) {
            least = std::min(least, known->second);
            if (known->first < since)
                break;
        }
        return least;
    }
    // A chapter begins with the points with which the last one ended.
    bool HasBeen(Place place, int points) const
    {
        return states.contains({place, points}) ||
               (place.slide == 0 && states.contains({{place.chapter - 1, SlidesInChapter}, points}));
    }
};

struct Person
{
    QString name;
    int firstItem;
    std::map<StorySlot, SlotBook> slotBooks{};
    std::map<int, std::map<int, Seconds>> activeUntil{}; // by story and slot: when the server forgot the choice
    std::map<int, std::map<int, Seconds>> items{};       // by story: when the server has confirmed them
    std::map<std::pair<const Device*, int>, std::set<int>> unsentItems{};
    std::map<QString, std::map<const Device*, Seconds>> writes{}; // the last ones of each document
    std::map<QString, Seconds> clashes{};                         // of two devices, by document
    std::map<int, int> purchases{};                               // of slots, by story: how often one was asked for
};

// By which two devices can get in each other's way.
QString ChapterSaves(StorySlot slot)
{
    return QString("user/save_chapter %1 %2").arg(slot.StoryId).arg(slot.Index);
}
QString DocumentOf(const RequestData& call)
{
    const auto body = Json::Read<Json::Value>(call.RawData).value_or(nullptr);
    const auto path = call.Url.section('/', 4);
    const auto name = [&](const char* story) {
        return path.section('/', 0, 1) + QString(" %1 %2").arg(body[story].Int()).arg(body["saveSlot"].Int());
    };
    if (path.startsWith("user/reset_chapter"))
        return QString("user/save_chapter %1 %2").arg(path.section('/', 2, 2), path.section('/', 4, 4));
    return path.startsWith("user/save_chapter") ? name("storyID")
           : path.startsWith("user/save_story") ? name("storyId")
                                                : path;
}

int PointsWith(const ChapterGameData& data, int character)
{
    const auto points = data.RelationProgress->find(character);
    return points == data.RelationProgress->end() ? 0 : points->second.Points;
}

bool IsBegunOnServer(const Devserver::Player& player, int storyId, int slot)
{
    const auto story = player.stories.find(storyId);
    return story != player.stories.end() && story->second.saved.contains(slot) &&
           !story->second.saved.at(slot).chapters.empty();
}

bool IsDoneOnServer(const Devserver::Player& player, int storyId, int slot)
{
    return IsBegunOnServer(player, storyId, slot) &&
           player.stories.at(storyId).saved.at(slot).chapters.back().second["done"].Bool();
}

// The last place that is saved there, and the points.
std::pair<Place, int> StateOnServer(const Devserver::Player& player, int storyId, int slot, int character = Friend)
{
    if (!IsBegunOnServer(player, storyId, slot))
        return {};
    const auto& last = player.stories.at(storyId).saved.at(slot).chapters.back().second;
    const auto data = *Json::Read<ChapterGameData>(last["gameData"].Text());
    return {{last["chapterNumber"].Int(), data.LastSlideId}, PointsWith(data, character)};
}

StoryGameData StoryOnServer(const Devserver::Player& player, StorySlot slot)
{
    const auto story = player.stories.find(slot.StoryId);
    if (story == player.stories.end() || !story->second.saved.contains(slot.Index))
        return {};
    const auto& save = story->second.saved.at(slot.Index).story;
    return Json::Read<StoryGameData>(save["gameData"].Text()).value_or(StoryGameData());
}

// By slot: when the player last changed to it.
std::map<int, qint64> TimesOnServer(const Devserver::Player& player, int storyId)
{
    const auto data = Json::Read<UserGameData>(player.gameData).value_or(UserGameData());
    const auto flags = data.storyFlags.find(storyId);
    return flags == data.storyFlags.end() ? std::map<int, qint64>() : flags->second->PlayedAt;
}

std::set<int> ItemsOf(const std::optional<CostumesSaveData>& costumes)
{
    std::set<int> items;
    if (costumes && costumes->IncludedCostumes)
        for (const auto& [_, ids] : *costumes->IncludedCostumes)
            items.insert(ids.begin(), ids.end());
    return items;
}

std::set<int> ItemsOnServer(const Devserver::Player& player, int storyId)
{
    const auto data = Json::Read<UserGameData>(player.gameData).value_or(UserGameData());
    return data.savedCostumes.contains(storyId) ? ItemsOf(data.savedCostumes.at(storyId)) : std::set<int>();
}

// What a chapter that is begun again starts in. Of what two devices have written in the same moment a chapter may lack.
int WornBefore(const OrderedMap<int, ChapterEquippedItems>& chapters, int chapter)
{
    while (--chapter > 0)
        if (chapters.contains(chapter))
            return chapters.at(chapter).CostumeId;
    return 0;
}

// Two people with an account each, who share two devices and often play on both at once. They read, choose, dress and
// name their heroes, leave and restart stories and change slots at any moment, subscribe and stop doing so, while the
// server fails, hangs, dies and is slow to tell of what it has, their logins expire, and their games are killed. Beside
// them is kept what must be there whenever they open a story.
class Players : RandomPlay, public SaveWorld
{
public:
    explicit Players(unsigned seed) : RandomPlay(seed)
    {
        server.fate = [this](const RequestData& call) {
            fate = FateOf(call);
            Note(*deviceOf.at(server.sender))
                << std::array{"", "LOST ", "SILENT ", "ANSWER LOST ", "LATE ", "EXPIRED "}[int(fate)]
                << call.Url.section('/', 4).toStdString() << ' ' << call.RawData.toStdString();
            const auto sender = deviceOf.at(server.sender);
            (fate == Fate::Answered ? heardAt : unheardAt)[{sender, call.Url.section('/', 4)}] = loop.RealTime();
            // Its device can't tell what never arrived from what did.
            if ((fate == Fate::Lost || fate == Fate::Silent) && call.Url.contains("save_story"))
                NoteWrite(*sender, *std::ranges::find(people, sender->run->account.UserId.Value(), &Person::name),
                    DocumentOf(call));
            return fate;
        };
        server.onChange = [this](const RequestData& call, const auto& before, const auto& after) {
            SCOPED_TRACE((call.Url + ' ' + call.RawData).toStdString());
            if (fate == Fate::Answered)
                answers[{deviceOf.at(server.sender), DocumentOf(call)}] = after;
            CheckServer(call, before, after);
        };
        server.onAnswer = [this](const void* queue) { UseClockOf(*deviceOf.at(queue)); };
        tablet.ahead = Seconds((Pick(3) - 1) * 2h);
        server.backend.lag = std::array{0s, 1s, 2s}[Pick(3)];
        server.wayBack = std::array{0s, 0s, 4s}[Pick(3)];
        for (const auto& person : people)
            for (const int story : Stories)
                server.PlayerOf(person.name).stories[story].ownSlots = OwnSlots;
    }
    ~Players() { Close(); }

    void Play(int sittings)
    {
        for (int i = 0; i < sittings; ++i) {
            const int device = Pick(2);
            std::vector evening{Sit(devices[device], people[Pick(2)])};
            if (Happens(0.5))
                evening.push_back(Sit(devices[1 - device], people[Pick(2)]));
            LetPass(WhenAll(std::move(evening)));
        }
        storm = Calm;
        isPeace = true;
        TellOfSubscriptions(1);
        for (auto& device : devices)
            for (auto& person : people)
                LetPass(Sit(device, person));
        for (const auto& person : people)
            for (const auto& [where, items] : person.unsentItems)
                EXPECT_TRUE(std::ranges::includes(ItemsOnServer(server.PlayerOf(person.name), where.second), items))
                    << person.name.toStdString() << testing::PrintToString(items);
    }

private:
    struct OpenStory
    {
        StorySlot slot{};
        Place place{};
        int points = 0;
        std::shared_ptr<bool> isVoid = std::make_shared<bool>(false); // read on elsewhere: it has to be opened anew
    };
    // Since a device has opened the menu.
    struct Visit
    {
        Seconds since{};
        std::map<int, std::set<int>> chosenSlots{}; // by story; since then, or before and still untold
    };
    enum Storm
    {
        Calm,
        Rough,
        Dead,
        Mute, // saves aren't answered, though some arrive
    };
    void LetPass(const Task<>& evening)
    {
        while (!evening.IsDone() && !testing::Test::HasFailure()) {
            if (!isPeace && Happens(0.005))
                ChangeSubscription(people[Pick(2)]);
            TellOfSubscriptions(0.02);
            Step(Tick);
        }
        if (evening.IsDone())
            evening.Result();
    }
    void ChangeSubscription(const Person& person)
    {
        auto& player = server.PlayerOf(person.name);
        const bool hadOne = server.backend.HasPremium(player);
        player.subscription.until = hadOne ? 0 : std::numeric_limits<Devserver::Moment>::max();
        diary << '\n'
              << loop.RealTime().count() << ' ' << person.name.toStdString() << (hadOne ? " ends" : " begins")
              << " a subscription";
    }
    // The games learn of it in their own time. Whatever shows a story's slots loads them again then.
    void TellOfSubscriptions(double probability)
    {
        for (auto& device : devices) {
            const auto player = device.run ? device.run->account.UserId.Value() : QString();
            if (player.isEmpty() || device.run->queue.isAsleep || !Happens(probability))
                continue;
            const bool isSubscribed = server.backend.HasPremium(server.PlayerOf(player));
            if (device.run->subscriptions.isActive.Value() == isSubscribed)
                continue;
            Note(device) << "hears of the subscription";
            device.run->subscriptions.isActive = isSubscribed;
            Forget(device.run->Get<ISlotsService>().LoadSlotsAsync(Stories[Pick(2)], SlotsLoadingMode::ClearCache));
        }
    }
    std::ostream& Note(const Device& device)
    {
        return diary << '\n' << loop.RealTime().count() << (&device == &phone ? " phone: " : " tablet: ");
    }

    Fate FateOf(const RequestData& call)
    {
        if (storm == Mute)
            return !call.Url.contains("user/save") ? Fate::Answered : Happens(0.5) ? Fate::Silent : Fate::Late;
        if (storm == Dead)
            return Fate::Lost;
        if (!isPeace && Happens(0.02))
            return Fate::Expired;
        if (storm == Calm || Happens(0.6))
            return Fate::Answered;
        return std::array{Fate::Lost, Fate::Lost, Fate::AnswerLost, Fate::Late}[Pick(4)];
    }

    void End(Device& device)
    {
        for (auto& person : people)
            for (auto& [_, book] : person.slotBooks) {
                book.ways[&device].LoseFrom(loop.RealTime() - 5s - 2 * Tick);
                book.restarting.erase(&device);
            }
        Note(device) << "killed";
        subscriptions.erase(&device);
        Kill(device);
    }
    // False when the game was killed meanwhile.
    Task<bool> Live(Device& device, Seconds time)
    {
        for (const auto end = loop.RealTime() + time; loop.RealTime() < end; co_await DelayRealtime(Tick)) {
            if (!isPeace && Happens(0.005))
                storm = Storm(Pick(4));
            if (!isPeace && Happens(0.005)) {
                End(device);
                co_return false;
            }
        }
        UseClockOf(device);
        co_return true;
    }
    // What the player has to wait for. Who loses patience ends the game. True when it went well.
    template <class T>
    Task<bool> Do(Device& device, Task<T> action)
    {
        for (const auto end = loop.RealTime() + Seconds(20 + Pick(100)); !action.IsDone();) {
            if (!co_await Live(device, Tick))
                co_return false;
            if (!isPeace && !action.IsDone() && loop.RealTime() > end) {
                End(device);
                co_return false;
            }
        }
        if (isPeace)
            EXPECT_NO_THROW(action.Result());
        co_return !action.IsFailed();
    }

    void BeginVisit(const Device& device, const Person& person)
    {
        auto& visit = visits[&device];
        visit.since = loop.RealTime();
        for (auto& [story, chosen] : visit.chosenSlots)
            std::erase_if(chosen, [told = TimesOnServer(server.PlayerOf(person.name), story)](
                                      int index) { return told.contains(index); });
    }

    Task<> Sit(Device& device, Person& person)
    {
        Note(device) << person.name.toStdString() << (device.run ? " comes back" : " starts");
        if (!device.run) {
            deviceOf[&Start(device).queue] = &device;
            const auto& saves = device.run->Get<Code::ChapterSaves>();
            auto& listening = subscriptions[&device] = {};
            listening += saves.PlaceWanted.Subscribe([&](StorySlot slot) {
                if (const auto open = openStories.find(&device); open != openStories.end() && open->second.slot == slot)
                    TellPlace(device);
            });
            listening += saves.Voided.Subscribe([&](StorySlot slot) {
                if (const auto open = openStories.find(&device); open != openStories.end() && open->second.slot == slot)
                    *open->second.isVoid = true;
                for (auto& one : people)
                    if (device.run->account.UserId.Value() == one.name)
                        one.slotBooks[slot].name.IsVoid(device), one.slotBooks[slot].costume.IsVoid(device);
            });
        } else if (device.run->queue.isAsleep)
            device.run->ComeBack();
        const auto open = openStories.extract(&device);
        if (device.run->account.UserId.Value() != person.name) {
            device.run->LogOut();
            LogIn(device, person.name);
        } else if (open && Happens(0.5)) {
            Note(device) << "goes on in story " << open.mapped().slot.StoryId;
            co_await GoOn(device, person, open.mapped());
        }
        for (int i = Pick(4); i >= 0 && device.run; --i) {
            TellPlace(device);
            openStories.erase(&device);
            BeginVisit(device, person);
            const bool isOpen = co_await Do(device, OpenMenu(*device.run, stories));
            const Seconds timeInMenu(!isPeace && Happens(0.3) ? Pick(200) : 0);
            if (isOpen && co_await Live(device, timeInMenu))
                co_await PlayStory(device, person, Stories[Pick(2)]);
        }
        if (!device.run)
            co_return;
        if (isPeace)
            co_await Live(device, 22s); // until all is sent
        const bool isKilled = Happens(0.5);
        if (!isKilled || Happens(0.5)) // the system may end it later
            TellPlace(device);
        if (isKilled)
            End(device);
        else if (Happens(0.5))
            device.run->GoToBackground();
        else
            co_await Live(device, Seconds(Pick(180))); // the window stays open
    }

    Task<> PlayStory(Device& device, Person& person, int storyId)
    {
        openStories.erase(&device);
        if (!co_await Do(device, device.run->Get<ISlotsService>().LoadSlotsAsync(storyId, SlotsLoadingMode::Default)))
            co_return;
        if (Happens(0.2) && !co_await Select(device, storyId))
            co_return;
        if (Happens(0.05) && !co_await BuySlot(device, person, storyId))
            co_return;
        auto& run = *device.run;
        const auto askedAt = loop.RealTime();
        const auto shown = run.Get<ISlotsService>().GetActiveSlot(storyId);
        if (run.Get<IResetProgressService>().IsRunning(shown))
            co_return; // the game says so
        const auto opening = Open(run, shown, Seconds(Pick(5)));
        if (!co_await Do(device, opening) || !opening.Result())
            co_return;
        const auto& [slot, place, save, isNew, isBegun] = *opening.Result();
        const int points =
            run.Get<IRelationController>().GetRelationsWithCharacter(storyId * 100 + place.chapter, Friend);
        Note(device) << "story " << storyId << " slot " << slot.Index << " at " << place << " with " << points;
        auto& book = person.slotBooks[slot];
        if (isNew) { // of a way there that the server has lost, but for the clothes
            book.name.MayChange("");
            book.costume.MayChange("0");
        }
        if (isBegun) // another device may have begun it, too, and the server has only heard of its clothes
            book.costume.MayChange(QString::number(
                WornBefore(run.Get<ISlotsService>().GetChaptersEquippedItemsData(slot)->Data[storyId], place.chapter)));
        Check(device, person, {slot, place, points}, *save->GameData, askedAt);
        const auto& writes = person.writes[ChapterSaves(slot)];
        const auto toldAt = heardAt[{&device, QString("user/load_chapter/%1/%2").arg(storyId).arg(slot.Index)}];
        const bool isOld = std::ranges::any_of( // what was read may be from before, also where the server was silent
            writes, [&](const auto& write) {
                return write.first != &device && write.second > std::min(askedAt, toldAt) - Moment;
            });
        const auto& player = server.PlayerOf(person.name);
        if (IsBegunOnServer(player, storyId, slot.Index) &&
            StateOnServer(player, storyId, slot.Index) == std::pair(place, points))
            book.behind.erase(&device);
        book.ways[&device] = {{{loop.RealTime(), place}}, isOld || book.behind.contains(&device)};
        book.states.insert({place, points});
        if (Happens(0.1))
            co_return co_await Restart(device, person, slot, 1 + Pick(place.chapter));
        if (Happens(0.2))
            Name(device, person, slot);
        if (Happens(0.2))
            Dress(device, person, slot, place);
        if (Happens(0.2))
            Impress(device, person, slot, place);
        co_await GoOn(device, person, {slot, place, points});
    }

    Task<> GoOn(Device& device, Person& person, OpenStory story)
    {
        openStories.insert_or_assign(&device, story);
        bool isOpen = true;
        for (int i = Pick(15); i >= 0 && isOpen && device.run; --i)
            isOpen = co_await Read(device, person, story);
        openStories.erase(&device);
        if (isOpen && device.run)
            openStories.insert_or_assign(&device, story);
    }

    // The open story is left for the menu, or the whole game.
    void TellPlace(const Device& device)
    {
        const auto open = openStories.find(&device);
        if (open == openStories.end() || *open->second.isVoid)
            return;
        const auto& [slot, place, points, isVoid] = open->second;
        auto& saves = device.run->Get<ISlotsService>();
        const auto chapter = FakeChapters::Make(slot.StoryId, place.chapter);
        Note(device) << "leaves at " << place;
        const auto telling =
            saves.SaveCurrentChapterAsync(slot, chapter, std::max(0, saves.GetLastSavedSlide(slot, chapter->id)));
        telling.WhenDone([telling, isVoid] {
            *isVoid = *isVoid || (!telling.IsFailed() && telling.Result() == ChapterSaveResult::ReadOnElsewhere);
        });
    }

    struct Opened
    {
        StorySlot slot;
        Place place;
        StorySave save;
        bool isNew, isBegun; // the slot, and the chapter
    };
    // As the game opens a story to go on reading.
    static Task<std::optional<Opened>> Open(GameRun& run, StorySlot shown, Seconds lastFiles)
    {
        auto& saves = run.Get<ISlotsService>();
        const auto slot = co_await saves.PrepareSlot(shown); // another one, if that rests by now
        const int last = saves.GetLastChapter(slot);
        int order = last == 0 ? 1 : last % 100, previous = std::max(1, order - 1);
        if (order < 3 && saves.IsChapterDone(slot, last))
            previous = order++;
        const auto chapter = FakeChapters::Make(slot.StoryId, order);
        std::vector<StorySlot> all{slot};
        for (const int story : Stories)
            if (story != slot.StoryId)
                all.push_back(saves.GetActiveSlot(story));
        try {
            co_await saves.AddRelationProgressAsync(all, {});
        } catch (const RelationsNotLoaded& error) { // another one may just be beginning anew
            if (std::ranges::find(error.storyIds, slot.StoryId) != error.storyIds.end())
                throw;
        }
        co_await saves.SaveStoryAndGameData(slot);
        const bool isBegun = !saves.HasRegisteredChapter(slot, chapter->id);
        if (isBegun) {
            run.Get<INewChapters>().LoadForNewChapter(slot);
            co_await DelayRealtime(lastFiles, run.network.get_token());
            if (co_await saves.SaveNewChapterAsync(slot, chapter, FakeChapters::Make(slot.StoryId, previous), 0) ==
                ChapterSaveResult::ReadOnElsewhere)
                co_return std::nullopt;
        }
        const auto save = co_await saves.LoadUserStoryGameDataAsync(slot);
        co_await run.Get<IChaptersEquippedItemsService>().PrepareForChapter(slot, chapter);
        co_return Opened{
            slot, {order, std::max(0, saves.GetLastSavedSlide(slot, chapter->id))}, save.Value(), last == 0, isBegun};
    }

    // A slide further. False when the story is left: at the end of the chapter, or when it was read on elsewhere.
    Task<bool> Read(Device& device, Person& person, OpenStory& story)
    {
        auto& saves = device.run->Get<ISlotsService>();
        auto& [slot, place, points, isVoid] = story;
        const auto chapter = FakeChapters::Make(slot.StoryId, place.chapter);
        auto& book = person.slotBooks[slot];
        if (*isVoid)
            co_return false;
        if (!isPeace && Happens(0.01)) {
            Note(device) << "has to log in again";
            device.run->LogOut();
            LogIn(device, person.name);
            co_return false;
        }
        if (place.slide == SlidesInChapter) {
            co_await Do(device, saves.SaveLastChapterAsync(slot, chapter, place.slide));
            co_return false;
        }
        ++place.slide;
        const auto arrive = [&] {
            Note(device) << "reads " << place << " with " << points;
            book.ways[&device].places.emplace_back(loop.RealTime(), place);
            book.states.insert({place, points});
            book.restartedOn = nullptr;
        };
        if (place.slide % 4 == 0) {
            const int earned = 1 + Pick(50);
            points += earned;
            const auto choice = Choose(saves, slot, chapter, place.slide, person.name, earned);
            choice.WhenDone([choice, isVoid] {
                *isVoid = *isVoid || (!choice.IsFailed() && choice.Result() == ChapterSaveResult::ReadOnElsewhere);
            });
            arrive();
            // Some slides go on while the points are being saved.
            if (Happens(0.5) && (!co_await Do(device, choice) || *isVoid))
                co_return false;
        }
        saves.SaveSlide(slot, chapter->id, place.slide, std::nullopt);
        arrive();
        co_return co_await Live(device, Seconds(0.2 + 0.5 * Pick(8)));
    }
    static Task<ChapterSaveResult> Choose(
        ISlotsService& saves, StorySlot slot, Shared<ChapterModel> chapter, int slide, QString name, int earned)
    {
        co_await saves.ApplyRelationOperationToCharacterAsync(
            slot, chapter, slide, Friend, name, earned, RelationOperation::Add, false, nullptr);
        co_return co_await saves.SaveCurrentChapterAsync(slot, chapter, slide);
    }

    // What the server had when it last told the device that it took a save of the slot. What it didn't take, or tell
    // of, waits on the device.
    const Devserver::Player& Answer(const Device& device, StorySlot slot)
    {
        return answers[{&device, QString("user/save_story %1 %2").arg(slot.StoryId).arg(slot.Index)}];
    }

    void Name(Device& device, Person& person, StorySlot slot)
    {
        auto& name = person.slotBooks[slot].name;
        const auto text = person.name + QString::number(++count);
        const auto saving = device.run->Get<ISlotsService>().SaveHeroNameAsync(slot, text);
        name.Change(device, text);
        Note(device) << "names the hero " << text.toStdString();
        saving.WhenDone([=, this, &name, &device] {
            Note(device) << text.toStdString() << (saving.IsFailed() ? " isn't saved" : " is saved");
            if (!saving.IsFailed() && StoryOnServer(Answer(device, slot), slot).heroName == text)
                name.IsSent(text);
        });
    }

    void Dress(Device& device, Person& person, StorySlot slot, Place place)
    {
        auto& saves = device.run->Get<ISlotsService>();
        const int item = person.firstItem + ++count;
        auto costumes = saves.GetSaveCostumes(slot, false).value_or(CostumesSaveData());
        if (!costumes.IncludedCostumes)
            costumes.IncludedCostumes.emplace();
        (*costumes.IncludedCostumes)[place.chapter].push_back(item);
        saves.Choose(slot, item, [&](int id) {
            costumes.CurrentCostumeId = id;
            saves.SetCostumesData(slot, costumes);
        });
        const auto saving = device.run->Get<IChaptersEquippedItemsService>().OnEquippedItem(
            slot, FakeChapters::Make(slot.StoryId, place.chapter), EquippedItemType::Costume, item, true);

        auto& costume = person.slotBooks[slot].costume;
        costume.Change(device, QString::number(item));
        Note(device) << "puts on " << item;
        person.unsentItems[{&device, slot.StoryId}].insert(item);
        saving.WhenDone([=, this, &device, &person, &costume, since = loop.RealTime()] {
            if (saving.IsFailed())
                return;
            if (StoryOnServer(Answer(device, slot), slot).currentCostumeId == item)
                costume.IsSent(QString::number(item));
            if (ItemsOnServer(answers[{&device, "user/save"}], slot.StoryId).contains(item) &&
                (!person.clashes.contains("user/save") || person.clashes["user/save"] < since))
                person.items[slot.StoryId][item] = loop.RealTime();
        });
    }

    // As the wardrobe does it.
    void Impress(Device& device, Person& person, StorySlot slot, Place place)
    {
        auto& saves = device.run->Get<ISlotsService>();
        auto& book = person.slotBooks[slot];
        const int item = ++count;
        const auto chapter = FakeChapters::Make(slot.StoryId, place.chapter);
        Note(device) << "impresses somebody with " << item;
        Forget(saves.ApplyRelationOperationToCharacterAsync(
            slot, chapter, place.slide, Admirer, "Admirer", PointsForLooks, RelationOperation::Add, false, nullptr));
        saves.NoteInSave(slot, chapter->id, [=](auto& place) { place.Looks.Note(item, Admirer, PointsForLooks); });
        const auto saving =
            saves.SaveCurrentChapterAsync(slot, chapter, std::max(0, saves.GetLastSavedSlide(slot, chapter->id)));
        book.admired[item];
        saving.WhenDone([=, this, &person, &book, since = loop.RealTime()] {
            const auto clash = person.clashes.find(ChapterSaves(slot));
            if (!saving.IsFailed() && saving.Result() == ChapterSaveResult::Taken &&
                (clash == person.clashes.end() || clash->second < since - Moment))
                book.admired[item] = loop.RealTime();
        });
    }

    // Who doesn't wait for it opens the story at once, or goes on with something else. False when the game was killed.
    Task<bool> Select(Device& device, int storyId)
    {
        auto& saves = device.run->Get<ISlotsService>();
        auto views = saves.GetSlotViewModels(storyId);
        std::erase_if(views, [](const auto& view) { return view.second->IsResting; });
        if (views.empty())
            co_return true;
        const StorySlot slot{storyId, std::next(views.begin(), Pick(int(views.size())))->first};
        visits[&device].chosenSlots[storyId].insert(slot.Index);
        Note(device) << "chooses slot " << slot.Index << " of story " << storyId;
        const auto selecting = saves.SelectSlotModelView(slot, true);
        if (Happens(0.5))
            co_await Do(device, selecting);
        co_return device.run != nullptr;
    }

    // False when the game was killed.
    Task<bool> BuySlot(Device& device, Person& person, int storyId)
    {
        auto& saves = device.run->Get<ISlotsService>();
        if (const auto price = saves.GetSlotPrice(storyId)) {
            Note(device) << "buys a slot of story " << storyId;
            visits[&device].chosenSlots[storyId].insert(saves.GetActiveSlot(storyId).Index); // also when others open
            ++person.purchases[storyId];
            co_await Do(device, saves.BuySlotAsync(storyId, *price));
        }
        co_return device.run != nullptr;
    }

    // Its answer may come late: then something else is done meanwhile.
    Task<> Restart(Device& device, Person& person, StorySlot slot, int chapter)
    {
        auto& run = *device.run;
        auto& book = person.slotBooks[slot];
        Note(device) << "restarts slot " << slot.Index << " of story " << slot.StoryId << " from chapter " << chapter;
        book.restarting.insert(&device);
        book.behind = {&phone, &tablet};
        book.ways.clear();
        book.restartedOn = nullptr; // an earlier restart says nothing of how this one ends
        for (auto& [_, savedAt] : book.admired)
            savedAt.reset();
        const auto worn = run.Get<ISlotsService>().GetChaptersEquippedItemsData(slot)->Data[slot.StoryId];
        book.costume.MayChange(QString::number(WornBefore(worn, chapter)));
        auto& resets = run.Get<IResetProgressService>();
        if (chapter == 1)
            book.name.MayChange("");
        const auto restart = chapter == 1
                                 ? resets.ResetStoryProgress(slot)
                                 : resets.ResetProgressToChapter(slot, FakeChapters::Make(slot.StoryId, chapter));
        restart.WhenDone([=, this, &device, &person, &book, since = loop.RealTime()] {
            Note(device) << (restart.IsFailed() ? "hasn't restarted" : "has restarted") << " slot " << slot.Index
                         << " of story " << slot.StoryId;
            book.restarting.erase(&device);
            for (auto& [_, way] : book.ways)
                way.isOld = true; // it may have begun before the server started anew
            if (restart.IsFailed())
                return;
            if (chapter == 1 && StoryOnServer(Answer(device, slot), slot).heroName.isEmpty())
                book.name.IsReset("");
            if (const auto clash = person.clashes.find(ChapterSaves(slot));
                clash != person.clashes.end() && clash->second >= since)
                return;
            if (StateOnServer(server.PlayerOf(person.name), slot.StoryId, slot.Index).first.chapter >= chapter)
                return; // by now it has been read on elsewhere
            book.restartedOn = &device;
            book.restartedFrom = {chapter, 0};
        });
        if (Happens(0.5))
            co_await Do(device, restart);
    }

    // Where the question for place and points has just got no answer, the game opens the story without another one.
    Seconds WhenAsked(const Device& device, StorySlot slot, Seconds askedAt)
    {
        const std::pair question(&device, QString("user/load_chapter/%1/%2").arg(slot.StoryId).arg(slot.Index));
        const auto heard = heardAt[question], unheard = unheardAt[question];
        return heard < unheard && askedAt < unheard + 20s ? heard : askedAt;
    }

    void Check(Device& device, Person& person, OpenStory story, const StoryGameData& save, Seconds askedAt)
    {
        auto& run = *device.run;
        auto& saves = run.Get<ISlotsService>();
        const auto& [slot, place, points, _] = story;
        const int storyId = slot.StoryId;
        auto& book = person.slotBooks[slot];
        SCOPED_TRACE(QString("%1, story %2, slot %3, %4")
                .arg(person.name)
                .arg(storyId)
                .arg(slot.Index)
                .arg(&device == &phone ? "phone" : "tablet")
                .toStdString());

        const auto chapterAskedAt = WhenAsked(device, slot, askedAt);
        auto& visit = visits[&device];
        const auto& activeUntil = person.activeUntil[storyId];
        auto times = TimesOnServer(server.PlayerOf(person.name), storyId);
        const auto isChosen = [&](int index) {
            const bool isLast = times.contains(index) && times[index] == std::ranges::max(times | std::views::values);
            return isLast || index == server.PlayerOf(person.name).stories[storyId].activeSlot ||
                   visit.chosenSlots[storyId].contains(index) ||
                   (activeUntil.contains(index) && activeUntil.at(index) > visit.since - Moment);
        };
        const auto views = saves.GetSlotViewModels(storyId);
        const auto isClosed = [&](int index) { return !views.contains(index) || views.at(index)->IsResting; };
        EXPECT_TRUE(isChosen(slot.Index) ||
                    std::ranges::any_of(AllSlots, [&](int index) { return isChosen(index) && isClosed(index); }));
        EXPECT_TRUE(book.HasBeen(place, points)) << "nobody had " << points << " points at " << place;
        if (book.restartedOn == &device)
            EXPECT_EQ(place, book.restartedFrom);
        if (const auto way = book.ways.find(&device); way != book.ways.end() && !way->second.isOld)
            EXPECT_GE(place, way->second.places.back().second);
        else
            EXPECT_GE(place, book.Told(chapterAskedAt));

        const int impressed =
            run.Get<IRelationController>().GetRelationsWithCharacter(storyId * 100 + place.chapter, Admirer);
        const auto isKept = [&](const auto& look) { return look.second && *look.second < chapterAskedAt - Moment; };
        EXPECT_LE(impressed, PointsForLooks * std::ssize(book.admired)) << "counted twice";
        if (!book.behind.contains(&device))
            EXPECT_GE(impressed, PointsForLooks * std::ranges::count_if(book.admired, isKept));

        EXPECT_THAT(book.name.Expected(device, askedAt), testing::Contains(save.heroName));
        EXPECT_THAT(book.costume.Expected(device, askedAt), testing::Contains(QString::number(save.currentCostumeId)));
        const auto items = ItemsOf(saves.GetSaveCostumes(slot, false));
        const auto& own = person.unsentItems[{&device, storyId}];
        EXPECT_TRUE(std::ranges::includes(items, own)) << testing::PrintToString(items) << testing::PrintToString(own);
        for (const auto& [item, savedAt] : person.items[storyId])
            EXPECT_TRUE(items.contains(item) || savedAt > askedAt - Moment) << item;
    }

    // Nothing goes back, and nobody has anything of another's.
    void CheckServer(const RequestData& call, const Devserver::Player& before, const Devserver::Player& after)
    {
        const auto* const sender = deviceOf.at(server.sender);
        auto& person = *std::ranges::find(people, after.deviceId, &Person::name);
        const auto& other = person.name == people[0].name ? people[1] : people[0];
        EXPECT_FALSE(call.RawData.contains(other.name.toUtf8()));
        const bool isClash = NoteWrite(*sender, person, DocumentOf(call));
        for (const int story : Stories) {
            const auto had = ItemsOnServer(before, story), has = ItemsOnServer(after, story);
            EXPECT_TRUE(isClash || std::ranges::includes(has, had))
                << testing::PrintToString(had) << testing::PrintToString(has);
            EXPECT_TRUE(std::ranges::none_of(has, [&](int item) { return item / 1000 != person.firstItem / 1000; }));
            if (before.stories.contains(story))
                person.activeUntil[story][before.stories.at(story).activeSlot] = loop.RealTime();
            const int bought = after.stories.contains(story) ? after.stories.at(story).ownSlots - OwnSlots : 0;
            EXPECT_LE(bought, person.purchases[story]);
            for (const int slot : AllSlots) {
                auto& book = person.slotBooks[{story, slot}];
                const auto state = StateOnServer(after, story, slot);
                if (state == StateOnServer(before, story, slot) &&
                    IsBegunOnServer(before, story, slot) == IsBegunOnServer(after, story, slot) &&
                    IsDoneOnServer(before, story, slot) == IsDoneOnServer(after, story, slot))
                    continue;
                const auto place = state.first;
                const auto last = isClash ? book.Told(loop.RealTime()) : book.onServer.back().second;
                const bool isMore = std::ranges::any_of(std::array{Friend, Admirer}, [&](int character) {
                    return StateOnServer(after, story, slot, character).second !=
                           StateOnServer(before, story, slot, character).second;
                });
                EXPECT_TRUE(!book.restarting.empty() || place >= last || (isMore && place.chapter == last.chapter))
                    << place << " over " << book.onServer.back().second;
                book.onServer.emplace_back(loop.RealTime(), place);
                Note(*sender) << "the server has " << person.name.toStdString() << " in story " << story << " slot "
                              << slot << " at " << place;
                for (auto& [device, way] : book.ways)
                    way.isOld = way.isOld || device != sender;
            }
        }
    }

    // Whether another device has written the same document in the same moment.
    bool NoteWrite(const Device& sender, Person& person, const QString& document)
    {
        const auto now = loop.RealTime();
        auto& writes = person.writes[document];
        const bool isClash = std::ranges::any_of(
            writes, [&](const auto& write) { return write.first != &sender && write.second > now - Moment; });
        writes[&sender] = now;
        if (isClash)
            person.clashes[document] = now;
        if (isClash && document == "user/save")
            for (auto& [_, items] : person.items)
                std::erase_if(items, [&](const auto& item) { return item.second > now - Moment; });
        for (auto& [where, book] : person.slotBooks) {
            const auto place = QString(" %1 %2").arg(where.StoryId).arg(where.Index);
            if (document == "user/save_story" + place)
                for (auto* const remembered : {&book.name, &book.costume}) {
                    remembered->IsWrittenBy(sender);
                    if (isClash)
                        remembered->Clash();
                }
            if (isClash && document == "user/save_chapter" + place) {
                book.restartedOn = nullptr;
                for (auto& [_, way] : book.ways)
                    way.isOld = true;
                for (auto& [_, savedAt] : book.admired)
                    if (savedAt > now - Moment)
                        savedAt.reset();
            }
        }
        return isClash;
    }

    std::array<Person, 2> people{Person{"vera", 1000}, Person{"olga", 2000}};
    Storm storm = Calm;
    std::map<const void*, const Device*> deviceOf; // by the queue of each run
    std::map<const Device*, Visit> visits;
    std::map<const Device*, Subscriptions> subscriptions;
    std::map<const Device*, OpenStory> openStories;                          // on the screen when the player went away
    Fate fate = Fate::Answered;                                              // of the last call
    std::map<std::pair<const Device*, QString>, Devserver::Player> answers;  // by document
    std::map<std::pair<const Device*, QString>, Seconds> heardAt, unheardAt; // by address
    int count = 0;
};

// PLAYERS_RUNS=2000 for many more, PLAYERS_SEED=17 PLAYERS_RUNS=1 for one again.
TEST(PlayersTest, NobodyLosesMoreThanFiveSeconds)
{
    const int first = Setting("PLAYERS_SEED", 1), runs = Setting("PLAYERS_RUNS", 10);
    for (int seed = first; seed < first + runs && !HasFailure(); ++seed) {
        SCOPED_TRACE("PLAYERS_SEED=" + std::to_string(seed));
        Players(seed).Play(4);
    }
}

} // namespace
