/*
 * Turns each event the player must hear of into a pair of text keys, and shows them all through
 * Tell, whose task ends when the popup is closed.
 */
#include "features/fortune_wheel/FortuneWheelNotices.h"

#include "ui/popups/IPopupBuilderService.h"

namespace Code {

Task<> FortuneWheelNotices::TellOfFailure() const
{
    return Tell("RequestErrorWidget.Header", "UnavailableAds.TryLater", true);
}

Task<> FortuneWheelNotices::TellOfRefusal() const
{
    return Tell("ChoiceWidget.Oops", "UnavailableAds.TryLater", true);
}

Task<> FortuneWheelNotices::TellOfRefusedChoice() const
{
    return Tell("ChoiceWidget.Oops", "FortuneWheel.ChoiceRefused", true);
}

Task<> FortuneWheelNotices::TellOfNoConnection() const
{
    return Tell("NetworkFailed.Header", "ChoiceWidget.NothingTaken", true);
}

Task<> FortuneWheelNotices::TellOfUnshownPrizes() const
{
    return Tell("Resrart.Attention", "FortuneWheel.SpinCounted", false);
}

Task<> FortuneWheelNotices::TellOfTooFewDonuts() const
{
    return Tell("ChoiceWidget.Oops", "ChoiceWidget.TooLittle", true);
}

Task<> FortuneWheelNotices::TellOfNewPrice() const
{
    return Tell("ChoiceWidget.Oops", "ChoiceWidget.PriceChanged", true);
}

// The pointers are used after a wait, so title and content must outlive the task, as the literals
// passed here do.
Task<> FortuneWheelNotices::Tell(const char* title, const char* content, bool isError) const
{
    constexpr bool once = false; // whoever waits for the end needs a popup of their own
    const auto popup = co_await _popups->NewAnimatedPopup("CreateErrorPopupAsync")
                           .WithTitle(title, isError ? PopupTitleType::Error : PopupTitleType::Default)
                           .AddContent(content)
                           .WithCloseButtons()
                           .CreateAndShow(once);
    // If no popup was made, the task ends at once, and callers such as the controller's Start go
    // on instead of hanging.
    if (popup)
        co_await popup->WaitForClose();
}

} // namespace Code
