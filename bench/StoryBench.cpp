#include "characters/ILayerModelsResolvingService.h"
#include "content/FileDelivery.h"
#include "content/IAsyncAudioClipsCreateService.h"
#include "content/ILoadImageFromWeb.h"
#include "platform/FrameLoop.h"
#include "platform/ThreadTime.h"
#include "server/INetworkService.h"
#include "server/INetworkWarningManager.h"
#include "story/gameplay/NavigationSlidesService.h"
#include "story/model/ChaptersModelService.h"
#include "story/model/ChaptersModelsStorage.h"
#include "story/model/SeasonsModelService.h"
#include "story/model/SlidesModelService.h"
#include "story/model/StoriesModelService.h"
#include "story/model/StoriesModelsStorage.h"
#include "tests/story/FakeSlots.h"
#include "tests/ui/FakeLocalization.h"

#include <benchmark/benchmark.h>

using namespace Code;

namespace {

// The first chapter of the sample content, again and again, as one of 3,000 slides.
QByteArray MakeChapter()
{
    QFile file(SOURCE_FOLDER "/devserver/content/api/Data/Slides/101.json");
    if (!file.open(QFile::ReadOnly))
        throw std::runtime_error("the sample content is missing");
    // Trimmed first, since the next line drops the first and last characters and these must be the
    // brackets of the array.
    const auto chapter = QString::fromUtf8(file.readAll()).trimmed();
    // Without its brackets the list can be repeated and joined by commas into one longer array.
    const auto slides = chapter.mid(1, chapter.size() - 2);
    // Matches whole six-digit numbers that begin with 101 and keeps the last three digits. In part
    // 0 the id 101005 becomes 200005 and in part 34 it becomes 234005, so copies don't share ids
    // and links between slides stay within their copy.
    static const QRegularExpression slideId("\\b101(\\d{3})\\b");
    QStringList copies;
    // Each text also gets the number of its part in front, so that the copies differ in their
    // texts too.
    for (int part = 0; part < 35; ++part)
        copies << QString(slides)
                      .replace(slideId, QString::number(200 + part) + "\\1")
                      .replace("\"text\": \"", "\"text\": \"" + QString::number(part));
    return ('[' + copies.join(',') + ']').toUtf8();
}

struct SlidesFromBytes : ISlidesDtoService
{
    // Made once; every request parses it again.
    QByteArray bytes = MakeChapter();
    RecordList<SlideDto> GetSlidesDto(int, QString, std::stop_token) override
    {
        // Parsing happens inside the call and into a new vector, so it is part of the time of each
        // load. The bytes must be valid, as the result is dereferenced unchecked.
        return Finished(Shared<std::vector<SlideDto>>(
            std::make_shared<std::vector<SlideDto>>(*Json::Read<std::vector<SlideDto>>(bytes))));
    }
};

// Everything is there at once.
struct Media : ILoadImageFromWeb, IAsyncAudioClipsCreateService, ILayerModelsResolvingService
{
    QString PathOf(const QString& url) override { return url; }
    Task<std::shared_ptr<const Clip>> CreateAudioClipFromUrlAsync(
        QString, AssetsGroups, std::stop_token, Progress) override
    {
        // A null clip: no sound is loaded or decoded in these benchmarks.
        return Finished(std::shared_ptr<const Clip>());
    }
    Task<> ClearAudioClipsInStorage() override { return Finished(); }
    Task<> ClearOnlyGroupsInStorage(std::vector<AssetsGroups>) override { return Finished(); }
    Task<std::vector<SlideGroupModel>> BuildModelsAsync(
        const std::vector<SlideNodeDto>& nodes, ContentDelivery, bool, std::stop_token) override
    {
        // BuildFromNodes needs a list for the layers; only the groups it returns are passed on.
        std::vector<SlideLayerModelPtr> layers;
        return Finished(SlideNodesDtoExtensions::BuildFromNodes(nodes, layers));
    }
};

struct Chapter
{
    FrameLoop loop;
    SlidesFromBytes records;
    Media media;
    FileDeliveryAssetBundles bundles;
    StoriesModelsStorage stories;
    // Declared after everything that Construct hands to it, so it is destroyed before them.
    SlidesModelService service;

