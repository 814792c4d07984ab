#pragma once

#include "builder/checks/StoryProof.h"
#include "content/bundles/BundleManifests.h"
#include "platform/Task.h"
#include "story/model/ChapterModel.h"

#include <optional>

namespace Code {

class BuildOrder;
class Deliveries;
class Delivery;
class JobLog;
class Proofreader;
class ServedStories;
class StoryLists;
class Workplace;

// Packs a story's folders into bundles, and gives them to players once all has been read as they will read it. What
// others publish meanwhile stays, and so does the entry of whatever has the same contents as before.
class BundlesPublisher
{
public:
    void Construct(const Workplace& workplace, const BuildOrder& order, const StoryLists& lists,
        const ServedStories& stories, const Proofreader& proofreader, const Deliveries& deliveries, const JobLog& log);

    struct Outcome
    {
        QStringList LeftOut;              // what players don't get, and why
        QStringList Hidden;               // the same of hidden chapters, which nobody reads yet
        QStringList Older;                // the same of what others have built later
        StoryBundlesManifest Before, Now; // players' list
        StoryBundlesManifest Made;        // what was made here, unless others have built it later
        Code::Remarks Remarks;
        std::map<QString, Flaws> Untranslated; // by table; see StoryProof
        Code::Chapters Chapters;               // all that the story has now
    };
    // Publishes what this tool has made of a story. Throws when nothing new can be read. Once players have it, nothing
    // breaks it off any more.
    Task<Outcome> Publish(StoryManifest entry, std::stop_token token) const;

private:
    struct Merged;
    struct Packed;

    // Nothing when somebody else has published the story meanwhile.
    Task<std::optional<Outcome>> TryToPublish(
        StoryManifest entry, std::shared_ptr<Delivery> delivery, std::stop_token token) const;
    Task<Merged> Merge(StoryManifest entry, std::shared_ptr<Delivery> delivery, std::stop_token token) const;
    Task<Packed> Pack(Shared<Merged> merged, std::shared_ptr<Delivery> delivery, std::stop_token token) const;

    const Workplace* _workplace = nullptr;
    const BuildOrder* _order = nullptr;
    const StoryLists* _lists = nullptr;
    const ServedStories* _stories = nullptr;
    const Proofreader* _proofreader = nullptr;
    const Deliveries* _deliveries = nullptr;
    const JobLog* _log = nullptr;
};

} // namespace Code
