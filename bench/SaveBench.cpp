/*
 * Measures the saves of a player with few or many stories: the longest frame while a slot is
 * saved, and the time to ask for the active slot's data. Reader fills the player's record on the
 * test server, starts the game on a phone and loads the slots, so both benchmarks begin with
 * everything loaded.
 */
#include "tests/save/SaveWorld.h"

#include <benchmark/benchmark.h>

using namespace Code;

namespace {

// A player of many stories, each with clothes for ten people in thirty chapters.
struct Reader : SaveWorld
{
    explicit Reader(int storiesCount)
    {
        auto& player = server.PlayerOf("vera");
        UserGameData owned;
        for (int story = 1; story <= storiesCount; ++story) {
            owned.savedCostumes[story] = MakeCostumes();
            StoryGameData slot;
            slot.chaptersEquippedItems.emplace();
            // Ten characters in thirty chapters make 300 entries for each story, 60,000 with 200
            // stories.
            for (int character = 1; character <= 10; ++character) {
                owned.savedCharactersCostumes[story][character] = MakeCostumes();
                for (int chapter = 1; chapter <= 30; ++chapter)
                    slot.chaptersEquippedItems->Data[story][chapter].CharactersCostumes[character] = chapter;
            }
            const SaverSystem::StoryDto save{
                .storyId = story, .saveSlot = 1, .activeSlot = 1, .progress = 1, .gameData = Json::Write(slot)};
            player.stories[story].saved[1].story = *Json::Read<Json::Value>(Json::Write(save));
        }
        player.gameData = Json::Write(owned);
        // The game gets its saves from the server, so the player's record must be complete before
        // this.
        Play(phone);
        Wait(Slots().LoadSlotsAsync(1, SlotsLoadingMode::Default));
    }
    // The server's part isn't the game's.
    Seconds Measure(const auto& work)
    {
        // The server works on the same thread, so its time is taken off at both ends: if the
        // thread worked 10 ms and the server 4 of them, 6 are left.
        const auto start = ThreadTime() - server.worked;
        work();
        return ThreadTime() - server.worked - start;
    }
    static CostumesSaveData MakeCostumes()
    {
        CostumesSaveData costumes;
        costumes.IncludedCostumes = {{30, std::vector<int>(20, 12345)}};
        return costumes;
    }
    ISlotsService& Slots() { return phone.run->Get<ISlotsService>(); }
};

// The longest frame while a slot is saved. Under 8 ms.
void SavingASlot(benchmark::State& state)
{
    Reader reader(int(state.range(0)));
    int costume = 0;
    for (auto _ : state) {
        std::optional<Task<>> saving;
        // Begins with the call that starts the saving, as that is work within one frame too.
        auto longest = reader.Measure([&] {
            // A new costume in each round, so that there is a change to save.
            reader.Slots().SetCostumesData({1, 1}, {{.CurrentCostumeId = ++costume}});
            saving = reader.Slots().SaveStoryAndGameData({1, 1});
        });
        while (!saving->IsDone())
            longest = std::max(longest, reader.Measure([&] { reader.loop.Step(); }));
        // The longest piece is reported, not their sum: steps of 3, 7 and 2 ms count as 7.
        state.SetIterationTime(longest.count());
    }
}
BENCHMARK(SavingASlot)->Arg(3)->Arg(200)->UseManualTime()->Unit(benchmark::kMillisecond);

// The same for any number of stories.
void AskingForTheActiveSlotsData(benchmark::State& state)
{
    Reader reader(int(state.range(0)));
    for (auto _ : state) {
        benchmark::DoNotOptimize(reader.Slots().GetSaveCostumes({1, 1}, false));
        benchmark::DoNotOptimize(reader.Slots().GetChaptersEquippedItemsData({1, 1}));
        benchmark::DoNotOptimize(reader.Slots().GetLastChapter({1, 1}));
    }
}
BENCHMARK(AskingForTheActiveSlotsData)->Arg(3)->Arg(200)->Unit(benchmark::kMicrosecond);

} // namespace
