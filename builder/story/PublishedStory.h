#pragma once

#include "builder/checks/StoryProof.h"
#include "content/bundles/BundleManifests.h"
#include "story/model/ChapterModel.h"

#include <set>

namespace Code {

class JobLog;

// All that is known of a story once it was published: what players got and have lost, and what is left to do. Only here
// it is put into words, so that no part of it is told in two ways. Its parts are its chapters, by id, and what all of
// them share (StoryLists::OfAllChapters).
struct PublishedStory
{
    bool HasButtons = true;                      // advice may name those of the tool's window
    bool IsOpen = true;                          // players see the story
    Code::Chapters Chapters{};                   // as the content server has them by now
    StoryBundlesManifest Before{}, Now{};        // players' list
    StoryBundlesManifest Made{};                 // what was built here, unless others did it later; also what stays out
    std::map<QString, Flaws> Untranslated{};     // by table: what players read in Russian, of what all chapters share
    std::set<int> Failed{};                      // parts of which the last build has failed in some language
    std::map<int, Flaws> Corrected{};            // by part: what players have in an older version
    std::map<QString, Code::Chapters> Unbuilt{}; // by language: those with a finished translation that nobody has built

    // Whether players' list has changed.
    bool HasNews() const;
    // What players got and have lost.
    void TellNews(const JobLog& log) const;
    // What isn't as its writer wants it yet, and how they get it there.
    void TellLeft(const JobLog& log) const;

private:
    // Parts of which players have a new version, with " (en)" where only that translation is new.
    std::map<int, QString> FindNew() const;
    std::vector<ChapterBundlesData> FindGone() const;
    void TellHidden(const JobLog& log) const;
};

} // namespace Code
