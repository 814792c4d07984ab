#pragma once

#include "platform/Json.h"

namespace Code {

// A film on a slide. It lies in a bundle of its own in `Folder`, which each job makes from `Film` on the content
// network; without that it is there already.
struct VideoClipRow
{
    int StoryId = 0;
    int SlideId = 0;
    QString BundleName{};
    QString Folder{};
    QString Film{};

    // Another film under the same name is another edition.
    QString BundleUrl(const QString& edition = {}) const
    {
        return Folder + '/' + (edition.isEmpty() ? "" : edition + '/') + BundleName + ".bundle";
    }
};
BOOST_DESCRIBE_STRUCT(VideoClipRow, (), (StoryId, SlideId, BundleName, Folder, Film))

// So many of a story's first chapters; 0 for all.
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
    QString OutputFolder{};  // below the folder of the program's data, unless it is a whole path
    QString PublishFolder{}; // from which the content network takes "AssetBundles/"
    OrderedMap<int, QString> Abbreviations{};
    std::vector<QString> Translations{}; // languages besides Russian that the content server has
    std::vector<VideoClipRow> VideoClips{};
    // What the checks look at.
    CheckedStory SpeakerCheck{};
    std::vector<int> SpeakerNameChapters{};
    std::vector<CheckedStory> EnglishSpeakerChecks{};
    std::vector<int> VersionCheckStories{};

    QStringList Remarks{}; // what is misspelt there

    // Names the story's folder. No two stories share one.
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
