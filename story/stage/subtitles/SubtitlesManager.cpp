/*
 * Connects the song of one slide with the layer that shows its words. ShowSubtitles listens for
 * the start of the music and for a change of language, and both read the song anew, so the texts
 * fit the language of that moment. Construct has to come first.
 */
#include "story/stage/subtitles/SubtitlesManager.h"

#include "content/LocalizedFields.h"
#include "core/ILocalizationManager.h"
#include "platform/Files.h"
#include "platform/Json.h"
#include "story/model/SlideModel.h"
#include "story/sound/StoryAudioPlayer.h"
#include "story/sound/StoryAudioTrack.h"

namespace Code {

namespace {

struct SongLine
{
    int Second = 0;
    OrderedMap<QString, QString> Text; // by language
};
BOOST_DESCRIBE_STRUCT(SongLine, (), (Second, Text))

} // namespace

void SubtitlesManager::Construct(
    const SubtitlesSettings* settings, const ILocalizationManager* localization, StoryAudioPlayer* storyAudioPlayer)
{
    _settings = settings;
    _localization = localization;
    _storyAudioPlayer = storyAudioPlayer;
}

bool SubtitlesManager::CheckSubtitlesOnSlide(int storyId, const SlideModel& slide) const
{
    // The player is tested first, so without one the settings are not touched.
    return _storyAudioPlayer && storyId == _settings->StoryId && slide.id == _settings->SlideId;
}

void SubtitlesManager::ShowSubtitles()
{
    _starts = _storyAudioPlayer->MusicStartedEvent.Subscribe([this](StoryAudioTrack& track) {
        if (track.Type() == StoryAudioTrackType::MusicPrimary)
            _layer->PlaySubtitles(track, ReadSong());
    });
    _languageChanges =
        _localization->OnLocaleChanged.Subscribe([this](const QString&) { _layer->Translate(ReadSong()); });
}

void SubtitlesManager::StopSubtitles()
{
    // Both subscriptions end before the layer is cleared, so neither can fill it again.
    _starts.End();
    _languageChanges.End();
    _layer->StopSubtitles();
}

// In the player's language, or in the one that stands in for it.
std::vector<SubtitleLine> SubtitlesManager::ReadSong() const
{
    const auto song = Json::Read<std::vector<SongLine>>(ReadFile(":/Game/Song.json"));
    std::vector<SubtitleLine> lines;
    // A song that can't be read counts as one without lines.
    for (const auto& [second, texts] : song.value_or(std::vector<SongLine>())) {
        const auto languages = LanguagesFor(_localization->CurrentLocaleCode());
        const auto own = std::ranges::find_if(languages, [&](const QString& one) { return texts.contains(one); });
        // A line with no fitting language stays in the list with an empty text. The layer finds
        // its place by counting lines, and a dropped one would shift those after it.
        lines.push_back({second, own == languages.end() ? QString() : texts.at(*own)});
    }
    return lines;
}

} // namespace Code
