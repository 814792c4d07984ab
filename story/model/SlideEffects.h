/*
 * Pairs the records of a slide's visual effects, zoom points, fading and volumes with the models
 * made of them. The records keep the sent names and are listed for Boost.Describe; the models hold
 * parsed colours and enum values instead of text and numbers. Optionals carry the difference
 * between a thing that wasn't sent and one sent with default values from the records into the
 * models. Music has a primary and a secondary track with separate settings, whereas sound fading
 * has only a primary one.
 */
#pragma once

#include <QColor>
#include <QString>

#include <boost/describe.hpp>

#include <optional>

namespace Code {

// The numbers belong to the data: the constructor of SlideEffectsModel casts the sent pivot
// straight to this type, so renumbering would move the zoom to another corner.
enum class ZoomPivot
{
    Center = 0,
    UpperLeft = 1,
    UpperRight = 2,
    BottomLeft = 3,
    BottomRight = 4
};
enum class EffectImpactLevel
{
    // Also the result of ParseVignette by which the check of a slide recognises an unknown word.
    None = 0,
    Poor = 1,
    Medium = 2,
    Strong = 3
};

struct ShakeDto
{
    // The ids of the effect records aren't carried over into the models.
    int id = 0;
    float duration = 0;
    int strength = 0;
};
BOOST_DESCRIBE_STRUCT(ShakeDto, (), (id, duration, strength))

struct GlitchDto
{
    int id = 0;
    float speed = 0;
    float amplitude = 0;
};
BOOST_DESCRIBE_STRUCT(GlitchDto, (), (id, speed, amplitude))

struct GradientDto
{
    int id = 0;
    // Text in one of the forms that IsHtmlColor accepts; anything else turns white in the model.
    QString color;
    bool impulse = false;
    float frequency = 0;
};
BOOST_DESCRIBE_STRUCT(GradientDto, (), (id, color, impulse, frequency))

struct FlashDto
{
    int id = 0;
    QString color;
    float show_speed = 0;
    float fade_speed = 0;
};
BOOST_DESCRIBE_STRUCT(FlashDto, (), (id, color, show_speed, fade_speed))

struct BlurDto
{
    int id = 0;
    float strength = 0;
};
BOOST_DESCRIBE_STRUCT(BlurDto, (), (id, strength))

struct ZoomDto
{
    int id = 0;
    int pivot = 0;
    float speed = 0;
    float strength = 0;
};
BOOST_DESCRIBE_STRUCT(ZoomDto, (), (id, pivot, speed, strength))

struct SlideEffectsDto
{
    std::optional<ShakeDto> screen_shake;
    std::optional<GlitchDto> glitch;
    std::optional<GradientDto> gradient_fog;
    std::optional<FlashDto> color_flash;
    std::optional<BlurDto> background_blur;
    std::optional<ZoomDto> zoom;
};
BOOST_DESCRIBE_STRUCT(SlideEffectsDto, (), (screen_shake, glitch, gradient_fog, color_flash, background_blur, zoom))

struct ShakeModel
{
    float Duration = 0;
    int Strength = 0;
};
struct GlitchModel
{
    float Speed = 0;
    float Amplitude = 0;
};
struct GradientModel
{
    QColor Color;
    bool Impulse = false;
    float Frequency = 0; // pulses a second
};
// Speeds are in parts of the whole way a second.
struct FlashModel
{
    QColor Color;
    // At 0.5 the flash needs two seconds to show fully, at 2 half a second.
    float ShowSpeed = 0;
    float FadeSpeed = 0;
};
struct BlurModel
{
    float Strength = 0;
};
struct ZoomModel
{
    ZoomPivot Pivot = ZoomPivot::Center;
    float Speed = 0;
    float Strength = 0;
};

// What is absent isn't on the slide.
struct SlideEffectsModel
{
    // Leaves the effects disabled. The constructor below enables them even when the record holds
    // no single effect, so whoever calls it decides whether they are on.
    SlideEffectsModel() = default;
    explicit SlideEffectsModel(const SlideEffectsDto& dto);