    Chapter()
    {
        // Load asks for story 1, so a story with this id is put into the storage before the
        // service is used.
        const auto story = std::make_shared<StoryModel>();
        story->id = 1;
        story->isCompositeWardrobe = true;
        stories.SetStoriesModels({story});
        // The one Media object fills three roles, which is why it is passed three times.
        service.Construct(records, media, media, bundles, stories, media);
    }
    std::shared_ptr<Slides> Load()
    {
        const auto loading = service.GetSlidesModels({1, 1, ContentDelivery::Server, "ru"}, 0, -1, {}, false);
        // No application event loop runs here, so the task moves on only through these steps.
        while (!loading.IsDone())
            loop.Step();
        return loading.Result();
    }
};

// The floor for the next one.
void BareParserOnThreeThousandSlides(benchmark::State& state)
{
    const auto bytes = MakeChapter();
    for (auto _ : state) {
        // A new parser for each run, so the allocation of its buffers counts, as it would for a
        // single load.
        simdjson::dom::parser parser;
        benchmark::DoNotOptimize(parser.parse(bytes.data(), bytes.size()).error());
    }
}
BENCHMARK(BareParserOnThreeThousandSlides)->Unit(benchmark::kMillisecond);

// At most six times the bare parser.
void ThreeThousandSlidesFromBytesToModels(benchmark::State& state)
{
    Chapter chapter;
    for (auto _ : state) {
        auto slides = chapter.Load();
        state.PauseTiming();
        // The slides are let go while the clock is stopped; otherwise freeing thousands of them
        // would count as loading.
        slides.reset();
        state.ResumeTiming();
    }
}
BENCHMARK(ThreeThousandSlidesFromBytesToModels)->Unit(benchmark::kMillisecond);

// 300 stories with 20 chapters each, as a worker has read them.
struct Catalogue : IStoriesDtoService, IChaptersDtoService, ISeasonsDtoService
{
    // The lists are built once and handed out by shared pointer, so a request costs no copy of the
    // records.
    std::shared_ptr<std::vector<StoryDto>> stories = std::make_shared<std::vector<StoryDto>>();
    std::shared_ptr<OrderedMap<int, std::vector<ChapterDto>>> chapters =
        std::make_shared<OrderedMap<int, std::vector<ChapterDto>>>();
    std::shared_ptr<OrderedMap<int, std::vector<SeasonDto>>> seasons =
        std::make_shared<OrderedMap<int, std::vector<SeasonDto>>>();

    Catalogue()
    {
        QFile file(SOURCE_FOLDER "/devserver/content/api/Data/Stories.json");
        if (!file.open(QFile::ReadOnly))
            throw std::runtime_error("the sample content is missing");
        const auto sample = *Json::Read<std::vector<StoryDto>>(file.readAll());
        for (int id = 1; id <= 300; ++id) {
            // All stories are copies of the first sample record and differ only in their id.
            stories->push_back(sample[0]);
            stories->back().id = id;
            (*seasons)[id] = {{.id = 1}, {.id = 2}};
            // Ids stay unique because order is below 100: chapter 7 of story 3 is 307. By integer
            // division orders 1 to 10 fall into season 1 and orders 11 to 20 into season 2.
            for (int order = 1; order <= 20; ++order)
                (*chapters)[id].push_back(
                    {.id = id * 100 + order, .order = order, .enabled = true, .season_id = 1 + order / 11});
        }
    }
    RecordList<StoryDto> GetStoriesDto(Progress, QString, std::stop_token) override { return Send(stories); }
    RecordList<ChapterDto> GetChaptersDto(int, QString, std::stop_token) override
    {
        // Requests for a single story get a null list; the records are available only through the
        // requests for all stories.
        return Send<std::vector<ChapterDto>>();
    }
    RecordListsByStory<ChapterDto> GetAllStoriesChaptersDto(QString, std::stop_token) override
    {
        return Send(chapters);
    }
    RecordList<SeasonDto> GetSeasonsDto(int, QString, std::stop_token) override
    {
        return Send<std::vector<SeasonDto>>();
    }
    RecordListsByStory<SeasonDto> GetAllStoriesSeasonsDto(QString, std::stop_token) override { return Send(seasons); }

