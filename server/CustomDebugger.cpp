/*
 * Writes log lines at three levels and puts the player's id before errors. The id is copied from
 * the account service whenever it changes, into a variable that the lock guards.
 */
#include "server/CustomDebugger.h"

#include "platform/Log.h"
#include "server/IAccountService.h"

#include <cxxabi.h>
#include <mutex>

namespace Code {

namespace {

std::mutex lock; // errors come from any thread
QString userId;

} // namespace

void CustomDebugger::Initialize()
{
    _userIds = _accountService->userIdProperty().Watch([](const QString& id) {
        const std::lock_guard guard(lock);
        userId = id;
    });
}

QString CustomDebugger::GetName(const std::type_info& type)
{
    // The demangled name is allocated with malloc, hence std::free. If demangling fails, the
    // result is "[]".
    const std::unique_ptr<char, decltype(&std::free)> name(
        abi::__cxa_demangle(type.name(), nullptr, nullptr, nullptr), std::free);
    return '[' + QString(name.get()).section("::", -1) + ']';
}

void CustomDebugger::Log(const QString& message)
{
    Code::Log::Write(LogLevel::Info, message);
}
void CustomDebugger::WriteWarning(const QString& message)
{
    Code::Log::Write(LogLevel::Warning, message);
}

void CustomDebugger::LogError(const QString& message)
{
    // The lock is released before the line is written, so slow logging doesn't hold up other
    // threads.
    const auto id = [] {
        const std::lock_guard guard(lock);
        return userId;
    }();
    Code::Log::Write(LogLevel::Error, "uid: " + id + " | message: " + message);
}

} // namespace Code
