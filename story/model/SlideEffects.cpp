/*
 * Turns effects and audio settings as sent into their models and fills in defaults for what is
 * missing. Colours pass through ParseHtmlColor, which relies on IsHtmlColor to let through only
 * the lengths it can split.
 */
#include "story/model/SlideEffects.h"

#include <QRegularExpression>

namespace Code {

bool IsHtmlColor(const QString& text)
{
    static const QRegularExpression hexDigits("^#([0-9a-fA-F]{3,4}|[0-9a-fA-F]{6}|[0-9a-fA-F]{8})$");
    return hexDigits.match(text).hasMatch();
}

QColor ParseHtmlColor(const QString& text)
{
    if (!IsHtmlColor(text))
        return Qt::white;
    // The size includes the "#": 4 or 5 characters mean one digit a part, 7 or 9 mean two.
    const int width = text.size() < 6 ? 1 : 2;
    const auto part = [&](int index) {
        const auto digits = QStringView(text).mid(1 + index * width, width);
        // Times 17 repeats a single digit, as 0xF * 17 = 255. So "#f80" gives 255, 136 and 0, and
        // its missing fourth part becomes 255, which is opaque. Alpha comes last here, while Qt's
        // own "#AARRGGBB" has it first, so QColor can't be left to read the text.
        return digits.isEmpty() ? 255 : digits.toInt(nullptr, 16) * (width == 1 ? 17 : 1);
    };
    return QColor(part(0), part(1), part(2), part(3));
}

SlideEffectsModel::SlideEffectsModel(const SlideEffectsDto& dto) : IsEnabled(true)
{
    if (dto.glitch)
        Glitch = {dto.glitch->speed, dto.glitch->amplitude};
    if (dto.gradient_fog)
        Gradient = {ParseHtmlColor(dto.gradient_fog->color), dto.gradient_fog->impulse, dto.gradient_fog->frequency};
    if (dto.background_blur)
        Blur = {dto.background_blur->strength};
    if (dto.color_flash)
        Flash = {ParseHtmlColor(dto.color_flash->color), dto.color_flash->show_speed, dto.color_flash->fade_speed};
    if (dto.zoom)
        Zoom = {ZoomPivot(dto.zoom->pivot), dto.zoom->speed, dto.zoom->strength};
    if (dto.screen_shake)
        Shake = {dto.screen_shake->duration, dto.screen_shake->strength};
}

AudioFadeSettingsModel::AudioFadeSettingsModel(const AudioFadeSettingsDto& dto)
    : FadeInDurationSec(dto.fade_in_duration_sec), FadeOutDurationSec(dto.fade_out_duration_sec),
      StartNewAfterSec(dto.start_new_after_sec)
{
}

// Only an absent volume becomes 100; one sent as 0 stays 0.
AudioVolumeData::AudioVolumeData(const AudioVolumeDto& dto)
    : Sound(dto.sound.value_or(default_volume)), MusicPrimary(dto.music.value_or(default_volume)),
      MusicSecondary(dto.music_secondary.value_or(default_volume))
{
}

} // namespace Code
