#include "tests/save/SaveWorld.h"

#include <random>
#include <ranges>

using namespace Code;

namespace {

constexpr int SlidesInChapter = 12;
constexpr Seconds Tick = 250ms;
constexpr int Friend = 5; // the character whose points are earned

// Every fourth slide is reached by a choice that earns a point: each place in a story has its number of points.
struct Place
{
    int chapter = 1;
    int slide = 0;

    int Points() const { return ((chapter - 1) * SlidesInChapter + slide) / 4; }
    friend auto operator<=>(const Place&, const Place&) = default;
    friend std::ostream& operator<<(std::ostream& to, const Place& place)
    {
        return to << "chapter " << place.chapter << " slide " << place.slide;
    }
};

using Device = SaveWorld::Device;

// Something of which the last change counts. What a device couldn't send is known to it alone, and may still come.
class Remembered
{
public:
    explicit Remembered(const QString& first) : _changes{{nullptr, first, true}} {}

    void Change(const Device& device, const QString& value) { _changes.push_back({&device, value, false}); }
    void MayChange(const QString& value) { _changes.push_back({nullptr, value, false}); }
    void IsSent(const QString& value)
    {
        std::ranges::find(std::views::reverse(_changes), value, &One::value)->isSent = true;
    }
    std::set<QString> Expected(const Device& device) const
    {
        std::set<QString> values;
        bool isOld = false;
        for (const auto& change : std::views::reverse(_changes)) {
            if (!isOld || !change.isSent)
                values.insert(change.value);
            isOld = isOld || change.isSent || change.device == &device;
        }
        return values;
    }

private:
    struct One
    {
        const Device* device;
        QString value;
        bool isSent;
    };
    std::vector<One> _changes;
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
    Place onServer{};
    const Device* restartedOn = nullptr; // and nothing was read since
    Place restartedFrom{};
    bool isRestarting = false; // also when it was cut off: both outcomes are fine
    std::map<const Device*, Way> ways{};
    Remembered name{""}, costume{"0"};
};

struct Person
{
    QString name;
    int firstItem;
    std::map<std::pair<int, int>, SlotBook> slotBooks{}; // by story and slot
    std::map<int, std::set<int>> activeSlots{};          // by story
    std::map<int, std::set<int>> items{};                // by story: those that the server has confirmed
    std::map<std::pair<const Device*, int>, std::set<int>> unsentItems{};
};

Place PlaceOnServer(const Devserver::Player& player, int storyId, int slot)
{
    const auto story = player.stories.find(storyId);
    if (story == player.stories.end() || !story->second.saved.contains(slot))
        return {};
    const auto& chapters = story->second.saved.at(slot).chapters;
    if (chapters.empty())
        return {};
    const auto& last = chapters.back().second;
    return {last["chapterNumber"].Int(), Json::Read<ChapterGameData>(last["gameData"].Text())->LastSlideId};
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

// Two people with an account each, who share two devices. They read, choose, dress and name their heroes, restart
// stories and change slots, while the server fails, hangs and dies and their games are killed. Beside them is kept what
// must be there whenever they open a story.
class Players : public SaveWorld
{
public:
    explicit Players(unsigned seed) : chance(seed)
    {
        server.fate = [this](const RequestData&) { return Fates(); };
        server.onChange = [this](const RequestData& call, const auto& before, const auto& after) {
            SCOPED_TRACE((call.Url + ' ' + call.RawData).toStdString());
            CheckServer(call, before, after);
        };
        for (const auto& person : people)
            for (const int story : Stories)
                server.PlayerOf(person.name).stories[story].ownSlots = 2;
    }
    ~Players()
    {
        if (testing::Test::HasFailure())
            std::cerr << diary.str();
        Close();
    }

    void Play(int sittings)
    {
        for (int i = 0; i < sittings && !testing::Test::HasFailure(); ++i)
            Sit(devices[Pick(2)], people[Pick(2)]);
        storm = Calm;
        isPeace = true;
        for (auto& device : devices)
            for (auto& person : people)
                if (!testing::Test::HasFailure())
                    Sit(device, person);
        for (const auto& person : people)
            for (const auto& [where, items] : person.unsentItems)
                EXPECT_TRUE(std::ranges::includes(ItemsOnServer(server.PlayerOf(person.name), where.second), items))
                    << person.name.toStdString() << testing::PrintToString(items);
    }

private:
    struct OpenStory
    {
        int storyId = 0, slot = 0;
        Place place{};
    };
    enum Storm
    {
        Calm,
        Rough,
        Dead
    };
    std::ostream& Note(const Device& device)
    {
        return diary << '\n' << loop.RealTime().count() << (&device == &phone ? " phone: " : " tablet: ");
    }
    int Pick(int count) { return int(chance() % unsigned(count)); }
    bool Happens(double probability) { return std::uniform_real_distribution(0., 1.)(chance) < probability; }

    Fate Fates()
    {
        if (storm == Dead)
            return Fate::Lost;
        if (storm == Calm || Happens(0.6))
            return Fate::Answered;
        return std::array{Fate::Lost, Fate::Lost, Fate::AnswerLost, Fate::Late}[Pick(4)];
    }

    void End(Device& device)
    {
        for (auto& person : people)
            for (auto& [_, book] : person.slotBooks)
                book.ways[&device].LoseFrom(loop.RealTime() - 5s - 2 * Tick);
        Note(device) << "killed";
        Kill(device);
    }
    // False when the game was killed meanwhile.
    bool Live(Device& device, Seconds time)
    {
        for (const auto end = loop.RealTime() + time; loop.RealTime() < end; Step(Tick)) {
            if (!isPeace && Happens(0.005))
                storm = Storm(Pick(3));
            if (!isPeace && Happens(0.005))
                return End(device), false;
        }
        return true;
    }
    // What the player has to wait for. Who loses patience ends the game. True when it went well.
    template <class T>
    bool Do(Device& device, const Task<T>& action)
    {
        for (const auto end = loop.RealTime() + Seconds(20 + Pick(100)); !action.IsDone();)
            if (!Live(device, Tick))
                return false;
            else if (!isPeace && loop.RealTime() > end)
                return End(device), false;
        EXPECT_FALSE(isPeace && action.IsFailed());
        return !action.IsFailed();
    }

    void Sit(Device& device, Person& person)
    {
        active = &device;
        Note(device) << person.name.toStdString() << (device.run ? " comes back" : " starts");
        if (!device.run)
            Start(device);
        else if (device.run->queue.isAsleep)
            device.run->ComeBack();
        if (device.run->account.UserId.Value() != person.name) {
            device.run->LogOut();
            LogIn(device, person.name);
        } else if (const auto open = openStories.find(&device); open != openStories.end() && Happens(0.5)) {
            Note(device) << "goes on in story " << open->second.storyId;
            GoOn(device, person, open->second);
        }
        openStories.erase(&device);
        if (device.run && Do(device, OpenMenu(*device.run, stories)))
            for (int i = Pick(4); i >= 0 && device.run; --i)
                PlayStory(device, person, Stories[Pick(2)]);
        if (!device.run)
            return;
        if (isPeace)
            Live(device, 10s); // until all is sent
        if (Happens(0.5))
            End(device);
        else if (Happens(0.5))
            device.run->GoToBackground();
        else
            Live(device, 3min); // the window stays open
    }

    void PlayStory(Device& device, Person& person, int storyId)
    {
        const auto opening = Open(*device.run, storyId);
        if (!Do(device, opening) || !opening.Result())
            return;
        auto& run = *device.run;
        const int slot = run.Get<ISlotsService>().GetActiveSlotIndex(storyId);
        auto place = *opening.Result();
        Note(device) << "story " << storyId << " slot " << slot << " at " << place;
        Check(device, person, storyId, slot, place);
        auto& book = person.slotBooks[{storyId, slot}];
        book.ways[&device] = {{{loop.RealTime(), place}}, false};
        if (Happens(0.1))
            return Restart(device, person, storyId, slot, 1 + Pick(place.chapter));
        if (Happens(0.1))
            return Select(device, person, storyId, 3 - slot);
        if (Happens(0.2))
            Name(device, person, storyId, slot);
        if (Happens(0.2))
            Dress(device, person, storyId, slot, place);
        GoOn(device, person, {storyId, slot, place});
    }

    void GoOn(Device& device, Person& person, OpenStory story)
    {
        openStories.erase(&device);
        for (int i = Pick(15); i >= 0 && device.run; --i)
            if (!Read(device, person, story.storyId, story.slot, story.place))
                return;
        if (device.run)
            openStories.emplace(&device, story);
    }

    // As the game opens a story to go on reading.
    static Task<std::optional<Place>> Open(GameRun& run, int storyId)
    {
        auto& saves = run.Get<ISlotsService>();
        co_await saves.LoadSlotsAsync(storyId, SlotsLoadingMode::Default);
        const int last = saves.GetLastChapter(storyId);
        int order = last == 0 ? 1 : last % 100, previous = std::max(1, order - 1);
        if (order < 3 && saves.IsChapterDone(storyId, last))
            previous = order++;
        const auto chapter = FakeChapters::Make(storyId, order);
        co_await saves.AddRelationProgressAsync(std::vector(Stories.begin(), Stories.end()), {});
        co_await saves.SaveStoryAndGameData(storyId);
        if (!saves.HasRegisteredChapter(storyId, chapter->id) &&
            co_await saves.SaveNewChapterAsync(storyId, chapter, FakeChapters::Make(storyId, previous), 0) ==
                ChapterSaveResult::ReadOnElsewhere)
            co_return std::nullopt;
        co_await saves.LoadUserStoryGameDataAsync(storyId);
        co_await run.Get<IChaptersEquippedItemsService>().PrepareForChapter(storyId, chapter);
        co_return Place{order, std::max(0, saves.GetLastSavedSlide(storyId, chapter->id))};
    }

    // A slide further. False at the end of the chapter.
    bool Read(Device& device, Person& person, int storyId, int slot, Place& place)
    {
        auto& saves = device.run->Get<ISlotsService>();
        const auto chapter = FakeChapters::Make(storyId, place.chapter);
        auto& book = person.slotBooks[{storyId, slot}];
        if (place.slide == SlidesInChapter) {
            Do(device, saves.SaveLastChapterAsync(storyId, chapter, place.slide, true));
            return false;
        }
        ++place.slide;
        const auto arrive = [&] {
            Note(device) << "reads " << place;
            book.ways[&device].places.emplace_back(loop.RealTime(), place);
            book.restartedOn = nullptr;
        };
        if (place.slide % 4 == 0) {
            const auto choice = Choose(saves, storyId, chapter, place.slide, person.name);
            arrive();
            // Some slides go on while the points are being saved.
            if (Happens(0.5) && !Do(device, choice))
                return false;
        }
        saves.SaveSlide(storyId, chapter->id, place.slide, std::nullopt, true);
        arrive();
        return Live(device, Seconds(0.2 + 0.5 * Pick(8)));
    }
    static Task<> Choose(ISlotsService& saves, int storyId, Shared<ChapterModel> chapter, int slide, QString name)
    {
        co_await saves.ApplyRelationOperationToCharacterAsync(
            storyId, chapter, slide, Friend, name, 1, RelationOperation::Add, false, nullptr);
        co_await saves.SaveCurrentChapterAsync(storyId, chapter, slide);
    }

    void Name(Device& device, Person& person, int storyId, int slot)
    {
        auto& name = person.slotBooks[{storyId, slot}].name;
        const auto text = person.name + QString::number(++count);
        const auto saving = device.run->Get<ISlotsService>().SaveHeroNameAsync(storyId, text);
        name.Change(device, text);
        Note(device) << "names the hero " << text.toStdString();
        saving.WhenDone([=, this, &name, &device] {
            Note(device) << text.toStdString() << (saving.IsFailed() ? " isn't saved" : " is saved");
            if (!saving.IsFailed())
                name.IsSent(text);
        });
    }

    void Dress(Device& device, Person& person, int storyId, int slot, Place place)
    {
        auto& saves = device.run->Get<ISlotsService>();
        const int item = person.firstItem + ++count;
        auto costumes = saves.GetSaveCostumes(storyId, false).value_or(CostumesSaveData());
        costumes.CurrentCostumeId = item;
        if (!costumes.IncludedCostumes)
            costumes.IncludedCostumes.emplace();
        (*costumes.IncludedCostumes)[place.chapter].push_back(item);
        saves.SetCostumesData(storyId, costumes);
        const auto saving = device.run->Get<IChaptersEquippedItemsService>().OnEquippedItem(
            storyId, FakeChapters::Make(storyId, place.chapter), EquippedItemType::Costume, item, true);

        auto& costume = person.slotBooks[{storyId, slot}].costume;
        costume.Change(device, QString::number(item));
        Note(device) << "puts on " << item;
        person.unsentItems[{&device, storyId}].insert(item);
        saving.WhenDone([=, &person, &costume] {
            if (saving.IsFailed())
                return;
            costume.IsSent(QString::number(item));
            person.items[storyId].insert(item);
        });
    }

    void Select(Device& device, Person& person, int storyId, int slot)
    {
        if (!device.run->Get<ISlotsService>().GetSlotViewModels(storyId).contains(slot))
            return;
        auto& allowed = person.activeSlots.try_emplace(storyId, std::set{1}).first->second;
        allowed.insert(slot);
        Note(device) << "chooses slot " << slot;
        if (Do(device, device.run->Get<ISlotsService>().SelectSlotModelView(storyId, slot, true)))
            allowed = {slot};
    }

    void Restart(Device& device, Person& person, int storyId, int slot, int chapter)
    {
        auto& run = *device.run;
        auto& book = person.slotBooks[{storyId, slot}];
        Note(device) << "restarts from chapter " << chapter;
        book.isRestarting = true;
        book.ways.clear();
        const auto worn = run.Get<ISlotsService>().GetChaptersEquippedItemsData(storyId)->Data[storyId];
        book.costume.MayChange(QString::number(chapter > 1 ? worn.at(chapter - 1).CostumeId : 0));
        auto& resets = run.Get<IResetProgressService>();
        if (chapter == 1)
            book.name.MayChange("");
        if (!Do(device, chapter == 1 ? resets.ResetStoryProgress(storyId)
                                     : resets.ResetProgressToChapter(storyId, FakeChapters::Make(storyId, chapter))))
            return;
        Note(device) << "has restarted";
        book.isRestarting = false;
        if (chapter == 1)
            book.name.IsSent("");
        book.restartedOn = &device;
        book.restartedFrom = {chapter, 0};
    }

    void Check(Device& device, Person& person, int storyId, int slot, Place place)
    {
        auto& run = *device.run;
        auto& saves = run.Get<ISlotsService>();
        auto& book = person.slotBooks[{storyId, slot}];
        SCOPED_TRACE(QString("%1, story %2, slot %3, %4")
                         .arg(person.name)
                         .arg(storyId)
                         .arg(slot)
                         .arg(&device == &phone ? "phone" : "tablet")
                         .toStdString());

        EXPECT_THAT(person.activeSlots.try_emplace(storyId, std::set{1}).first->second, testing::Contains(slot));

        EXPECT_EQ(run.Get<IRelationController>().GetRelationsWithCharacter(storyId * 100 + place.chapter, Friend),
            place.Points())
            << place;
        if (book.restartedOn == &device)
            EXPECT_EQ(place, book.restartedFrom);
        if (const auto way = book.ways.find(&device); way != book.ways.end() && !way->second.isOld)
            EXPECT_GE(place, way->second.places.back().second);
        else if (!book.isRestarting)
            EXPECT_GE(place, book.onServer);
        book.isRestarting = false;

        const auto save = saves.GetSlotViewModels(storyId).at(slot)->StoryModel;
        EXPECT_THAT(book.name.Expected(device), testing::Contains(save->GameData->heroName));
        EXPECT_THAT(book.costume.Expected(device), testing::Contains(QString::number(save->GameData->currentCostumeId)));
        const auto items = ItemsOf(saves.GetSaveCostumes(storyId, false));
        for (const auto& own : {person.items[storyId], person.unsentItems[{&device, storyId}]})
            EXPECT_TRUE(std::ranges::includes(items, own)) << testing::PrintToString(items) << testing::PrintToString(own);
    }

    // Nothing goes back, and nobody has anything of another's.
    void CheckServer(const RequestData& call, const Devserver::Player& before, const Devserver::Player& after)
    {
        auto& person = *std::ranges::find(people, after.deviceId, &Person::name);
        const auto& other = person.name == people[0].name ? people[1] : people[0];
        EXPECT_FALSE(call.RawData.contains(other.name.toUtf8()));
        for (const int story : Stories) {
            const auto had = ItemsOnServer(before, story), has = ItemsOnServer(after, story);
            EXPECT_TRUE(std::ranges::includes(has, had)) << testing::PrintToString(had) << testing::PrintToString(has);
            EXPECT_TRUE(std::ranges::none_of(has, [&](int item) { return item / 1000 != person.firstItem / 1000; }));
            for (const int slot : {1, 2}) {
                auto& book = person.slotBooks[{story, slot}];
                const auto place = PlaceOnServer(after, story, slot);
                if (place == PlaceOnServer(before, story, slot))
                    continue;
                EXPECT_TRUE(book.isRestarting || place >= book.onServer) << place << " over " << book.onServer;
                book.onServer = place;
                Note(*active) << "the server has " << person.name.toStdString() << " in story " << story << " slot " << slot << " at " << place;
                for (auto& [device, way] : book.ways)
                    way.isOld = way.isOld || device != active;
            }
        }
    }

    std::mt19937 chance;
    std::array<Person, 2> people{Person{"vera", 1000}, Person{"olga", 2000}};
    Storm storm = Calm;
    bool isPeace = false;
    const Device* active = nullptr;
    std::map<const Device*, OpenStory> openStories; // on the screen when the player went away
    int count = 0;
    std::ostringstream diary;
};

int Setting(const char* name, int usual)
{
    return qEnvironmentVariableIsSet(name) ? qEnvironmentVariableIntValue(name) : usual;
}

// PLAYERS_RUNS=2000 for many more, PLAYERS_SEED=17 PLAYERS_RUNS=1 for one again.
TEST(PlayersTest, NobodyLosesMoreThanFiveSeconds)
{
    const int first = Setting("PLAYERS_SEED", 1), runs = Setting("PLAYERS_RUNS", 20);
    for (int seed = first; seed < first + runs && !HasFailure(); ++seed) {
        SCOPED_TRACE("PLAYERS_SEED=" + std::to_string(seed));
        Players(seed).Play(4);
    }
}

} // namespace
