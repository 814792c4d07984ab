/*
 * Keeps a column of letter cards in step with MailService. Start subscribes to the service's
 * events before it asks for fresh letters, so none of their news is missed. ShowLetters adds
 * missing cards in batches, and UpdateLetter changes or removes single ones. LateUpdate tells the
 * service which cards are near the view, and the service brings their texts in that order. Cards
 * are held by Ref, so one that has vanished reads as null and has to be checked for.
 */
#include "features/mail/MailScreen.h"

#include "features/mail/MailService.h"
#include "platform/Layout.h"
#include "platform/SettledWithin.h"
#include "server/AnalyticsEvent.h"
#include "ui/screens/IMainMenuScreensManager.h"
#include "ui/screens/LetLook.h"

namespace Code {

void MailScreen::Construct(MailService& mailService, MessageElementWidget::Factory& messageElementFactory,
    IMainMenuScreensManager& mainMenuScreensManager)
{
    _mailService = &mailService;
    _messageElementFactory = &messageElementFactory;
    _mainMenuScreensManager = &mainMenuScreensManager;
}

void MailScreen::Start()
{
    AnalyticsEvent::OpenMail();
    _subscriptions += _mailService->LattersInitializedEvent.Subscribe([this] { Forget(ShowLetters()); });
    _subscriptions += _mailService->LetterChanged.Subscribe([this](quint32 id) { UpdateLetter(id); });
    Forget(WaitForLetters());
}

// Mostly the newest letters come while the screen does. If not, those that the device knows are there at once.
Task<> MailScreen::WaitForLetters()
{
    // Whether or not the server has answered by then, the letters that the service holds are
    // shown. Only after four more seconds may the screen call itself empty without the server's
    // word.
    co_await SettledWithin(0.3s, _mailService->Refresh());
    Forget(ShowLetters());
    co_await DelayRealtime(4s);
    _isLate = true;
    UpdateIsEmpty();
}

void MailScreen::OnDestroy()
{
    // An empty list drops the texts that were being fetched for this view. The marks go out now so
    // that the server soon learns what was read or deleted here.
    _mailService->LookAt({});
    Forget(_mailService->ProcessMailUpdatesAsync());
}

void MailScreen::leave()
{
    _mainMenuScreensManager->CloseAllScreens();
}

// Shows the letters that can be seen at once, and the others in the next frames: a hundred of them keep nobody waiting.
Task<> MailScreen::ShowLetters()
{
    constexpr int inOneFrame = 10;
    // A newer call ends this one at its next frame, so that two runs don't go on adding cards side
    // by side.
    const auto newer = _showing.Restart();
    UpdateIsEmpty();
    const auto letters = _mailService->Letters();
    // The open letter stays even if the service has lost it: nobody has a text taken away while
    // reading.
    for (const auto& [id, card] : _letterWidgets)
        if (card && card != _currentOpenMessage && !_mailService->Find(id)) // deleted on another device
            card->Vanish();
    for (auto next = letters.begin(); next != letters.end(); co_await NextFrame(newer)) {
        // The first card near the view serves as an anchor. If it moves from 320 to 480 while
        // contentY is 300, the list is scrolled to 460 and the same lines stay in sight.
        const auto near = CardsNearView();
        const double place = near.empty() ? 0 : near.front()->y(), top = _list->property("contentY").toDouble();
        // Only cards that are really made count towards the ten; those already there are passed
        // over in the same frame.
        for (int added = 0; next != letters.end() && added < inOneFrame; ++next)
            if (!_letterWidgets[next->Id]) {
                AddMessage(*next, next == letters.begin() ? nullptr : _letterWidgets[std::prev(next)->Id].Get());
                ++added;
            }
        // The anchor's new place is known only after the layout has run, so this can't be left to
        // the next frame.
        LayoutNow(*_content);
        if (!near.empty() && near.front()->y() != place)
            ShowBelowNewer(top + near.front()->y() - place);
    }
}

// Newer letters have come. Who has only opened the mailbox sees them; who has scrolled or reads finds them above.
void MailScreen::ShowBelowNewer(double top)
{
    if (_currentOpenMessage || !_list->property("atYBeginning").toBool())
        _list->setProperty("contentY", top);
    else
        Forget(LetLook(*_content, UntilPopupIsSeen, _looking.Restart()));
}

void MailScreen::AddMessage(const LetterModel& letter, const QQuickItem* above)
{
    auto& widget = _messageElementFactory->Create(letter);
    widget.setParentItem(_content);
    widget.setParent(_content);
    if (above)
        widget.stackAfter(above);
    else if (auto* const first = _content->childItems().front(); first != &widget)
        widget.stackBefore(first);
    _subscriptions += widget.OnExpand.Subscribe([this](MessageElementWidget& opened) { HandleExpand(opened); });
    _letterWidgets[letter.Id] = &widget;
}

void MailScreen::UpdateLetter(quint32 id)
{
    const auto card = _letterWidgets[id];
    const auto* const letter = _mailService->Find(id);
    if (card && letter && letter->Message)
        card->SetText(*letter->Message);
    else if (card && !letter)
        card->Vanish();
    UpdateIsEmpty();
}

void MailScreen::UpdateIsEmpty()
{
    const auto isThere = [](const LetterModel& letter) { return letter.Message.has_value(); };
    // Letters whose texts are still on their way don't make the mailbox empty until the wait is
    // over.
    _isEmpty = std::ranges::none_of(_mailService->Letters(), isThere) && (_isLate || HasNone());
    emit changed();
}

bool MailScreen::HasNone() const
{
    return _mailService->IsTold() && _mailService->Letters().empty();
}

// Those that begin in view come first, from above, then all that are less than a screen away.
std::vector<MessageElementWidget*> MailScreen::CardsNearView() const
{
    // The list's upper edge in the content's coordinates, the same in which the cards have their
    // y.
    const double top = _content->mapFromItem(_list, {0, 0}).y(), height = _list->height();
    std::map<std::pair<bool, double>, MessageElementWidget*> cards;
    for (const auto& [_, card] : _letterWidgets)
        if (card && card->y() + card->height() > top - height && card->y() < top + 2 * height)
            cards[{card->y() < top || card->y() > top + height, card->y()}] = card.Get();
    const auto ordered = cards | std::views::values;
    return {ordered.begin(), ordered.end()};
}

void MailScreen::LateUpdate()
{
    std::vector<quint32> ids;
    for (const auto* card : CardsNearView())
        ids.push_back(card->LetterId());
    // This runs every frame; the service hears of it only when the cards or their order have
    // changed.
    if (ids != _looksAt)
        _mailService->LookAt(_looksAt = std::move(ids));
}

void MailScreen::HandleExpand(MessageElementWidget& letter)
{
    // The new letter is noted before the old one collapses. Opening the same letter again doesn't
    // collapse it.
    const auto before = std::exchange(_currentOpenMessage, &letter);
    if (before && before != &letter)
        before->collapse();
    emit changed();
}

} // namespace Code
