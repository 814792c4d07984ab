/*
 * Keeps the player's mailbox in memory, on the device and in step with the server. BeginPlayer
 * must come first: it loads the unsent marks and the stored mailbox. LoadMailbox then fetches the
 * list, TakeMailbox merges it with what is known locally, and Bring fetches the texts one by one.
 * What the player reads or deletes changes the list at once and is kept as a mark until the server
 * has confirmed it. Views learn of a new list by LattersInitializedEvent and of a single letter by
 * LetterChanged.
 */
#include "features/mail/MailService.h"

#include "content/Translated.h"
#include "core/AppActivityController.h"
#include "core/AppSignals.h"
#include "core/ILocalizationManager.h"
#include "platform/FrameLoop.h"
#include "platform/JsonTables.h"
#include "platform/MachineSleep.h"
#include "platform/ScreenBudget.h"
#include "platform/SignalBus.h"
#include "platform/Text.h"
#include "save/PlayerPreferences.h"
#include "save/ServerMemory.h"
#include "server/AnalyticsEvent.h"
#include "server/IAccountService.h"
#include "server/IAppServerService.h"
#include "server/IRequestService.h"

namespace Code {

namespace {

constexpr auto MarksKey = "UnsentMailMarks";
constexpr auto MailboxKey = "mailbox";
constexpr size_t FirstScreen = 8; // so many letters are there before anybody opens the mailbox
constexpr Seconds JustTold = 1min;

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
    SignalBus& signalBus, PlayerPreferences& playerPreferences, ServerMemory& serverMemory)
{
    _accountService = &accountService;
    _appServerService = &appServerService;
    _localizationManager = &localizationManager;
    _requestService = &requestService;
    _activity = &activity;
    _signalBus = &signalBus;
    _playerPreferences = &playerPreferences;
    _serverMemory = &serverMemory;
}

void MailService::Initialize()
{
    _subscriptions += _signalBus->Subscribe<OpenMainMenuSignal>([this](const auto&) { OnReturn(); });
    _subscriptions += _localizationManager->OnLocaleChanged.Subscribe([this](const QString&) { ForgetTexts(); });
    _subscriptions += _activity->PauseEvent.Subscribe([this](bool isPaused) {
        if (!isPaused)
            OnReturn();
    });
}

void MailService::BeginPlayer()
{
    // A fresh source takes the place of the old one, which is then stopped. So a sending begun for
    // the last player can't touch the marks of this one.
    std::exchange(_player, std::stop_source()).request_stop();
    _reading.Stop();
    _coming.clear();
    _letters.clear();
    _read.clear();
    _gone.clear();
    _confirmed.clear();
    _toldAt.reset();
    _loading.reset();
    _sending.reset();
    // The marks must be there before TakeMailbox, which uses them to leave out deleted letters and
    // to recognise read ones.
    _marks = TryRead<MailMarks>(_playerPreferences->GetString(MarksKey)).value_or(MailMarks());
    // As _toldAt is empty now, the device's copy is neither written back nor taken for news that
    // calls for an account update.
    TakeMailbox(_serverMemory->Find<Mailbox>(MailboxKey).value_or(Mailbox()));
}

void MailService::OnReturn()
{
    ProcessMailUpdates();
    // A request under way is left to finish here. Refresh, for which somebody waits, replaces it
    // by one that isn't unhurried.
    if (!IsJustTold() && (!_loading || _loading->IsDone()))
        Forget(_loading.emplace(LoadMailbox(false, _reading.Restart())));
}

bool MailService::IsJustTold() const
{
    return IsTold() && WorldTime() - *_toldAt <= JustTold;
}

Task<> MailService::Refresh()
{
    if (!IsJustTold())
        _loading = LoadMailbox(true, _reading.Restart());
    // There is a task even if nothing was asked just now: only a finished LoadMailbox sets
    // _toldAt, and BeginPlayer resets both together.
    return *_loading;
}

// Asks until there is an answer. A letter that can't be read may have been spoiled on the way: then the list is asked
// for once more.
Task<> MailService::LoadMailbox(bool isAwaited, std::stop_token stop)
{
    // Without a user id nothing is told, so the next return or refresh tries again.
    if (_accountService->GetUId().isEmpty())
        co_return;
    bool isLast = false;
    for (Seconds pause = 1s;; pause *= 2) {
        auto request = RequestData::Get(_appServerService->GetBackendURL() + "user/mail/get");
        request.IsEndedByRefusal = true;
        (isAwaited ? request.IsOutOfTurn : request.IsUnhurried) = true;
        request.Source = stop;
        const auto mailbox = co_await _requestService->Ask<Json::Fitting<MailUserResponseDto>>(
            std::move(request), Json::ReadFitting<MailUserResponseDto>);
        ThrowIfStopped(stop);
        const auto [letters, misfits, why] = mailbox.Record.value_or(Json::Fitting<MailUserResponseDto>());
        if (misfits > 0)
            Log::Error(QString("%1 letters can't be read: %2").arg(misfits).arg(why));
        // A list of which no letter could be read is no answer, while a truly empty one is.
        const bool isAnswer = mailbox.Record && (misfits == 0 || !letters.empty());
        // With 4 good letters and 1 misfit, the first answer only sets isLast and the list is
        // asked for again. The second such answer is taken with its 4 letters. The pauses are 1,
        // 2, 4 seconds and so on.
        if (isAnswer && (misfits == 0 || std::exchange(isLast, true))) {
            // Set before TakeMailbox, which stores the list only if the server has told it.
            _toldAt = WorldTime();
            co_return TakeMailbox(letters);
        }
        co_await DelayRealtime(pause, stop);
    }
}

void MailService::TakeMailbox(const Mailbox& mailbox)
{
    std::vector<LetterModel> letters;
    std::set<quint32> listed;
    bool hasNewOnes = false;
    for (const auto& [id, status, date] : mailbox) {
        // The server may still list what was removed in this run or whose deletion it hasn't
        // confirmed. Of two entries with the same id the first one counts.
        if (_gone.contains(id) || Contains(_marks.deleted, id) || !listed.insert(id).second)
            continue;
        // A known letter keeps the text it already has. The pointer leads into _letters, which
        // mustn't change before this loop is over.
        const auto* const known = Find(id);
        auto& letter = letters.emplace_back(known ? *known : LetterModel{.Id = id});
        letter.Date = GetUtcTime(date);
        hasNewOnes |= !known || known->Date != letter.Date; // the same may be sent once more
        // _read outlasts the marks: a list that was made before the server heard of the reading
        // can't turn the letter unread again.
        letter.HasRead = status == MailStatusType::MAIL_READ || _read.contains(id) || Contains(_marks.read, id);
    }
    // Sorted before it is cut, so that the unread and the newest stand at the front.
    _letters = SortReceivedEmails(std::move(letters));
    ScreenBudget::KeepFirst(_letters, ScreenBudget::Letters, "letters");
    if (IsTold())
        KeepMailbox();
    if (IsTold() && hasNewOnes)
        Forget(_accountService->UpdateAccount()); // with what they have brought
    BringFirst();
    LattersInitializedEvent();
}

void MailService::KeepMailbox() const
{
    Mailbox mailbox;
    // The milliseconds matter: a stored date that differed from the server's would make a known
    // letter count as new.
    for (const auto& letter : _letters)
        mailbox.push_back({letter.Id, letter.HasRead ? MailStatusType::MAIL_READ : MailStatusType::MAIL_NEW,
            letter.Date ? letter.Date->toString(Qt::ISODateWithMs) : ""});
    _serverMemory->Note(MailboxKey, [mailbox] { return Json::Write(mailbox); });
}

// In another language they say it in other words.
void MailService::ForgetTexts()
{
    // Bring takes an entry here for a text under way and asks for nothing, so the old language's
    // entries must go before BringFirst.
    _coming.clear();
    _confirmed.clear();
    for (auto& letter : _letters)
        letter.Message.reset();
    BringFirst();
    LattersInitializedEvent();
}

void MailService::BringFirst()
{
    // HasUnreadLetters counts only letters with a text, so these must come even if the mailbox
    // stays closed.
    for (size_t i = 0; i < std::min(_letters.size(), FirstScreen); ++i)
        Bring(_letters[i].Id, false);
}

void MailService::LookAt(const std::vector<quint32>& ids)
{
    // Letters that have left the view are no longer waited for. BringFirst takes up the first
    // eight again, without asking the server about those whose text is in memory or on the device.
    std::erase_if(_coming, [&](const auto& one) { return !Contains(ids, one.first); });
    for (const auto id : ids)
        Bring(id, true);
    BringFirst();
}

void MailService::Bring(quint32 id, bool isSeen)
{
    const auto* const letter = Find(id);
    const auto coming = _coming.find(id);
    // For a letter out of view any text will do. One that is looked at also needs the server's
    // word from this run.
    const bool isEnough = letter && letter->Message && (!isSeen || _confirmed.contains(id));
    // A quiet fetch is restarted when the letter comes into view, but one for a letter in view
    // isn't turned back into a quiet one.
    if (!letter || isEnough || (coming != _coming.end() && coming->second.IsSeen >= isSeen))
        return;
    _coming[id].IsSeen = isSeen;
    Forget(BringText(id, isSeen, _coming[id].Bringing.Restart()));
}

QString MailService::KeyOf(quint32 id) const
{
    // The language is part of the key, so each translation has its own copy: "en" and 12 give
    // "letter_en_12".
    return QString("letter_%1_%2").arg(_localizationManager->CurrentLocaleCode()).arg(id);
}

// What a letter says hardly ever changes. So the device's copy will do; only about those that the player looks at the
// server is asked once in a run, behind everybody.
Task<> MailService::BringText(quint32 id, bool isSeen, std::stop_token stop)
{
    const auto key = KeyOf(id);
    const auto known = _serverMemory->Find<MessageDto>(key);
    if (known)
        SetText(id, *known);
    // With a copy on the device, a letter out of view never enters the loop. Otherwise it goes on
    // until there is a text or a refusal, after pauses of 5, 10, 20 seconds and so on.
    for (Seconds pause = 5s; !known || isSeen; pause *= 2) {
        auto answer = co_await LoadMessage(id, isSeen && !known, stop);
        ThrowIfStopped(stop);
        if (answer.Record) {
            // Shortened before it is compared: the stored copy is short already, and a long letter
            // would otherwise seem changed each time.
            answer.Record->subject = Shortened(answer.Record->subject, ContentBudget::Name);
            answer.Record->body = Shortened(answer.Record->body, ContentBudget::Letter);
        }
        if (answer.Record && answer.Record != known) {
            _serverMemory->Note(key, [message = *answer.Record] { return Json::Write(message); });
            SetText(id, *answer.Record);
        }
        // With a copy, only that copy is forgotten and the text in memory stays. Without one there
        // is nothing to show, and the letter leaves the list.
        if (answer.IsRefused()) // the studio has withdrawn it; whoever looks at it may go on reading
            known ? _serverMemory->Forget(key) : Remove(id);
        if (answer.Record || answer.IsRefused())
            break;
        co_await DelayRealtime(pause, stop);
    }
    // A refusal counts as the server's word too, so the letter isn't asked about again at the next
    // look.
    if (isSeen)
        _confirmed.insert(id);
    _coming.erase(id);
}

// Loads a letter in that language. What isn't translated yet stands there in the original.
Task<ServerAnswer<MessageDto>> MailService::LoadMessage(quint32 id, bool isAwaited, std::stop_token stop)
{
    const auto in = [&](const QString& language) {
        auto request = RequestData::Get(
            QString("%1/Data/GameMail/%2?locale=%3").arg(_appServerService->GetAdminPanelUrl()).arg(id).arg(language));
        request.IsUnhurried = !isAwaited;
        request.IsResendAfterError = false;
        request.Source = stop;
        return request;
    };
    const auto original = _localizationManager->RuLocaleCode(), locale = _localizationManager->CurrentLocaleCode();
    const auto asking = _requestService->Ask<MessageDto>(in(original));
    if (locale == original)
        co_return co_await asking;
    const auto translation = co_await _requestService->Ask<TranslatedMessageDto>(in(locale));
    auto message = co_await asking;
    // This answer has neither a record nor a refusal, so BringText asks again later instead of
    // settling for the original.
    if (!translation.IsCompleted() && !translation.IsRefused())
        co_return {translation}; // the translation may come later
    const auto& read = translation.Record;
    // A whole translation needs no original.
    if (!message.Record && read && !read->subject.isEmpty() && !read->body.isEmpty())
        co_return {translation, MessageDto{read->subject, read->body, read->images}};
    // If the translation was refused, the original goes out unchanged.
    if (message.Record && read) {
        Translation::Take(message.Record->subject, read->subject);
        Translation::Take(message.Record->body, read->body);
        if (!read->images.empty())
            message.Record->images = read->images;
    }
    co_return message;
}

void MailService::SetText(quint32 id, const MessageDto& message)
{
    // Looked up only now: while the text was on its way the list may have been sorted anew, or the
    // letter removed.
    const int index = GetLatterIndex(id);
    if (index < 0)
        return;
    _letters[index].Message = message;
    MakeRoomAround(index);
    LetterChanged(id);
    LattersCheckedEvent();
}

// Of very long letters only those near the one that has just come stay in memory.
void MailService::MakeRoomAround(int newest)
{
    // Counted outwards from the newest. With room for 100, a letter of 60 stays, its neighbour of
    // 50 brings the room to -10 and loses its text, and so does every text farther away. The set
    // keeps the letter at distance 0 from being counted twice.
    auto room = ScreenBudget::Mailbox;
    for (int distance = 0; distance < int(_letters.size()); ++distance)
        for (const int index : std::set{newest - distance, newest + distance})
            if (index >= 0 && index < int(_letters.size()))
                if (auto& message = _letters[index].Message; message && (room -= message->body.size()) < 0)
                    message.reset();
}

void MailService::Remove(quint32 id)
{
    // Remembered for this run, so that a later list from the server doesn't bring the letter back.
    _gone.insert(id);
    std::erase_if(_letters, [id](const LetterModel& letter) { return letter.Id == id; });
    KeepMailbox();
    LetterChanged(id);
    LattersCheckedEvent();
}

std::vector<LetterModel> MailService::SortReceivedEmails(std::vector<LetterModel> letters)
{
    std::multimap<std::pair<bool, qint64>, LetterModel> sorted; // one without a date is the oldest
    // Unread before read, and the negated time puts the newest first: -5000 comes before -3000.
    // INT64_MAX puts undated letters last in their group, and the multimap keeps letters with
    // equal keys.
    for (auto& letter : letters)
        sorted.emplace(std::pair(letter.HasRead, letter.Date ? -letter.Date->toMSecsSinceEpoch() : INT64_MAX), letter);
    const auto values = sorted | std::views::values;
    return {values.begin(), values.end()};
}

std::optional<QDateTime> MailService::GetUtcTime(const QString& date)
{
    // The date is wrapped as a JSON string so that the JSON reader parses it. An unreadable one is
    // logged and becomes no date.
    if (!date.isEmpty())
        return TryRead<QDateTime>(Json::Write(date));
    Log::Error("Date line is empty.");
    return std::nullopt;
}

bool MailService::HasUnreadLetters() const
{
    return std::ranges::any_of(_letters, [](const auto& letter) { return !letter.HasRead && letter.Message; });
}

const LetterModel* MailService::Find(quint32 id) const
{
    // The pointer leads into _letters and holds only until the list is changed or sorted.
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
    // After this the index no longer fits. LattersInitializedEvent isn't raised, so an open
    // mailbox doesn't move its cards.
    _letters = SortReceivedEmails(std::move(_letters));
    _read.insert(id);
    KeepMailbox();
    Mark(&MailMarks::read, id);
    AnalyticsEvent::CheckedMail(id);
}

void MailService::DeleteLetter(quint32 id)
{
    if (!Find(id))
        return;
    // KeyOf and Mark need only the id, so they still work once the letter is gone.
    Remove(id);
    _serverMemory->Forget(KeyOf(id));
    Mark(&MailMarks::deleted, id);
    AnalyticsEvent::DeletedMail(id);
}

void MailService::Mark(Marks list, quint32 id)
{
    (_marks.*list).push_back(id);
    // Stored before anything is sent, so the mark outlives the app if the server can't be reached.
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
    // One sending at a time. Whoever calls meanwhile gets the same task, and a mark that came too
    // late for it waits for the next call.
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
    // A copy, because the player may add marks while the request is on its way.
    const MailSetRequestDto sent{_marks.*list};
    if (sent.mails.empty())
        co_return;
    auto request = RequestData::Post(_appServerService->GetBackendURL() + path, sent);
    request.FailedBefore = 0; // it is sent again with whatever the player does next
    const auto response = co_await _requestService->SendWebRequest(request);
    ThrowIfStopped(stop);
    // The marks stay as they are and go out with the next attempt.
    if (!response.IsCompleted())
        co_return;
    // Only what was sent is struck off: if 3 and 5 were sent and 7 was added meanwhile, 7 remains.
    std::erase_if(_marks.*list, [&](quint32 id) { return Contains(sent.mails, id); });
    KeepMarks();
}

} // namespace Code
