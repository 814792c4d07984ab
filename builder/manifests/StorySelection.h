#pragma once

#include "builder/checks/StoryProof.h"
#include "content/bundles/BundleManifests.h"

#include <QStringList>

#include <set>

namespace Code {

// Which of a story's new bundles players get: all that can be read. Where something can't, they keep what they have.
class StorySelection
{
public:
    // Nobody reads `hidden` chapters yet, so whatever is wrong with them keeps nothing else from players. Without
    // `hasButtons` the report names no buttons of the tool's window.
    StorySelection(
        StoryBundlesManifest published, StoryBundlesManifest wanted, std::set<int> hidden = {}, bool hasButtons = true);

    // What would be published as things stand.
    const StoryBundlesManifest& List() const { return _list; }
    // Takes back what the proof of that list found fault with. False when nothing changes any more.
    bool Correct(const StoryProof& proof);
    // What stays out, and why; and the same of hidden chapters, which nobody waits for.
    QStringList Report() const;
    QStringList ReportOfHidden() const;
    // Whether players would get nothing new, since all of it has faults.
    bool IsInVain() const;

private:
    bool HasNewCommon() const;
    void BeginAgain(bool withOldCommon);
    bool TakeBackCommon(const Flaws& flaws);
    // What became of the chapter.
    enum class Outcome
    {
        Stays,
        Changes,
        BeginsAgain // with other common bundles
    };
    Outcome Correct(const ChapterBundlesData& chapter, const StoryProof::Chapter& proof);
    Outcome TakeBack(const ChapterBundlesData& chapter, const Flaws& flaws);
    Outcome FindWhoSpoilt(const ChapterBundlesData& chapter, const Flaws& flaws);
    void Leave(const ChapterBundlesData& chapter, const QString& locale, const Flaws& flaws);

    const StoryBundlesManifest _published, _wanted;
    const std::set<int> _hidden;
    const bool _hasButtons; // whether the report may name buttons
    StoryBundlesManifest _list;
    // What is wrong with what players have already, by chapter, 0 for the common bundles.
    std::map<int, QString> _known;
    bool _hasOldCommon = false, _isCommonBad = false;
    using Notes = std::map<QString, QString>; // by what they are about
    Notes& NotesOn(const ChapterBundlesData& chapter);
    Notes _notes, _notesOfHidden;
};

} // namespace Code
