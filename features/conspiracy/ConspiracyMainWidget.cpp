/*
 * Lays out the card table: a row for each conspirator, with one card face down and one face up for
 * each point, and a bar for the progress of the best. Show clears the table and deals under a new
 * token of _dealing, which closing stops. The rows are made once in Awake and shared by loading,
 * dealing and greying, while their cards are replaced at each deal. _isShown also settles the case
 * where the table is opened again while it is still closing.
 */
#include "features/conspiracy/ConspiracyMainWidget.h"

#include "platform/Files.h"
#include "platform/Images.h"
#include "platform/Tween.h"
#include "story/gameplay/OpenStory.h"
#include "story/screen/IStoryScreen.h"
#include "ui/loading/ScreenBlackout.h"

#include <QScopeGuard>

namespace Code {

namespace {

constexpr Seconds CardMoveDuration = 0.1s, CardFlipDuration = 0.05s, TimeToTurnGrey = 1s;
constexpr auto ConspiratorsNeeded = IConspiracyService::ConspiratorsNeeded;
constexpr int Columns = 4; // beside the cards that lie face down

} // namespace

void ConspiracyMainWidget::Construct(const ConspiracyConfig& conspiracyConfig, IConspiracyService& conspiracyService,
    const OpenStory& open, IStoryScreen& storyScreen, CardView::Factory& cards,
    ConspiracyInfoPopup::Factory& infoPopups, BigCardPopup::Factory& bigCardPopups)
{
    _conspiracyConfig = &conspiracyConfig;
    _conspiracyService = &conspiracyService;
    _open = &open;
    _storyScreen = &storyScreen;
    _cards = &cards;
    _infoPopups = &infoPopups;
    _bigCardPopups = &bigCardPopups;
}

void ConspiracyMainWidget::Awake()
{
    _canvasGroup->SetShown(false);
    // All rows have to be in place before the first picture is loaded: LoadPicture keeps a
    // reference to its row while it waits, and a growing vector could move it.
    for (const auto& conspirator : _conspiracyConfig->Conspirators)
        _rows.push_back({conspirator});
    for (size_t row = 0; row < _rows.size(); ++row)
        Forget(LoadPicture(row));
}

QImage ConspiracyMainWidget::Background() const
{
    return _open->PreviousBackground;
}

// Cards that were dealt before the picture came get it, too.
Task<> ConspiracyMainWidget::LoadPicture(size_t index)
{
    auto& row = _rows[index];
    row.picture = co_await DecodeImageAsync(ReadFile(row.conspirator.CardFront), Life());
    for (const auto& card : row.cards)
        if (card)
            card->SetCardSprite(row.picture);
}

void ConspiracyMainWidget::Show(ConspiracyMainWidgetShowMode mode)
{
    // An open table is dealt again only if there is something to explain. Setting _isShown here
    // also keeps a closing that is still darkening from hiding the new cards.
    if (std::exchange(_isShown, true) && mode == ConspiracyMainWidgetShowMode::None)
        return;
    RemoveCards();
    _canvasGroup->SetShown(true);
    Forget(FillCardsAsync(mode, _dealing.Restart()));
}

void ConspiracyMainWidget::RemoveCards()
{
    // The subscriptions to taps go before the cards they belong to.
    _taps.EndAll();
    for (auto& row : _rows)
        for (const auto& card : std::exchange(row.cards, {}))
            card->Destroy();
}

Task<> ConspiracyMainWidget::FillCardsAsync(ConspiracyMainWidgetShowMode mode, std::stop_token closed)
{
    const bool isExplained = mode != ConspiracyMainWidgetShowMode::None;
    // While something is to be explained the table can't be closed by its button. The guard frees
    // the button however the dealing ends, and holds a Ref because the button may be gone by then.
    _closeButton->SetInteractable(!isExplained);
    const auto letGo = qScopeGuard([button = Ref(_closeButton)] {
        if (button)
            button->SetInteractable(true);
    });
    co_await FillProgressBar(closed);
    for (size_t row = 0; row < _rows.size(); ++row) {
        co_await Deal(row, 0);
        // The card's movement doesn't know the token, so it is checked after each card; otherwise
        // dealing would go on after closing.
        ThrowIfStopped(closed);
    }
    for (size_t row = 0; row < _rows.size(); ++row)
        co_await DealFaces(row, closed);
    if (_conspiracyService->GetConspiracyState() == ConspiracyState::ConspiracyHappened) {
        co_await Delay(0.3s, closed);
        TurnGreyWhoDidNotJoin();
        co_await Delay(TimeToTurnGrey, closed);
    }
    if (!isExplained)
        co_return;
    co_await Delay(0.3s, closed);
    _infoPopups->Create(*this, mode == ConspiracyMainWidgetShowMode::ConspiracyHappened
                                   ? ConspiracyInfoPopup::ConspiracyHappenedText
                                   : ConspiracyInfoPopup::TutorText);
}

// Shows how far the best four have come.
Task<> ConspiracyMainWidget::FillProgressBar(std::stop_token closed)
{
    const int threshold = _conspiracyConfig->ThresholdPointsValue;
    std::vector<int> points;
    // Points beyond the threshold don't make up for somebody else's lack. With four needed and a
    // threshold of 4, points of 6, 3, 1, 0 and 0 count as 4, 3, 1 and 0, which fills 8 / 16 = 0.5
    // of the bar. The threshold has to be above 0.
    for (const auto& row : _rows)
        points.push_back(std::clamp(_conspiracyService->GetConspiratorPoints(row.conspirator), 0, threshold));
    std::ranges::sort(points, std::greater());
    // Also adds zeros when there are fewer conspirators than needed.
    points.resize(ConspiratorsNeeded);
    const double amount = std::accumulate(points.begin(), points.end(), 0.) / (double(ConspiratorsNeeded) * threshold);
    const auto fill = [this](double now) {
        _progress = now;
        emit progressChanged();
    };
    // Starts from the last value shown, so on a second deal the bar moves on from there.
    return Tween(_progress, amount, 0.5s, fill).Start(closed).Ended();
}

Task<CardView*> ConspiracyMainWidget::Deal(size_t index, double column)
{
    auto& row = _rows[index];
    auto& card = _cards->Create(*_parentTransform);
    row.cards.push_back(&card);
    card.SetCardSprite(row.picture);
    // Each card comes from the middle of the lower edge, just out of the table, and moves to its
    // column and row. The column may be a fraction.
    card.setPosition({(_parentTransform->width() - _cardSize.width()) / 2, _parentTransform->height()});
    co_await card.PlayLocalMoveAnimation(
        {(_cardSize.width() + _cardOffset) * column, (_cardSize.height() + _cardOffset) * double(index)},
        CardMoveDuration);
    co_return &card;
}

// Deals a card for each point. If there are more than places, they lie closer, and cover each other.
Task<> ConspiracyMainWidget::DealFaces(size_t index, std::stop_token closed)
{
    const auto& conspirator = _rows[index].conspirator;
    const int count = std::max(0, _conspiracyService->GetConspiratorPoints(conspirator));
    // Seven cards get a step of 3 / 6 = 0.5 and lie at columns 1, 1.5 and so on up to 4, so the
    // last one still ends at the fourth place. Up to four cards keep whole columns.
    const double step = count > Columns ? (Columns - 1.) / (count - 1) : 1;
    for (int i = 0; i < count; ++i) {
        auto& card = *co_await Deal(index, 1 + step * i);
        card.SetCardName(conspirator.CardName);
        // The handler holds its own copy of the conspirator, as a tap comes long after this
        // coroutine has ended.
        _taps += card.Clicked.Subscribe([this, conspirator] { _bigCardPopups->Create(*this, conspirator); });
        co_await card.PlayFlipAnimation(CardFlipDuration);
        ThrowIfStopped(closed);
    }
}

void ConspiracyMainWidget::TurnGreyWhoDidNotJoin()
{
    // The flag decides here, not the points, and the card that lies face down turns grey with its
    // row.
    for (const auto& row : _rows)
        if (!_conspiracyService->IsConspiratorFlagSet(row.conspirator))
            for (const auto& card : row.cards)
                card->TurnGrey(TimeToTurnGrey);
}

void ConspiracyMainWidget::Close()
{
    if (std::exchange(_isShown, false))
        Forget(CloseInTheDark());
}

Task<> ConspiracyMainWidget::CloseInTheDark()
{
    // Dealing stops at once, but the cards dealt so far stay in view until the screen is dark.
    _dealing.Stop();
    auto& blackout = _storyScreen->Blackout();
    co_await blackout.Darken(Life());
    if (_isShown) // the story has opened them again
        co_return;
    _canvasGroup->SetShown(false);
    // Raised while the screen is still dark, so what the listeners change at once isn't seen
    // before the light returns.
    CloseEvent();
    co_await blackout.DoFade(0, 0s, 0s, 0.85s, Life());
}

} // namespace Code
