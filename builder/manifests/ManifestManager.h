#pragma once

#include "builder/manifests/BuildOrder.h"
#include "content/bundles/BundleManifests.h"

#include <QStringList>

#include <map>
#include <optional>
#include <set>

namespace Code {

// How lists of bundles change. Nothing here reads or writes a file.
namespace ManifestManager {

// In place of a number: the job hasn't written slides, and the list keeps the number that it has.
constexpr int PreloadSlidesAsBefore = -2;

// Gives a bundle a later version than the one that it replaces: devices keep what they have of the same version.
void MakeNewer(AssetBundlesData& bundle, const AssetBundlesData& known);

// All addresses in a list.
std::set<QString> UrlsIn(const StoryBundlesManifest& list);

// "TL/TL_1": the folder in which all of a chapter's bundles were made. Empty without any.
QString PlaceOf(const std::vector<AssetBundlesData>& bundles);

// The newest version of that folder that the list names; 0 for none.
uint32_t NewestVersion(const StoryBundlesManifest& manifest, const QString& place);

// Enters what a job has made into the list. A bundle that is there already gets the next version, and what the job
// didn't make stays. When a chapter was made in another folder before, its old bundles go. Returns the changes in
// words.
QStringList UpdateStoryBundlesManifest(StoryBundlesManifest& manifest,
    const std::vector<AssetBundlesData>& commonBundles, const std::optional<ChapterBundlesData>& chapter);

// Copies the bundles that a job has made from the list `all` into `own`, the list of what this tool has made. Without
// a chapter's id they are those that all chapters share.
void Take(StoryBundlesManifest& own, const StoryBundlesManifest& all, const std::vector<AssetBundlesData>& made,
    std::optional<int> chapterId);

// Pictures and sounds that the lists among the `texts` don't name any more go. Those of a chapter come in the order in
// which its slides name them.
void FollowLists(std::vector<AssetBundlesData>& bundles, const std::map<QString, QByteArray>& texts);

// Chapters that the story no longer has go, the others get their numbers; `orders` has them by id.
void FollowStory(StoryBundlesManifest& manifest, const std::map<int, int>& orders);

// Enters the newest version of each chapter's bundles, and of those that all chapters share.
void UpdateFolderVersions(StoryBundlesManifest& manifest);

// Takes out of the tool's list what was begun before somebody had ended what players have, and returns it. A chapter's
// texts also give way to what others have made of its other texts and translations: they belong together.
StoryBundlesManifest TakeOlder(StoryBundlesManifest& mine, const Readings& whenMade,
    const StoryBundlesManifest& published, const Readings& whenPublished);

// Both lists as one. What is in both comes from `mine`.
StoryBundlesManifest Merge(StoryBundlesManifest published, const StoryBundlesManifest& mine);

// Which numbers stay beside a list that has changed: its own, and those of chapters that it has no longer, so that they
// don't come back older.
void FollowList(Readings& readings, const StoryBundlesManifest& list);

} // namespace ManifestManager

} // namespace Code
