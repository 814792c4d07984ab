#pragma once

#include "features/mail/IMailService.h"
#include "features/mail/MailRecords.h"
#include "platform/Container.h"
#include "platform/Routine.h"
#include "platform/Task.h"
#include "save/IPlayerMemory.h"
#include "server/RequestData.h"

#include <set>

namespace Code {

class AppActivityController;
class IAccountService;
class IAppServerService;
class ILocalizationManager;
class IRequestService;
class PlayerPreferences;
class ServerMemory;
class SignalBus;

// The player's letters, the unread ones first. Which there are the server tells once the menu is open; what they say is
// asked for when they are about to be seen, and stays on the device. What the player does with them is kept there until
// the server has confirmed it.
class MailService : public IMailService, public IPlayerMemory, public IInitializable, public IDisposable
{
public:
    void Construct(IAccountService& accountService, IAppServerService& appServerService,
        ILocalizationManager& localizationManager, IRequestService& requestService, AppActivityController& activity,
        SignalBus& signalBus, PlayerPreferences& playerPreferences, ServerMemory& serverMemory);
    void Initialize() override;
    void Dispose() override
    {
        _reading.Stop();
        _coming.clear();
        _player.request_stop();
    }
    void BeginPlayer() override;

    const std::vector<LetterModel>& Letters() const { return _letters; }
    const LetterModel* Find(quint32 id) const;
    // Whether the server has told in this run which letters there are. Until then it is what the device knew last.
    bool IsTold() const { return _toldAt.has_value(); }
    bool HasUnreadLetters() const override;

    // The player opens the mailbox: the server is asked at once, unless it has just told.
    Task<> Refresh();
    // The letters that the player sees, and behind them those that they may see next. None when the mailbox closes.
    void LookAt(const std::vector<quint32>& ids);
    Event<quint32> LetterChanged; // what it says has come, or there is no such letter any more

    // Each does nothing for a letter that isn't there.
    void MarkLetterAsRead(quint32 id);
    void DeleteLetter(quint32 id);
    // -1 when there is none.
    int GetLatterIndex(quint32 id) const;

    // Tells the server what it doesn't know yet.
    Task<> ProcessMailUpdatesAsync();

    static std::vector<LetterModel> SortReceivedEmails(std::vector<LetterModel> letters);
    static std::optional<QDateTime> GetUtcTime(const QString& date);

private:
    using Marks = std::vector<quint32> MailMarks::*;
    struct Coming
    {
        bool IsSeen = false;
        Routine Bringing{};
    };

    void OnReturn(); // to the menu, or to the game
    bool IsJustTold() const;
    void ProcessMailUpdates();
    Task<> LoadMailbox(bool isAwaited, std::stop_token stop);
    void TakeMailbox(const Mailbox& mailbox);
    void KeepMailbox() const;
    void ForgetTexts();
    void BringFirst();
    void Bring(quint32 id, bool isSeen);
    QString KeyOf(quint32 id) const; // of what it says, in today's language
    Task<> BringText(quint32 id, bool isSeen, std::stop_token stop);
    Task<ServerAnswer<MessageDto>> LoadMessage(quint32 id, bool isAwaited, std::stop_token stop);
    void SetText(quint32 id, const MessageDto& message);
    void MakeRoomAround(int newest);
    void Remove(quint32 id);
    Task<> SendMarks(std::stop_token stop);
    Task<> Send(QString path, Marks list, std::stop_token stop);
    void Mark(Marks list, quint32 id);
    void KeepMarks();

    IAccountService* _accountService = nullptr;
    IAppServerService* _appServerService = nullptr;
    ILocalizationManager* _localizationManager = nullptr;
    IRequestService* _requestService = nullptr;
    AppActivityController* _activity = nullptr;
    SignalBus* _signalBus = nullptr;
    PlayerPreferences* _playerPreferences = nullptr;
    ServerMemory* _serverMemory = nullptr;

    std::stop_source _player; // stops when they leave
    std::vector<LetterModel> _letters;
    MailMarks _marks;
    std::set<quint32> _read, _gone; // in this run: a list that is on its way may still tell otherwise
    std::optional<Seconds> _toldAt; // of WorldTime
    std::optional<Task<>> _loading, _sending;
    std::set<quint32> _confirmed; // the server has told in this run what they say
    std::map<quint32, Coming> _coming;
    Routine _reading;
    Subscriptions _subscriptions;
};

} // namespace Code
