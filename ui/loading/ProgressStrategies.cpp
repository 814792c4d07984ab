/*
 * Strategies that write the texts of a loading screen. Two format each progress report straight
 * into labels; the others are coroutines that run from frame to frame under a stop token, pulsing
 * the text's opacity or cycling through localized hints. Start obtains a new token for each run.
 */
#include "ui/loading/ProgressStrategies.h"

#include "platform/Progress.h"

#include <QRandomGenerator>

#include <cmath>
#include <numbers>

namespace Code {

void TextRoutine::Start()
{
    Forget(Run(_running.Restart()));
}

Task<> TextRoutine::Run(std::stop_token stop)
{
    constexpr double breath = std::numbers::pi;
    // One breath lasts π seconds. At 4.25 breaths the sine below is sin(8.5π) = 1, its peak, so
    // the text rests fully opaque. Adding a whole breath after each rest lands on the next peak.
    double rest =
        4.25 * breath; // where the wait is long it breathes once in a while, and is at its brightest meanwhile
    for (double time = 0; _text; time += FrameLoop::Current().DeltaTime()) {
        auto colour = _text->color();
        // Swings between 0.5 and 1, so the text never fades out entirely.
        colour.setAlphaF(0.75 + 0.25 * std::sin(time * 2));
        _text->setColor(colour);
        if (time < rest) {
            co_await NextFrame(stop);
        } else {
            rest += breath;
            // The ten seconds aren't added to `time`, so the breathing resumes from the peak where
            // it paused.
            co_await Delay(10s, stop);
        }
    }
}

void PercentageProgressStrategy::UpdateProgress(const ProgressContext& progress)
{
    // Cuts the fraction off: 0.999 shows as 99%, and 100% waits for the full value.
    _text->SetText(QString("%1%").arg(int(progress.Value * 100)));
}

void OperationProgressStrategy::UpdateProgress(const ProgressContext& progress)
{
    const float percent = progress.Value * 100;
    // Whole percents go without decimals: 0.5 reads "50%", while 0.125 reads "12.50%".
    const bool hasDecimalPart = std::fmod(percent, 1.f) != 0;
    _text->SetText(QString::number(percent, 'f', hasDecimalPart ? 2 : 0) + "%");
    _operationText->SetText(progress.Info.trimmed().isEmpty() ? QString() : "Loading: " + progress.Info);
}

RandomStatusProgressStrategy::RandomStatusProgressStrategy(Label& text, ILocalizationManager& localization)
    : TextRoutine(text), _localization(localization)
{
    for (size_t i = 0; i < _statuses.size(); ++i)
        _statuses[i] = QString("Auth.Hint%1").arg(i + 1);
}

void RandomStatusProgressStrategy::Start()
{
    // Shuffled once per start and then walked in a circle, so no hint repeats before the others
    // have been shown.
    std::ranges::shuffle(_statuses, *QRandomGenerator::global());
    TextRoutine::Start();
}

Task<> RandomStatusProgressStrategy::Run(std::stop_token stop)
{
    for (;; _currentIndex = (_currentIndex + 1) % _statuses.size()) {
        auto status = co_await Within(_localization.GetLocalizedInterfaceValue(_statuses[_currentIndex]), stop);
        if (status.endsWith('.'))
            status.chop(1); // its own full stop is one of them
        // Shows the hint with no dots up to three, then moves on. A hint "Wait." loses its own
        // stop first, or the last step would have four.
        for (int dots = 0; dots <= 3; ++dots) {
            _text->SetText(status + QString(dots, '.'));
            co_await Delay(DELAY_TIME, stop);
        }
    }
}

Task<> AuthProgressStrategy::Run(std::stop_token stop)
{
    // The pulse runs alongside under the same token while this task fetches the text and sets it
    // once. Awaiting it here would hold the text back.
    Forget(TextRoutine::Run(stop));
    const auto status = co_await Within(_localization.GetLocalizedInterfaceValue(AutorizationKey), stop);
    _text->SetText(status);
}

} // namespace Code
