/*
 * Supplies the screen at a chapter's end with its texts and amounts, and notices when the server
 * takes too long. Show and SetBusy both go through Change, which starts or stops the countdown
 * when waiting begins or ends. If the countdown runs out, _isServerSilent turns true.
 */
#include "story/widgets/ending/LastSlideScreen.h"

#include "platform/FrameLoop.h"
#include "story/gameplay/OpenStory.h"
#include "ui/kit/Theme.h"
#include "ui/screens/LetLook.h"
#include "ui/screens/PlayerReturns.h"

namespace Code {

namespace {
constexpr Seconds Patience = 10s;
}

void LastSlideScreen::Start()
{
    _coming = _returns->WhenSeenAgain(*this, [this] { SeenAgain(); });
    Forget(_statsView->SetStats(_open->Slot(), _open->currentChapterId, _open->previousChapter, false));
    if (IsWaiting())
        Forget(WaitForServer());
    Forget(LetLook(*_canvasGroup, UntilOutOfTheDark, Life()));
}

int LastSlideScreen::Season() const
{
    return _open->FirstSlideText.SeasonOrder;
}

int LastSlideScreen::Order() const
{
    return _open->FirstSlideText.ChapterOrder;
}

QVariantList LastSlideScreen::Bonuses() const
{
    // An unknown bonus counts as all zeros and gives an empty list. Amounts of 5, 0 and 20 give
    // two entries, the chapter's and the season's.
    const auto given = _end.Bonus.value_or(AccrualEndOfChapterBonusModel());
    QVariantList bonuses;
    for (const auto& [donuts, text] :
        {std::pair(given.Donuts, "ChapterEnd.Bonus"), std::pair(given.FirstChapterBonusDonuts, "ChapterEnd.FirstBonus"),
            std::pair(given.SeasonBonusDonuts, "ChapterEnd.SeasonBonus")})
        if (donuts > 0)
            bonuses << QVariantMap{{"donuts", donuts}, {"text", text}};
    return bonuses;
}

QString LastSlideScreen::AdBonus() const
{
    // Nothing without an advertisement, a bare plus for an amount of 0, and a plus with the figure
    // otherwise.
    return !_end.AdBonus ? "" : *_end.AdBonus == 0 ? "+" : "+" + Theme::figure(*_end.AdBonus);
}

void LastSlideScreen::Show(const ChapterEnd& end)
{
    Change([&] { _end = end; });
}

void LastSlideScreen::SetBusy(bool isBusy)
{
    Change([&] { _isBusy = isBusy; });
}

void LastSlideScreen::Change(const std::function<void()>& change)
{
    const bool wasWaiting = IsWaiting();
    change();
    // Passing from busy to saving without a gap is one wait, so its countdown goes on.
    if (wasWaiting != IsWaiting()) {
        _isServerSilent = false;
        _waiting.Stop();
        if (IsWaiting())
            Forget(WaitForServer());
    }
    emit changed();
}

Task<> LastSlideScreen::WaitForServer()
{
    co_await Delay(Patience, _waiting.Restart());
    _isServerSilent = true;
    emit changed();
}

} // namespace Code