    bool IsEnabled = false;
    std::optional<ShakeModel> Shake;
    std::optional<GlitchModel> Glitch;
    std::optional<GradientModel> Gradient;
    std::optional<FlashModel> Flash;
    std::optional<BlurModel> Blur;
    std::optional<ZoomModel> Zoom;
};

// "#rgb", "#rgba", "#rrggbb" or "#rrggbbaa".
bool IsHtmlColor(const QString& text);
// White when it is none.
QColor ParseHtmlColor(const QString& text);

struct ZoomPointDto
{
    QString name;
    float speed = 0;
    float strength = 0;
    int pos_x = 0;
    int pos_y = 0;
};
BOOST_DESCRIBE_STRUCT(ZoomPointDto, (), (name, speed, strength, pos_x, pos_y))

struct ZoomPointModel
{
    QString PointName;
    float Speed = 0;
    // A model made without values therefore shows the whole picture, though the record's strength
    // starts at 0.
    float Strength = 1; // at 1 the whole picture is seen
    int PosX = 0;
    int PosY = 0;
};

// The defaults equal those of AudioFadeSettingsModel, which Create uses when no fading object was
// sent. Change both sets together, or the two cases will fade differently.
struct AudioFadeSettingsDto
{
    float fade_in_duration_sec = 1.5F;
    float fade_out_duration_sec = 1;
    float start_new_after_sec = 0.5F;
};
BOOST_DESCRIBE_STRUCT(AudioFadeSettingsDto, (), (fade_in_duration_sec, fade_out_duration_sec, start_new_after_sec))

struct MusicFadingDto
{
    std::optional<AudioFadeSettingsDto> primary;
    std::optional<AudioFadeSettingsDto> secondary;
};
BOOST_DESCRIBE_STRUCT(MusicFadingDto, (), (primary, secondary))

struct SoundFadingDto
{
    std::optional<AudioFadeSettingsDto> primary;
};
BOOST_DESCRIBE_STRUCT(SoundFadingDto, (), (primary))

struct AudioFadeSettingsModel
{
    AudioFadeSettingsModel() = default;
    explicit AudioFadeSettingsModel(const AudioFadeSettingsDto& dto);
    // A slide without a fading object fades with the defaults; one whose object leaves the track out has none for it.
    template <class FadingTrackDto>
    static std::optional<AudioFadeSettingsModel> Create(const std::optional<FadingTrackDto>& fadingTrackDto,
        std::optional<AudioFadeSettingsDto> FadingTrackDto::* track)
    {
        // The result is then 1.5 seconds in, 1 second out and a start after 0.5, whichever track
        // was asked for.
        if (!fadingTrackDto)
            return AudioFadeSettingsModel();
        // The member pointer lets one function serve each track of music and sound. If only
        // primary was sent, &MusicFadingDto::primary gives its settings and
        // &MusicFadingDto::secondary gives nullopt.
        const auto& settings = *fadingTrackDto.*track;
        return settings ? std::optional(AudioFadeSettingsModel(*settings)) : std::nullopt;
    }

    float FadeInDurationSec = 1.5F;
    float FadeOutDurationSec = 1;
    float StartNewAfterSec = 0.5F;
};

struct AudioVolumeDto
{
    std::optional<float> sound, music, music_secondary;
};
BOOST_DESCRIBE_STRUCT(AudioVolumeDto, (), (sound, music, music_secondary))

// In percent.
struct AudioVolumeData
{
    // Serves both as the members' initial value and as the constructor's fallback, so no volume
    // record and an empty one come to the same.
    static constexpr float default_volume = 100;
    AudioVolumeData() = default;
    explicit AudioVolumeData(const AudioVolumeDto& dto);

    float Sound = default_volume;
    float MusicPrimary = default_volume;
    float MusicSecondary = default_volume;
};

} // namespace Code
