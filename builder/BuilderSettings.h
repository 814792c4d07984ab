#pragma once

#include "platform/Json.h"

namespace Code {

// A film on a slide. Its bundle lies in `Folder`, and is made from the file `Film` on the content network whenever the
// story's common files are built. Without `Film` the bundle is there already.
struct VideoClipRow
{
    int StoryId = 0;
    int SlideId = 0;
    QString BundleName{};
    QString Folder{};
    QString Film{};

    // `edition` is a hash of the film: a corrected film gets an address of its own, so that players don't keep the old
    // one.
    QString BundleUrl(const QString& edition = {}) const
    {
        return Folder + '/' + (edition.isEmpty() ? "" : edition + '/') + BundleName + ".bundle";
    }
};
BOOST_DESCRIBE_STRUCT(VideoClipRow, (), (StoryId, SlideId, BundleName, Folder, Film))

// How many of a story's chapters a check reads, from the first one on; 0 for all.
struct CheckedStory
{
    int StoryId = 0;
    int ChaptersNumber = 0;
};
BOOST_DESCRIBE_STRUCT(CheckedStory, (), (StoryId, ChaptersNumber))

// What the studio decides for its builder: BuilderSettings.json ships, and the member "Builder" of the file that
// LAMPLIGHT_SETTINGS names overrides it.
struct BuilderSettings
{
    QString OutputFolder{};  // like the next one, counts from the user's data folder unless it is absolute
    QString PublishFolder{}; // from which the content network takes "AssetBundles/"
    OrderedMap<int, QString> Abbreviations{};
    std::vector<QString> Translations{}; // languages besides Russian that the content server has
    std::vector<VideoClipRow> VideoClips{};
    // What the checks look at.
    CheckedStory SpeakerCheck{};
    std::vector<int> SpeakerNameChapters{};
    std::vector<CheckedStory> EnglishSpeakerChecks{};
    std::vector<int> VersionCheckStories{};

    QStringList Remarks{}; // on what is misspelt in the settings

    // The name of the story's folder. Stories that share one aren't built: one would overwrite the other.
    QString GetStoryParam(int storyId) const
    {
        const auto found = Abbreviations.find(storyId);
        return found == Abbreviations.end() ? QString("STORY%1").arg(storyId) : found->second;
    }
};
BOOST_DESCRIBE_STRUCT(BuilderSettings, (),
    (OutputFolder, PublishFolder, Abbreviations, Translations, VideoClips, SpeakerCheck, SpeakerNameChapters,
        EnglishSpeakerChecks, VersionCheckStories))

BuilderSettings ReadBuilderSettings();

// Throws when the deployments of LAMPLIGHT_SETTINGS are misspelt: the tool would take other content, or publish it to
// other players.
void RequireKnownDeployments();

} // namespace Code
