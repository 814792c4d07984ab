/*
 * Keeps the number of spins and derives from it the fill of the bar, the spins left and the popups
 * that explain them. RefreshRageBarValue emits the signal on which QML reads the derived values
 * again. A tapped mark and a mark just reached both go through Open, with different news, while
 * the general text uses the popup builder.
 */
#include "features/fortune_wheel/ui/FortuneRageBarView.h"

#include "core/ILocalizationManager.h"
#include "ui/popups/IPopupBuilderService.h"

namespace Code {

void FortuneRageBarView::Construct(
    IPopupBuilderService& popupBuilder, ILocalizationManager& localization, FortuneIntermediatePrize::Factory& prizes)
{
    _popupBuilder = &popupBuilder;
    _localization = &localization;
    _prizes = &prizes;
}

void FortuneRageBarView::RefreshRageBarValue(int spins)
{
    _spins = spins;
    emit changed();
}

double FortuneRageBarView::RemapBarValue(int spins)
{
    struct Segment
    {
        int From, To;
        double Start, End;
    };
    // Spins are spread evenly within a segment: 10 give 0.188 * 10 / 25 = 0.0752. A shared border
    // belongs to the lower segment, so 25 give 0.188, while 26 already give 0.29 + 0.256 / 35,
    // about 0.297. 100 give 0.93, and only more than 100 fill the bar.
    constexpr Segment segments[] = {{0, 25, 0, 0.188}, {25, 60, 0.29, 0.546}, {60, 100, 0.66, 0.93}};
    for (const auto& [from, to, start, end] : segments)
        if (spins <= to)
            return start + (end - start) * std::max(spins - from, 0) / (to - from);
    return 1;
}

int FortuneRageBarView::SpinsLeft() const
{
    // 40 spins leave 60. At 100 or more a whole new round of 100 is shown, never zero or less.
    return _spins < FortuneRageMax ? FortuneRageMax - _spins : FortuneRageMax;
}

QList<int> FortuneRageBarView::Marks() const
{
    QList<int> marks;
    for (const auto& mark : FortuneRageMarks)
        marks << mark.Spins;
    return marks;
}

void FortuneRageBarView::ShowRageBarInfo()
{
    const auto text = _localization->GetLocalizedValueWithoutAsync(
        "RageBarWidget.RageBarInfo", ILocalizationManager::Tables::Interfaces);
    auto popup = _popupBuilder->NewAnimatedPopup("ShowRageBarInfoAsync");
    popup.WithTitle("Resrart.Attention")
        .AddContent(ToConstantLocalizedString(QString(text).replace("{0}", QString::number(SpinsLeft()))))
        .AddPrimaryButton("RageBarWidget.RageBarInfoButton", [](auto& open) { open.Close(); });
    Forget(popup.CreateAndShow(Life()));
}

void FortuneRageBarView::ShowIntermediatePrizeInfo(int mark)
{
    // The number is an index into the marks, not a number of spins; at() throws when it is out of
    // range.
    const auto& prize = FortuneRageMarks.at(mark);
    Open({.Mark = prize, .SpinsUntilPrize = std::max(prize.Spins - _spins, 0)});
}

// Announces the mark, after the bar has been seen to reach it.
Task<> FortuneRageBarView::ShowIntermediatePrizePopupAsync(FortuneRageMark mark)
{
    // The last mark waits longer than the others.
    co_await Delay(mark.Spins == FortuneRageMax ? 700ms : 200ms);
    const TaskSource<> closed;
    // The subscription is held in a variable so that it lasts through the wait below. The handler
    // refers to closed, which is declared first and so is destroyed after it.
    const auto closing = Open({.Mark = mark, .IsJustReached = true}).OnCloseEvent.Subscribe([&] { closed.Finish(); });
    co_await closed.GetTask();
}

// Opens the popup within the wheel, so that it closes with the wheel.
FortuneIntermediatePrize& FortuneRageBarView::Open(const FortuneMarkNews& news)
{
    auto& prize = _prizes->Create(news);
    prize.setParentItem(_popupParent);
    return prize;
}

} // namespace Code
