#pragma once

#include "builder/common/Remarks.h"
#include "content/bundles/BundleManifests.h"
#include "platform/Task.h"
#include "story/model/ChapterModel.h"

namespace Code {

class BuildOrder;
class Proofreader;
class StoryLists;
class Workplace;

// Packs a story's folders into bundles, and puts them where the content network takes them from: bundles first, then,
// once all has been read as players will read it, the lists, each renamed into its place. What others publish meanwhile
// stays, and so does the entry of whatever has the same contents as before.
class BundlesPublisher
{
public:
    void Construct(
        const Workplace& workplace, const BuildOrder& order, const StoryLists& lists, const Proofreader& proofreader)
    {
        _order = &order;
        _workplace = &workplace;
        _lists = &lists;
        _proofreader = &proofreader;
    }

    struct Outcome
    {
        QStringList LeftOut; // what players don't get, and why
        QStringList Hidden;  // the same of hidden chapters, which nobody reads yet
        QStringList Older;   // the same of what others have built later
        QStringList New;     // what they get
        Code::Remarks Remarks;
    };
    // Publishes what this tool has made of a story. `chapters` are all that the story has now. Throws when nothing new
    // can be read.
    Task<Outcome> Publish(
        StoryBundlesManifest made, StoryManifest entry, Chapters chapters, std::stop_token token) const;

private:
    const Workplace* _workplace = nullptr;
    const BuildOrder* _order = nullptr;
    const StoryLists* _lists = nullptr;
    const Proofreader* _proofreader = nullptr;
};

} // namespace Code
