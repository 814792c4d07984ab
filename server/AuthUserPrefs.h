#pragma once

#include "platform/Task.h"

#include <QStringList>

#include <optional>

namespace Code {

class Preferences;

// What a login leaves on the device: the server's id of the user, and the device id, which is a guest's only key.
class AuthUserPrefs
{
public:
    static inline const QString PLAYER_PREFS_LOGGED_IN_STATUS = "login_status"; // how the player has logged in

    void Construct(Preferences& preferences) { _preferences = &preferences; }

    QString GetUserIdFromPrefs() const; // empty when nobody has logged in yet
    void SaveUserIdInPrefs(const QString& userId);
    // The same for whom the device id has let in. If that was somebody else before, the server has lost them.
    void SaveGuestInPrefs(const QString& userId);
    // How somebody is logged in, and who. A guest comes in by the device id alone.
    QString GetLogin() const;
    // Made on first use.
    QString GetDeviceId();
    void SaveDeviceIdInPrefs(const QString& deviceId);
    // The profile that is logged in was deleted. If it isn't the guest's, they keep their key and their number.
    void DeleteId();
    // Whether the next start will find the device id, or the note of a transfer that brings it. On a full device it
    // doesn't, and nobody finds a new guest's profile again.
    Task<bool> IsDeviceIdKept() const;
    // Whether it logs the same player in by itself.
    Task<bool> IsLoginKept() const;

    // The login page that is open in the browser, and what its login is asked for with: phones may end the game
    // meanwhile.
    struct LoginPage
    {
        QString Service, State;
    };
    void SaveOpenPage(const LoginPage& page);
    std::optional<LoginPage> GetOpenPage() const; // none after ten minutes
    void ForgetOpenPage();

    // Another device's guest who is being brought here. The note outlives the game: from the moment in which the server
    // gives that profile away its device id is nowhere else.
    struct Transfer
    {
        QString UserId;
        QString DeviceId; // empty once the next start needn't look after it
    };
    // False when the device has no room for the note.
    Task<bool> BeginTransfer(Transfer transfer);
    Transfer GetTransfer() const;
    void LeaveTransferToPlayer(); // who may ask for it again
    void EndTransfer();
    void TakeOver(const QString& deviceId);

    // The guest whom the device id lets in, once they have anything to lose; empty until then. When another profile
    // takes this one's place, its key stays here: the server gives each profile away only once.
    void NoteGuest(const QString& userId);
    QString GetGuest() const;
    bool HasLeftGuests() const;
    QString FindLeftGuest(const QString& userId) const; // the device id; empty when nobody like that was left behind

    // The user of the last login won't come back: the profile was deleted, or gave way to one from another device. What
    // they still had coming belongs to whoever plays here next, unless they do come back.
    void SayGoodbye() { SayGoodbye(GetUserIdFromPrefs()); }
    bool HasLeftForGood(const QString& userId) const;

private:
    void SayGoodbye(const QString& userId);
    QStringList LeftGuests() const;
    void Save(const QString& key, const QString& id);
    void SetTransfer(const Transfer& transfer);
    void ForgetTransfer();

    Preferences* _preferences = nullptr;
};

} // namespace Code