    // Without an argument T has to be named, and the result wraps a null pointer.
    template <class T>
    static Task<Shared<T>> Send(std::shared_ptr<T> records = {})
    {
        return Finished(Shared<T>(std::move(records)));
    }
};

// Always online and without popups, so no task waits for a player.
struct Network : INetworkService, INetworkWarningManager
{
    bool IsOnlineMode() const override { return true; }
    void ToggleState(bool) override {}
    bool ShowRequestErrorWidget(const QString&, int, int) override { return false; }
    Task<> CreateErrorPopup() override { return Finished(); }
    Task<> CreateUserBannedPopup() override { return Finished(); }
};

// Under 100 ms on the main thread, none of its frames above 8 ms.
void CatalogueOfThreeHundredStories(benchmark::State& state)
{
    FrameLoop loop;
    Catalogue records;
    Media media;
    Network network;
    FakeSlots slotsService;
    FakeLocalization localization;
    FileDeliveryMenuBundles menuBundles;
    const AppSettingsConfig settings;
    StoriesModelService storiesModels;
    StoriesModelsStorage stories;
    SeasonsModelService seasons;
    ChaptersModelService chaptersModels;
    ChaptersModelsStorage chapters;
    // The services are linked by hand, each after the objects it is given, which all live until
    // the end of the benchmark.
    storiesModels.Construct(records, menuBundles, media, media);
    stories.Construct(settings, storiesModels, localization, network, network);
    seasons.Construct(records, menuBundles);
    chaptersModels.Construct(records, seasons);
    chapters.Construct(chaptersModels, localization, settings, slotsService);

    // The maximum over all iterations and both fills, so a single slow frame decides it.
    double longestFrame = 0;
    // The call that starts the task is measured as a frame too, since work done before its first
    // suspension also blocks the main thread.
    const auto run = [&](auto start) {
        const auto frame = [&](auto work) {
            const auto begin = ThreadTime();
            work();
            longestFrame = std::max(longestFrame, (ThreadTime() - begin) / 1ms);
        };
        // Optional because the task only comes into being inside the measured lambda.
        std::optional<Task<>> filling;
        frame([&] { filling = start(); });
        while (!filling->IsDone())
            frame([&] { loop.Step(); });
        filling->Result();
    };
    for (auto _ : state) {
        run([&] { return stories.FillStoriesModels(nullptr, {}, {}); });
        // Chapters are filled from the finished story models, so this has to come second.
        run([&] { return chapters.FillChaptersModels(stories.StoriesModels(), {}); });
    }
    state.counters["longest frame, ms"] = longestFrame;
}
BENCHMARK(CatalogueOfThreeHundredStories)->Unit(benchmark::kMillisecond);

// The same for every length of the chapter.
void NextSlideOfAChapter(benchmark::State& state)
{
    Chapter chapter;
    auto slides = chapter.Load();
    // Cuts the loaded chapter to the length under test, 80 or 3000 slides.
    slides->resize(state.range(0));
    NavigationSlidesService navigation;
    size_t next = 0;
    // The same first 80 slides are asked in turn at both lengths, so only the size of the chapter
    // differs.
    for (auto _ : state)
        benchmark::DoNotOptimize(navigation.CalcNextSlide(*slides->at(next++ % 80)));
}
BENCHMARK(NextSlideOfAChapter)->Arg(80)->Arg(3000);

} // namespace
