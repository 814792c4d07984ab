#include "features/mail/MailService.h"

#include "content/Translated.h"
#include "core/AppActivityController.h"
#include "core/AppSignals.h"
#include "core/ILocalizationManager.h"
#include "platform/FrameLoop.h"
#include "platform/JsonTables.h"
#include "platform/ScreenBudget.h"
#include "platform/SignalBus.h"
#include "platform/Text.h"
#include "save/PlayerPreferences.h"
#include "server/AnalyticsEvent.h"
#include "server/IAccountService.h"
#include "server/IAppServerService.h"
#include "server/IRequestService.h"

namespace Code {

namespace {

constexpr auto MarksKey = "UnsentMailMarks";
constexpr Seconds PauseBeforeMissingLetters = 15s;

// Reads the JSON. What can't be read is logged and left out.
template <class T, class Text>
std::optional<T> TryRead(const Text& json)
{
    try {
        return Json::Read<T>(json);
    } catch (const JsonError& error) {
        Log::Error(error.what());
        return std::nullopt;
    }
}

bool Contains(const std::vector<quint32>& ids, quint32 id)
{
    return std::ranges::find(ids, id) != ids.end();
}

} // namespace

void MailService::Construct(IAccountService& accountService, IAppServerService& appServerService,
    ILocalizationManager& localizationManager, IRequestService& requestService, AppActivityController& activity,
    SignalBus& signalBus, PlayerPreferences& playerPreferences)
{
    _accountService = &accountService;
    _appServerService = &appServerService;
    _localizationManager = &localizationManager;
    _requestService = &requestService;
    _activity = &activity;
    _signalBus = &signalBus;
    _playerPreferences = &playerPreferences;
}

void MailService::Initialize()
{
    _subscriptions += _signalBus->Subscribe<OpenMainMenuSignal>([this](const auto&) { OnOpenMenu(); });
    _subscriptions += _localizationManager->OnLocaleChanged.Subscribe([this](const QString&) { LoadAnew(); });
    _subscriptions += _activity->PauseEvent.Subscribe([this](bool isPaused) {
        if (!isPaused)
            ProcessMailUpdates();
    });
}

void MailService::BeginPlayer()
{
    std::exchange(_player, std::stop_source()).request_stop();
    _letters.clear();
    _deleted.clear();
    _isComplete = false;
    _reading.Stop();
    _loading.reset();
    _sending.reset();
    _marks = TryRead<MailMarks>(_playerPreferences->GetString(MarksKey)).value_or(MailMarks());
}

void MailService::OnOpenMenu()
{
    ProcessMailUpdates();
    _pause.Stop();
    if (!_isComplete && (!_loading || _loading->IsDone()))
        LoadAnew();
}

// Reads all letters anew. What is still on its way, perhaps in another language, doesn't count any more.
void MailService::LoadAnew()
{
    _isComplete = false;
    const auto stop = _reading.Restart();
    if (_accountService->GetUId().isEmpty())
        return;
    _loading = LoadMail(stop);
    Forget(*_loading);
}

// A letter that can't be read may have been spoiled on the way: then the list is asked for once more.
Task<std::optional<std::vector<MailUserResponseDto>>> MailService::LoadMailbox(std::stop_token stop)
{
    for (bool isLast = false;; isLast = true) {
        auto request = RequestData::Get(_appServerService->GetBackendURL() + "user/mail/get");
        request.IsEndedByRefusal = true;
        request.IsUnhurried = true;
        request.Source = stop;
        auto mailbox = co_await _requestService->Ask<Json::Fitting<MailUserResponseDto>>(
            std::move(request), Json::ReadFitting<MailUserResponseDto>);
        ThrowIfStopped(stop);
        if (!mailbox.Record)
            co_return std::nullopt;
        if (mailbox.Record->Misfits > 0)
            Log::Error(QString("%1 letters can't be read: %2").arg(mailbox.Record->Misfits).arg(mailbox.Record->Why));
        if (isLast || mailbox.Record->Misfits == 0)
            co_return std::move(mailbox.Record->Items);
        co_await DelayRealtime(1s, stop);
    }
}

Task<> MailService::LoadMail(std::stop_token stop)
{
    while (co_await LacksLetters(stop)) {
        co_await IsCancelled(DelayRealtime(PauseBeforeMissingLetters, _pause.Restart()));
        ThrowIfStopped(stop);
    }
}

Task<bool> MailService::LacksLetters(std::stop_token stop)
{
    const auto mailbox = co_await LoadMailbox(stop);
    if (!mailbox)
        co_return false;

    const auto locale = _localizationManager->CurrentLocaleCode();
    int unanswered = 0;
    for (const auto& entry : *mailbox) {
        if (_deleted.contains(entry.mailID) || Contains(_marks.deleted, entry.mailID))
            continue;
        const auto* const known = Find(entry.mailID);
        if (known && known->Locale == locale)
            continue;
        const auto message = co_await LoadMessage(entry.mailID, locale, stop);
        ThrowIfStopped(stop);
        if (message.Record && !_deleted.contains(entry.mailID))
            Put(entry, *message.Record, locale);
        unanswered += !message.IsCompleted() && !message.IsRefused();
        if (unanswered == 2) // nor would the server answer for the others
            break;
    }
    _isComplete = unanswered == 0;
    _letters = SortReceivedEmails(std::move(_letters));
    LattersInitializedEvent();
    co_return !_isComplete;
}

// Loads a letter in that language. What isn't translated yet stands there in the original.
Task<ServerAnswer<MessageDto>> MailService::LoadMessage(quint32 id, QString locale, std::stop_token stop)
{
    const auto in = [&](const QString& language) {
        auto request = RequestData::Get(
            QString("%1/Data/GameMail/%2?locale=%3").arg(_appServerService->GetAdminPanelUrl()).arg(id).arg(language));
        request.FailedBefore = 0; // the next letter waits for it
        request.Source = stop;
        return request;
    };
    const auto original = _localizationManager->RuLocaleCode();
    const auto asking = _requestService->Ask<MessageDto>(in(original));
    if (locale == original)
        co_return co_await asking;
    const auto translation = co_await _requestService->Ask<TranslatedMessageDto>(in(locale));
    auto message = co_await asking;
    if (!translation.IsCompleted() && !translation.IsRefused())
        co_return {translation}; // the translation may come later
    const auto& read = translation.Record;
    // A whole translation needs no original.
    if (!message.Record && read && !read->subject.isEmpty() && !read->body.isEmpty())
        co_return {translation, MessageDto{{}, read->subject, read->body, read->images}};
    if (message.Record && read) {
        Translation::Take(message.Record->subject, read->subject);
        Translation::Take(message.Record->body, read->body);
        if (!read->images.empty())
            message.Record->images = read->images;
    }
    co_return message;
}

void MailService::Put(const MailUserResponseDto& entry, const MessageDto& message, const QString& locale)
{
    const auto id = message.id.value_or(entry.mailID);
    const auto* const known = Find(id);
    const bool hasRead =
        entry.status == MailStatusType::MAIL_READ || Contains(_marks.read, id) || (known && known->HasRead);
    const auto picture = message.images.empty() ? QString() : message.images.front().src;
    const LetterModel letter{id, Shortened(message.subject, ContentBudget::Name),
        Shortened(message.body, ContentBudget::Letter), GetUtcTime(entry.date), hasRead, picture, locale};
    if (known)
        _letters[size_t(known - _letters.data())] = letter;
    else
        _letters.push_back(letter);
    MakeRoom();
}

// The oldest of those that were read are left out first.
void MailService::MakeRoom()
{
    const auto fits = [places = ScreenBudget::Letters, room = ScreenBudget::Mailbox](
                          const LetterModel& letter) mutable {
        room -= letter.Title.size() + letter.Text.size() + letter.Picture.size();
        return places-- > 0 && room >= 0;
    };
    if (std::ranges::all_of(_letters, fits))
        return;
    _letters = SortReceivedEmails(std::move(_letters));
    const auto first = std::ranges::find_if_not(_letters, fits);
    Log::Error(QString("There is no room for all letters, and %1 of them are left out").arg(_letters.end() - first));
    _letters.erase(first, _letters.end());
}

std::vector<LetterModel> MailService::SortReceivedEmails(std::vector<LetterModel> letters)
{
    const auto isBefore = [](const LetterModel& a, const LetterModel& b) {
        return a.HasRead != b.HasRead ? b.HasRead : a.Date > b.Date; // one without a date is the oldest
    };
    std::vector<LetterModel> sorted;
    for (auto& letter : letters)
        sorted.insert(std::ranges::upper_bound(sorted, letter, isBefore), std::move(letter));
    return sorted;
}

std::optional<QDateTime> MailService::GetUtcTime(const QString& date)
{
    if (!date.isEmpty())
        return TryRead<QDateTime>(Json::Write(date));
    Log::Error("Date line is empty.");
    return std::nullopt;
}

bool MailService::HasUnreadLetters() const
{
    return !std::ranges::all_of(_letters, &LetterModel::HasRead);
}

const LetterModel* MailService::Find(quint32 id) const
{
    const auto letter = std::ranges::find(_letters, id, &LetterModel::Id);
    return letter == _letters.end() ? nullptr : &*letter;
}

int MailService::GetLatterIndex(quint32 id) const
{
    const auto* const letter = Find(id);
    return letter ? int(letter - _letters.data()) : -1;
}

void MailService::MarkLetterAsRead(quint32 id)
{
    const int index = GetLatterIndex(id);
    if (index < 0)
        return;
    _letters[index].HasRead = true;
    _letters = SortReceivedEmails(std::move(_letters));
    Mark(&MailMarks::read, id);
    AnalyticsEvent::CheckedMail(id);
}

void MailService::DeleteLetter(quint32 id)
{
    if (std::erase_if(_letters, [id](const LetterModel& letter) { return letter.Id == id; }) == 0)
        return;
    _deleted.insert(id);
    Mark(&MailMarks::deleted, id);
    AnalyticsEvent::DeletedMail(id);
}

void MailService::Mark(Marks list, quint32 id)
{
    (_marks.*list).push_back(id);
    KeepMarks();
    LattersCheckedEvent();
    ProcessMailUpdates();
}

void MailService::KeepMarks()
{
    _playerPreferences->SetString(MarksKey, QString::fromUtf8(Json::Write(_marks)));
}

void MailService::ProcessMailUpdates()
{
    Forget(ProcessMailUpdatesAsync());
}

Task<> MailService::ProcessMailUpdatesAsync()
{
    if (!_sending || _sending->IsDone())
        _sending = SendMarks(_player.get_token());
    return *_sending;
}

Task<> MailService::SendMarks(std::stop_token stop)
{
    co_await Send("user/mail/set_read", &MailMarks::read, stop);
    co_await Send("user/mail/delete", &MailMarks::deleted, stop);
    LattersCheckedEvent();
}

Task<> MailService::Send(QString path, Marks list, std::stop_token stop)
{
    const MailSetRequestDto sent{_marks.*list};
    if (sent.mails.empty())
        co_return;
    auto request = RequestData::Post(_appServerService->GetBackendURL() + path, sent);
    request.FailedBefore = 0; // it is sent again with whatever the player does next
    const auto response = co_await _requestService->SendWebRequest(request);
    ThrowIfStopped(stop);
    if (!response.IsCompleted())
        co_return;
    std::erase_if(_marks.*list, [&](quint32 id) { return Contains(sent.mails, id); });
    KeepMarks();
}

} // namespace Code
