#pragma once

#include "builder/manifests/OwnBundles.h"
#include "platform/Task.h"
#include "story/model/StoryModel.h"

#include <QStringList>

namespace Code {

class JobLog;
class PublishedBundles;
class Workplace;
struct BuilderSettings;

// Which bundles a story has: in the tool's own list, which only has what was made here, and in that of its players.
class StoryLists
{
public:
    static constexpr int OfAllChapters = 0;

    void Construct(
        const BuilderSettings& settings, const Workplace& workplace, PublishedBundles& published, const JobLog& log);

    bool IsMade(int storyId) const;
    // Lists from before also have what others had published. Of those counts what lies in the story's own folder and is
    // there; a film that the studio names may lie on the content network alone.
    OwnBundles ReadOwn(int storyId) const;
    // What players have, with what was made here and isn't published yet.
    Task<StoryBundlesManifest> ReadAll(Shared<StoryModel> story, std::stop_token token) const;
    // Readers keep one that is there, whatever became of it on the server.
    static bool HasTranslation(const StoryBundlesManifest& manifest, int chapterId, const QString& locale);
    // Its files, by name. None when there is none.
    Task<std::map<QString, QByteArray>> ReadTranslation(
        StoryBundlesManifest manifest, int chapterId, QString locale, std::stop_token token) const;
    // Whether players have the chapter in that language, as far as can be told.
    Task<bool> IsRead(int storyId, int chapterId, QString locale, std::stop_token token) const;

    // What a job has made comes into the tool's list. Tells what has changed.
    Task<QStringList> Take(StoryBundlesManifest manifest, std::vector<AssetBundlesData> records,
        std::optional<ChapterBundlesData> chapter, std::stop_token token) const;
    // The chapter, or what all share, is in the tool's list as it was there before.
    Task<> TakeBack(int storyId, int chapterId, StoryBundlesManifest before, std::stop_token token) const;

private:
    QString PathOf(int storyId) const;
    StoryBundlesManifest WithoutStrays(StoryBundlesManifest manifest) const;

    const BuilderSettings* _settings = nullptr;
    const Workplace* _workplace = nullptr;
    PublishedBundles* _published = nullptr;
    const JobLog* _log = nullptr;
};

} // namespace Code
