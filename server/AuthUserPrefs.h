#pragma once

#include <QString>

#include <optional>

namespace Code {

class Preferences;

// What a login leaves on the device: the server's id of the user, and the device id, which is a guest's only key.
class AuthUserPrefs
{
public:
    void Construct(Preferences& preferences) { _preferences = &preferences; }

    QString GetUserIdFromPrefs() const; // empty when nobody has logged in yet
    void SaveUserIdInPrefs(const QString& userId);
    // Made on first use.
    QString GetDeviceId();
    void SaveDeviceIdInPrefs(const QString& deviceId);
    void DeleteId();

    // The login page that is open in the browser, and what its login is asked for with: phones may end the game
    // meanwhile.
    struct LoginPage
    {
        QString Service, State;
    };
    void SaveOpenPage(const LoginPage& page);
    std::optional<LoginPage> GetOpenPage() const; // none after ten minutes
    void ForgetOpenPage();

    // The user of the last login won't come back: the profile was deleted, or gave way to one from another device. What
    // they still had coming belongs to whoever plays here next, unless they do come back.
    void SayGoodbye();
    bool HasLeftForGood(const QString& userId) const;

private:
    void Save(const QString& key, const QString& id);

    Preferences* _preferences = nullptr;
};

} // namespace Code
