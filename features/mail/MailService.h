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
class SignalBus;

// The player's letters, the unread ones first. The mailbox is read when the menu opens, until all of it is there. What
// the player does with the letters is kept on the device until the server has confirmed it.
class MailService : public IMailService, public IPlayerMemory, public IInitializable, public IDisposable
{
public:
    void Construct(IAccountService& accountService, IAppServerService& appServerService,
        ILocalizationManager& localizationManager, IRequestService& requestService, AppActivityController& activity,
        SignalBus& signalBus, PlayerPreferences& playerPreferences);
    void Initialize() override;
    void Dispose() override
    {
        _reading.Stop();
        _pause.Stop();
        _player.request_stop();
    }
    void BeginPlayer() override;

    const std::vector<LetterModel>& Letters() const { return _letters; }
    // Whether all letters are there. If not, more may come.
    bool IsComplete() const { return _isComplete; }
    bool HasUnreadLetters() const override;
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

    void OnOpenMenu();
    void ProcessMailUpdates();
    Task<std::optional<std::vector<MailUserResponseDto>>> LoadMailbox(std::stop_token stop);
    Task<> LoadMail(std::stop_token stop);
    // Reads the letters. True when some are still missing, and worth waiting for.
    Task<bool> LacksLetters(std::stop_token stop);
    void LoadAnew();
    Task<ServerAnswer<MessageDto>> LoadMessage(quint32 id, QString locale, std::stop_token stop);
    void Put(const MailUserResponseDto& entry, const MessageDto& message, const QString& locale);
    void MakeRoom();
    const LetterModel* Find(quint32 id) const;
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

    std::stop_source _player; // stops when they leave
    std::vector<LetterModel> _letters;
    MailMarks _marks;
    std::set<quint32> _deleted; // in this run: a list that is on its way may still tell of them
    bool _isComplete = false;
    std::optional<Task<>> _loading;
    Routine _reading, _pause;
    std::optional<Task<>> _sending;
    Subscriptions _subscriptions;
};

} // namespace Code
