#pragma once

#include "platform/Container.h"
#include "platform/Event.h"

#include <QString>

#include <typeinfo>

namespace Code {

class IAccountService;

// Log lines that begin with the class they come from; errors also name the player, once one is known.
//
//     CustomDebugger::LogError(*this, "No token"); // "uid: 7f3a | message: [PushNotification] No token"
class CustomDebugger : public IInitializable, public IDisposable
{
public:
    void Construct(IAccountService& account) { _accountService = &account; }
    void Initialize() override;
    void Dispose() override { _userIds.End(); }

    // "[PushNotification]", also where only a base of it is known.
    template <class T>
    static QString GetClassName(const T& object)
    {
        return GetName(typeid(object));
    }

    static void Log(const QString& message);
    template <class T>
    static void Log(const T& who, const QString& message)
    {
        Log(GetClassName(who) + ' ' + message);
    }
    template <class T>
    static void LogWarning(const T& who, const QString& message)
    {
        WriteWarning(GetClassName(who) + ' ' + message);
    }
    static void LogError(const QString& message);
    template <class T>
    static void LogError(const T& who, const QString& message)
    {
        LogError(GetClassName(who) + ' ' + message);
    }

private:
    static QString GetName(const std::type_info& type);
    static void WriteWarning(const QString& message);

    IAccountService* _accountService = nullptr;
    Subscription _userIds;
};

} // namespace Code
