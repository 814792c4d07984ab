#include "features/mail/MailScreen.h"

#include "features/mail/MailService.h"
#include "platform/FrameLoop.h"
#include "platform/Layout.h"
#include "server/AnalyticsEvent.h"
#include "ui/screens/IMainMenuScreensManager.h"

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
    Forget(ShowLetters());
    _subscriptions += _mailService->LattersInitializedEvent.Subscribe([this] { Forget(ShowLetters()); });
}

void MailScreen::OnDestroy()
{
    Forget(_mailService->ProcessMailUpdatesAsync());
}

void MailScreen::leave()
{
    _mainMenuScreensManager->CloseAllScreens();
}

// Shows the letters that can be seen at once, and the others in the next frames: a hundred of them keep nobody waiting.
// A letter that is being read stays open.
Task<> MailScreen::ShowLetters()
{
    constexpr size_t inOneFrame = 10;
    const auto newer = _showing.Restart();
    while (_currentOpenMessage && _currentOpenMessage->IsOpen())
        co_await Delay(400ms, newer);
    for (const auto& letter : std::exchange(_letterWidgets, {}))
        if (letter)
            letter->Close();
    UpdateIsEmpty();
    const auto letters = _mailService->Letters();
    for (size_t i = 0; i < letters.size(); ++i) {
        if (i > 0 && i % inOneFrame == 0)
            co_await NextFrame(newer);
        AddMessage(letters[i]);
    }
}

void MailScreen::UpdateIsEmpty()
{
    _isEmpty = _mailService->Letters().empty();
    emit changed();
}

bool MailScreen::IsComplete() const
{
    return _mailService->IsComplete();
}

void MailScreen::AddMessage(const LetterModel& letter)
{
    auto& widget = _messageElementFactory->Create(letter);
    widget.setParentItem(_content);
    widget.setParent(_content);
    _subscriptions += widget.OnReadStatusChanged.Subscribe([this](quint32 id) { Forget(ReadStatusChanged(id)); });
    _subscriptions += widget.OnExpand.Subscribe([this](MessageElementWidget& opened) { HandleExpand(opened); });
    _subscriptions += widget.OnDelete.Subscribe([this] { UpdateIsEmpty(); });
    _letterWidgets.push_back(&widget);
}

void MailScreen::HandleExpand(MessageElementWidget& letter)
{
    const auto before = std::exchange(_currentOpenMessage, &letter);
    if (before && before != &letter)
        before->collapse();
    emit changed();
}

// Once it has closed, a letter that has just been read joins those that were read before, behind the unread ones. If
// there are none, it stays where it is.
Task<> MailScreen::ReadStatusChanged(quint32 id)
{
    co_await Delay(400ms);
    MessageElementWidget* moved = nullptr;
    std::vector<MessageElementWidget*> readBefore;
    for (auto* child : _content->childItems()) {
        auto* const letter = qobject_cast<MessageElementWidget*>(child);
        if (letter && letter->LetterId() == id)
            moved = letter;
        else if (letter && letter->IsRead())
            readBefore.push_back(letter);
    }
    if (!moved || moved->IsOpen() || readBefore.empty())
        co_return;
    PutOnTop(*moved);
    const int place = _mailService->GetLatterIndex(id);
    const auto next = std::ranges::find_if(readBefore,
        [&](auto* letter) { return letter->LooksRead() && _mailService->GetLatterIndex(letter->LetterId()) > place; });
    if (next != readBefore.end())
        moved->stackBefore(*next);
}

} // namespace Code
