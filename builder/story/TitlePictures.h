#pragma once

#include "builder/manifests/OwnBundles.h"
#include "builder/story/StoryJob.h"
#include "platform/Task.h"
#include "story/model/ChapterModel.h"

namespace Code {

class PublishedBundles;

// In a story's common texts: the ids of chapters whose picture the server lacks. They wait for it while they are
// hidden.
constexpr auto LostTitlesTable = "lost_titles";

// Chapters open with a picture. All of a story's lie in one bundle, where the game finds them by a table beside it.
class TitlePictures
{
public:
    void Construct(PublishedBundles& published) { _published = &published; }

    // One for each chapter; empty where it has none.
    static void Write(const Chapters& chapters, const std::vector<QString>& pictures, StoryJob& job);
    static JobFolder& FolderIn(StoryJob& job);

    using Bundles = std::vector<AssetBundlesData>;
    // Of one that has only just come out it may be missing, and so may the table.
    Task<bool> HaveAll(Chapters chapters, Bundles common, OwnBundles own, std::stop_token token) const;
    // A hidden chapter that this job has none for keeps that from before: it may come out at any moment.
    Task<> KeepThoseOfHidden(
        Chapters chapters, Bundles before, OwnBundles own, StoryJob& job, std::stop_token token) const;

private:
    using Files = std::map<QString, QByteArray>;
    // Nothing when it can't be had.
    Task<Files> Read(const QString& bundle, Bundles from, OwnBundles own, std::stop_token token) const;

    PublishedBundles* _published = nullptr;
};

} // namespace Code
