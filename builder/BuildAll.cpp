/*
 * Runs whole builder jobs without the window: everything, chosen chapters, or a check that
 * publishes nothing to players. BuildAll goes through the stories first and the three catalogues
 * after them, each under Attempts, so that one failure doesn't stop the rest. CheckAll points the
 * Workplace at a temporary folder, runs the same steps and judges them by the log. PrepareBuilder
 * has to finish before either.
 */
#include "builder/BuildAll.h"

#include "builder/StoryBuilder.h"
#include "builder/catalogues/MenuAssetsDownloader.h"
#include "builder/catalogues/OutfitsAssetsDownloader.h"
#include "builder/catalogues/PostersAssetsDownloader.h"
#include "builder/checks/ShopReview.h"
#include "builder/common/Attempts.h"
#include "builder/common/Workplace.h"
#include "builder/files/RegularDownloaderService.h"
#include "content/FileCacheService.h"
#include "core/ILocalizationManager.h"
#include "core/LanguageProvider.h"
#include "platform/Container.h"

#include <QTemporaryDir>

#include <set>

namespace Code {

namespace {

// Of the menu only the cards of `stories` are made, if any are named, hidden ones too. Of everything else, what is
// enabled is made.
Task<> BuildCatalogue(Container& tool, ICatalogueSource& source, std::set<int> stories)
{
    auto& builder = tool.Get<CatalogueBuilder>();
    auto items = co_await source.GetItems({});
    // The posters are compared while the list is still complete, before disabled ones are removed
    // below.
    if (source.Group().Folder == PostersGroup.Folder)
        builder.TellForgotten(items);
    // An empty set means no choice was made, so the menu then follows IsEnabled like the other
    // catalogues.
    const bool isOfStories = !stories.empty() && source.Group().Folder == MainMenuGroup.Folder;
    std::erase_if(
        items, [&](const auto& item) { return isOfStories ? !stories.contains(item.Id()) : !item.IsEnabled; });
    // An empty catalogue is logged and is not a failure; nothing gets built or published for it.
    if (items.empty())
        co_return tool.Get<JobLog>().Tell("На сервере пока ничего нет: " + source.Group().Name);
    // Counted now because the items are moved away in the next step.
    const auto count = qsizetype(items.size());
    const auto leftOut = co_await builder.Build(source.Group(), std::move(items), {});
    co_await builder.Publish(source.Group(), {});
    // Publishing comes before this verdict. With 2 of 5 items left out the job ends in NotAll,
    // with 5 of 5 in a plain error.
    if (leftOut.size() == count)
        throw std::runtime_error("Не вошло: " + leftOut.join(", ").toStdString());
    if (!leftOut.isEmpty())
        throw NotAll("Не вошло: " + leftOut.join(", "));
}

// Builds one story, hidden chapters included, and its card in the menu.
Task<> CheckStory(Container& tool, int id)
{
    auto& builder = tool.Get<StoryBuilder>();
    const auto run = tool.Get<RegularDownloaderService>().AskOnce();
    const auto stories = co_await builder.Load(true, true, {});
    const auto story = std::ranges::find(stories, id, [](const StoryData& one) { return one.Story->id; });
    if (story == stories.end())
        throw std::runtime_error("Нет такой истории: " + std::to_string(id));
    co_await builder.Build(*story, {});
    // Naming the id gets the card made even if the story is hidden.
    co_await BuildCatalogue(tool, tool.Get<MenuAssetsDownloader>(), {id});
}

} // namespace

Task<> PrepareBuilder(Container& tool)
{
    tool.Get<Workplace>().DoWithoutWindow();
    co_await tool.Get<FileCacheService>().Initialize();
    co_await tool.Get<ILocalizationManager>().Initialize(
        tool.Get<LanguageProvider>(), tool.Get<ILocalizationSenderServer>());
}

Task<> BuildAll(Container& tool, std::vector<int> chapterIds)
{
    auto& builder = tool.Get<StoryBuilder>();
    const auto run = tool.Get<RegularDownloaderService>().AskOnce();
    const bool isHiddenNeeded = !chapterIds.empty();
    Attempts attempts(tool.Get<JobLog>());
    std::set<int> stories;
    // The story is a copy, so removing chapters from it leaves the loaded list as it was. For
    // chapter 101 alone, a story with 101 and 102 keeps only 101, and a story without it is
    // skipped.
    for (auto story : co_await builder.Load(isHiddenNeeded, true, {})) {
        if (!chapterIds.empty())
            std::erase_if(story.Chapters,
                [&](const auto& chapter) { return std::ranges::find(chapterIds, chapter->id) == chapterIds.end(); });
        if (!chapterIds.empty() && story.Chapters.empty())
            continue;
        if (!chapterIds.empty())
            stories.insert(story.Story->id);
        co_await attempts.Try(Quoted(story.Story->name), builder.Build(story, {}, isHiddenNeeded));
    }
    // The set is empty when no chapters were named, and then all enabled cards are made.
    for (ICatalogueSource* source : std::initializer_list<ICatalogueSource*>{&tool.Get<MenuAssetsDownloader>(),
             &tool.Get<OutfitsAssetsDownloader>(), &tool.Get<PostersAssetsDownloader>()})
        co_await attempts.Try(source->Group().Name, BuildCatalogue(tool, *source, stories));
    co_await tool.Get<ShopReview>().Read({});
    // Comes last, so that failures are raised only after every story, catalogue and the shop
    // review had their turn.
    attempts.Finish();
}

Task<> CheckAll(Container& tool, std::optional<int> storyId)
{
    // Deleted with all its contents when the job ends, whether it succeeds or throws.
    const QTemporaryDir aside;
    tool.Get<Workplace>().OnlyCheck(aside.path());
    const auto& log = tool.Get<JobLog>();
    bool isClean = true;
    // Subscribed before the work starts: a single Failure line, even from a step that doesn't
    // throw, makes the whole check fail.
    const auto listening = log.Written.Subscribe(
        [&](const JobLog::Line& line) { isClean = isClean && line.LineKind != JobLog::Kind::Failure; });
    Attempts attempts(log);
    if (!storyId)
        co_await attempts.Try("всё", BuildAll(tool));
    else
        co_await attempts.Try("история", CheckStory(tool, *storyId));
    if (!isClean)
        throw std::runtime_error("Есть что исправить, это названо выше. Ничего не опубликовано");
    log.Close("Исправлять нечего. Ничего не опубликовано");
}

} // namespace Code
