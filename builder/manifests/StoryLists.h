#pragma once

#include "builder/manifests/BuildOrder.h"
#include "builder/manifests/OwnBundles.h"
#include "platform/Task.h"
#include "story/model/StoryModel.h"

#include <QStringList>

#include <map>
#include <set>

namespace Code {

class FormerTranslation;
class JobLog;
class PublishedBundles;
class Workplace;
struct BuilderSettings;

// Which bundles a story has: in the tool's own list, which only has what was made here, and in that of its players.
class StoryLists
{
public:
    static constexpr int OfAllChapters = 0; // in place of a chapter's id: what all chapters share
    // The bundle with a chapter's texts in one language; null when there is none. What all share has one for all
    // translations.
    static const AssetBundlesData* FindTexts(const StoryBundlesManifest& list, int chapterId, const QString& locale);

    void Construct(const BuilderSettings& settings, const Workplace& workplace, const BuildOrder& order,
        PublishedBundles& published, const JobLog& log);

    // Within the tool's folder, and within that of a platform's players.
    QString PathOf(int storyId) const;

    bool IsMade(int storyId) const;
    // What this tool has made of the story. Older lists also name what others had published: such a bundle counts only
    // if it lies in the story's own folder and still exists. A film without a file in the settings always counts: it
    // may lie on the content network alone.
    OwnBundles ReadOwn(int storyId) const;
    // What players have, with what was made here since.
    Task<StoryBundlesManifest> ReadAll(Shared<StoryModel> story, std::stop_token token) const;
    // The chapter's translation; empty when there is none.
    Task<FormerTranslation> ReadTranslation(
        StoryBundlesManifest manifest, int chapterId, QString locale, std::stop_token token) const;
    // Whether players have any text of the chapter in that language. True when nobody can tell.
    Task<bool> IsRead(int storyId, int chapterId, QString locale, std::stop_token token) const;

    // When the content was read for the story's bundles.
    class Dates
    {
    public:
        // Of a bundle that players have or that was made here. What players have is as old as its end: nobody knows
        // better.
        Reading Of(const AssetBundlesData& bundle) const;

    private:
        friend StoryLists;
        Readings _published, _made;
    };
    Dates ReadDates(int storyId) const;
    // Enters what a job has made into the tool's list, and when the content was read for it. Returns the changes in
    // words.
    Task<QStringList> Take(StoryBundlesManifest manifest, std::vector<AssetBundlesData> records,
        std::optional<ChapterBundlesData> chapter, Readings readings, std::stop_token token) const;
    // Undoes jobs: in the tool's list the chapter, or what all chapters share, is again as it was `before`.
    Task<> TakeBack(int storyId, int chapterId, StoryBundlesManifest before, std::stop_token token) const;
    // Gives bundles that were made here the entries that players have of them. `known` has these by the `Url` before.
    using Entries = std::map<QString, AssetBundlesData>;
    Task<> TakeEntries(int storyId, Entries known, std::stop_token token) const;
    // Notes that players have these bundles, which were made here, or had them.
    Task<> NotePublished(int storyId, std::set<QString> urls, std::stop_token token) const;

private:
    QString PlaceOf(int storyId) const;
    StoryBundlesManifest AddOwn(StoryBundlesManifest published) const;
    StoryBundlesManifest WithoutStrays(StoryBundlesManifest manifest) const;

    const BuilderSettings* _settings = nullptr;
    const Workplace* _workplace = nullptr;
    const BuildOrder* _order = nullptr;
    PublishedBundles* _published = nullptr;
    const JobLog* _log = nullptr;
};

} // namespace Code
