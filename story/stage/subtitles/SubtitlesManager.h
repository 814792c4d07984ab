#pragma once

#include "core/SubtitlesSettings.h"
#include "platform/Event.h"
#include "story/stage/subtitles/SubtitlesLayer.h"

namespace Code {

class ILocalizationManager;
class StoryAudioPlayer;
struct SlideModel;

// One slide's music is a song: its words stand on the picture.
class SubtitlesManager : public Behaviour
{
    Q_OBJECT
    Q_PROPERTY(Code::SubtitlesLayer* _layer MEMBER _layer)
    QML_NAMED_ELEMENT(SubtitlesManagerBehaviour)
public:
    // Where no story is played there is no player, and nothing is sung.
    void Construct(const SubtitlesSettings* settings, const ILocalizationManager* localization,
        StoryAudioPlayer* storyAudioPlayer);

    bool CheckSubtitlesOnSlide(int storyId, const SlideModel& slide) const;
    // The words begin together with the slide's music.
    void ShowSubtitles();
    void StopSubtitles();

private:
    std::vector<SubtitleLine> ReadSong() const;

    const SubtitlesSettings* _settings = nullptr;
    const ILocalizationManager* _localization = nullptr;
    StoryAudioPlayer* _storyAudioPlayer = nullptr;
    SubtitlesLayer* _layer = nullptr;
    Subscription _starts, _languageChanges;
};

} // namespace Code
