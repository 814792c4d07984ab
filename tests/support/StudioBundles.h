/*
 * Builds bundles from the studio's tables with the real builder, in a container made for each
 * publication, and keeps account of what is still to be published. Add collects the written
 * tables; Publish works on its own copy of a part, from which the story and then the two
 * catalogues each take their tables. A table leaves the waiting ones only once it was built and
 * its publishing succeeded, so what failed can be given to Publish again.
 */
#pragma once

#include "builder/BuildAll.h"
#include "builder/BuilderBindings.h"
#include "builder/JobLog.h"
#include "builder/StoryBuilder.h"
#include "builder/catalogues/MenuAssetsDownloader.h"
#include "builder/catalogues/OutfitsAssetsDownloader.h"
#include "platform/Container.h"
#include "platform/Log.h"
#include "reader/WithoutScreen.h"
#include "tests/support/Studio.h"

namespace Code {

// What a studio publishes for readers who get their stories as bundles.
class StudioBundles
{
public:
    using Tables = std::set<QString>; // of the content server
    struct Part
    {
        Tables From;
        // Such a publication leaves the tables it built among the waiting ones, for a full one to
        // follow.
        bool AreOnlyTexts = false; // of chapters
    };

    // From which the server takes them.
    QString Folder() const { return _folder.filePath("lamplight/bundles"); }
    // What was written and isn't published yet. That may be for good: the tool publishes no chapter without slides.
    const Tables& Waiting() const { return _waiting; }
    void Add(const Tables& written) { _waiting.insert(written.begin(), written.end()); }

    // Builds only what is made of these tables, so that dozens of publications take seconds.
    Task<> Publish(ServerAddresses addresses, Part part)
    {
        // The variable holds for the whole process, so it is put back before the first wait:
        // whatever runs meanwhile must not find its data in the tool's folder.
        const auto device = qgetenv("XDG_DATA_HOME");
        qputenv("XDG_DATA_HOME", _folder.path().toUtf8());
        const auto tool = Container::Create();
        ComposeWithoutScreen(*tool, {}, addresses);
        BindBuilder(*tool);
        const auto prepared = PrepareBuilder(*tool);
        qputenv("XDG_DATA_HOME", device);
        co_await prepared;
        // Failed jobs of the story don't throw here, so the log is where their reasons can be
        // read.
        const auto told = tool->Get<JobLog>().Written.Subscribe([](const JobLog::Line& line) {
            if (line.LineKind == JobLog::Kind::Failure)
                Log::Warning(line.Text);
        });
        co_await PublishStory(*tool, part);
        co_await PublishCatalogue(*tool, tool->Get<MenuAssetsDownloader>(), part.From, {"Stories", "ChaptersAll"});
        co_await PublishCatalogue(
            *tool, tool->Get<OutfitsAssetsDownloader>(), part.From, {"WardrobeEntities", "ShopWardrobeEntities"});
        tool->Dispose();
    }

private:
    // Those of these kinds. They are taken out.
    static Tables Take(Tables& tables, const QStringList& kinds)
    {
        Tables taken;
        std::erase_if(tables, [&](const QString& table) {
            // Names are compared whole, up to the first dot or the first slash. "Slides/12.en" is
            // taken by "Slides/12" and by "Slides", but not by "Slides/1", and "ChaptersAll" isn't
            // taken by "Chapters".
            const bool isIt = kinds.contains(table.section('.', 0, 0)) || kinds.contains(table.section('/', 0, 0));
            if (isIt)
                taken.insert(table);
            return isIt;
        });
        return taken;
    }
    Task<> PublishStory(Container& tool, Part& part)
    {
        auto& builder = tool.Get<StoryBuilder>();
        const auto stories = co_await builder.Load(true, true, {});
        const auto story = *std::ranges::find(stories, Studio::Story, [](const auto& one) { return one.Story->id; });
        Tables made;
        // Chapters are made of these, too: none opens that offers what is gone.
        const bool isCatalogueNew = !part.AreOnlyTexts && std::ranges::any_of(part.From, [](const QString& table) {
            // Only the originals count: "Items/1.en" alone doesn't have all chapters built again.
            // This has to be found out before the tables are taken from the part below.
            return table == QString("Items/%1").arg(Studio::Story) || table == QString("outfits/%1").arg(Studio::Story);
        });
        const auto make = [&](QStringList kinds, auto job) -> Task<> {
            // Taken out even if the job fails later, so that the sweep for lost chapters below
            // can't mistake them for published.
            const auto from = Take(part.From, kinds);
            std::optional<uint32_t> version; // a translation has that of its original
            for (const char* locale : {"ru", "en"}) {
                // With a new catalogue the job runs even for a chapter whose own tables didn't
                // change.
                if (from.empty() && !isCatalogueNew)
                    co_return;
                const auto making = job(DownloadParam{.IncludeHiddenChapters = true, .Locale = locale}, version);
                co_await Settled(making);
                if (making.IsFailed())
                    co_return;
                version = making.Result();
            }
            // Reached only when both languages were built. If either fails, these tables go on
            // waiting.
            made.insert(from.begin(), from.end());
        };
        co_await make({"Items", "outfits", "Hairstyles"}, [&](const DownloadParam& param, auto version) {
            return builder.DownloadCommonFiles(story, param, version, {});
        });
        for (const auto& chapter : story.Chapters)
            co_await make({QString("Slides/%1").arg(chapter->id)}, [&](DownloadParam param, auto version) {
                // All six are set alike, so a publication of texts switches off every one of them.
                for (auto* all : {&param.IsBackgrounds, &param.IsIntegralChars, &param.IsSlicedChars, &param.IsMusic,
                         &param.IsSound, &param.IsSlides})
                    *all = !part.AreOnlyTexts;
                return builder.DownloadChapterFiles(story.Story, chapter, param, version, {});
            });
        if (part.AreOnlyTexts)
            made.clear();
        // The loop above took the slides of each chapter the story still has. What is left belongs
        // to removed chapters or is the chapter list, and needs no job of its own.
        made.merge(Take(part.From, {"Slides", "Chapters"})); // of chapters that are gone
        const auto publishing = builder.Publish(story.Story, {});
        co_await Settled(publishing);
        // A failure isn't passed on: nothing is struck off, and the catalogues still get their
        // turn.
        if (!publishing.IsFailed())
            std::erase_if(_waiting, [&](const QString& table) { return made.contains(table); });
    }
    Task<> PublishCatalogue(Container& tool, ICatalogueSource& source, Tables& tables, QStringList kinds)
    {
        const auto from = Take(tables, kinds);
        if (from.empty())
            co_return;
        auto items = co_await source.GetItems({});
        const bool isMenu = source.Group().Folder == MainMenuGroup.Folder; // the other stories have no chapters
        std::erase_if(
            items, [=](const auto& item) { return !item.IsEnabled || (isMenu && item.Id() != Studio::Story); });
        auto& builder = tool.Get<CatalogueBuilder>();
        // Unlike a failed Publish below, a failed build throws out of the whole publication, and
        // its tables stay waiting.
        co_await builder.Build(source.Group(), std::move(items), {});
        const auto publishing = builder.Publish(source.Group(), {});
        co_await Settled(publishing);
        if (!publishing.IsFailed())
            std::erase_if(_waiting, [&](const QString& table) { return from.contains(table); });
    }

    // Deleted from the disk with this object, so a server that reads from Folder() must not
    // outlive it.
    const QTemporaryDir _folder;
    Tables _waiting;
};

} // namespace Code
