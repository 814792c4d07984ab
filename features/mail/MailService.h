#pragma once

#include "features/mail/IMailService.h"
#include "features/mail/MailRecords.h"
#include "platform/Container.h"
#include "platform/Task.h"
#include "save/IPlayerMemory.h"

namespace Code {

class AppActivityController;
class IAccountService;
class IAppServerService;
class ILocalizationManager;
class IRequestService;
class PlayerPreferences;
class SignalBus;
struct RequestResponse;

// The player's letters, the unread ones first. The mailbox is read when the menu opens, until all of it is there. What
// the player does with the letters is kept on the device until the server has confirmed it.
class MailService : public IMailService, public IPlayerMemory, public IInitializable, public IDisposable
{
public:
    void Construct(IAccountService& accountService, IAppServerService& appServerService,
        ILocalizationManager& localizationManager, IRequestService& requestService, AppActivityController& activity,
        SignalBus& signalBus, PlayerPreferences& playerPreferences);
    void Initialize() override;
    void Dispose() override { _player.request_stop(); }
    void BeginPlayer() override;

    const std::vector<LetterModel>& Letters() const { return _letters; }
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
    Task<> LoadMail(std::stop_token stop);
    Task<RequestResponse> LoadMessage(quint32 id, std::stop_token stop);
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
    bool _isComplete = false;
    std::optional<Task<>> _loading;
    std::optional<Task<>> _sending;
    Subscriptions _subscriptions;
};

} // namespace Code
