/*
 * Opens and closes the cheats panel and hands its settings on to the daily bonus and snowfall
 * services. The values shown are read back from those services, so the panel holds no copy of
 * them. Construct must run before Awake, which decides by the stored flag whether the button is
 * there.
 */
#include "menu/cheats/MenuCheatsScreen.h"

#include "core/AppSettingsConfig.h"
#include "economy/daily_bonus/DailyBonusSaver.h"
#include "menu/snowfall/SnowfallEffectOrchestrationService.h"
#include "platform/Log.h"

namespace Code {

void MenuCheatsScreen::Construct(const AppSettingsConfig& appSettingsConfig, DailyBonusSaver& dailyBonusSaver,
    SnowfallEffectOrchestrationService& snowfall)
{
    _snowfall = &snowfall;
    _isEnabled = appSettingsConfig.EnableCheatsPanel;
    _dailyBonusSaver = &dailyBonusSaver;
}

void MenuCheatsScreen::Awake()
{
    _cheatsButton->SetActive(_isEnabled);
    _clicks = _cheatsButton->ClickEvent.Subscribe([this] { Show(!_isScreenActive); });
    Show(false);
}

void MenuCheatsScreen::Show(bool isShown)
{
    _isScreenActive = isShown;
    _canvasGroup->SetShown(isShown);
}

bool MenuCheatsScreen::IsDailyBonusForced() const
{
    return _dailyBonusSaver->IsForcedShowingWidget();
}

int MenuCheatsScreen::DailyBonusOffset() const
{
    return _dailyBonusSaver->GetOffset();
}

void MenuCheatsScreen::forceShowDailyBonusWidget(bool isForced)
{
    _dailyBonusSaver->ForceShowingWidget(isForced);
    emit changed();
}

bool MenuCheatsScreen::IsSnowing() const
{
    return _snowfall->IsEnabled();
}

void MenuCheatsScreen::letSnow(bool isOn)
{
    isOn ? _snowfall->Enable() : _snowfall->Disable();
    emit changed();
}

void MenuCheatsScreen::setDailyBonusOffset(const QString& text)
{
    bool isNumber = false;
    // Text that is no number, or one beyond the range of int, also yields 0, so only the flag
    // tells failure from a typed 0.
    const int offset = text.toInt(&isNumber);
    // "abc" fails to parse, "-3" is refused as negative, and "5" leaves the mistake empty, which
    // is what lets the offset be saved below.
    _mistake = !isNumber    ? "Can't parse [" + text + "]"
               : offset < 0 ? "Daily bonus offset should be greater than 0"
                            : QString();
    emit changed();
    if (_mistake.isEmpty())
        _dailyBonusSaver->SetOffset(offset);
    else
        Log::Error(_mistake);
}

} // namespace Code
