#pragma once

#include "builder/manifests/OwnBundles.h"
#include "builder/story/StoryJob.h"
#include "platform/Task.h"
#include "story/model/ChapterModel.h"

namespace Code {

class PublishedBundles;

// A table among a story's common texts: the ids of chapters whose title picture the content server lacks. New hidden
// chapters aren't published without it.
constexpr auto LostTitlesTable = "lost_titles";

// Chapters open with a picture. All of a story's lie in one bundle, where the game finds them by a table beside it.
class TitlePictures
{
public:
    void Construct(PublishedBundles& published) { _published = &published; }

    // `pictures` has one for each chapter, empty where there is none.
    static void Write(const Chapters& chapters, const std::vector<QString>& pictures, StoryJob& job);
    static JobFolder& FolderIn(StoryJob& job);

    using Bundles = std::vector<AssetBundlesData>;
    // Whether all open chapters have theirs. One that has only just come out may lack it.
    Task<bool> HaveAll(Chapters chapters, Bundles common, OwnBundles own, std::stop_token token) const;
    // Open chapters that begin with another picture, or none, than the content names by now. `files` is the bundle of
    // the table that players have.
    static Chapters FindOld(Chapters chapters, const std::map<QString, QByteArray>& files);
    static bool IsTable(const AssetBundlesData& bundle);
    // A hidden chapter for which this job has no picture keeps the one from before: it may come out at any moment.
    Task<> KeepThoseOfHidden(
        Chapters chapters, Bundles before, OwnBundles own, StoryJob& job, std::stop_token token) const;

private:
    using Files = std::map<QString, QByteArray>;
    // Nothing when it can't be had.
    Task<Files> Read(const QString& bundle, Bundles from, OwnBundles own, std::stop_token token) const;

    PublishedBundles* _published = nullptr;
};

} // namespace Code
