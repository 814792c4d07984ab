/*
 * Writes the calls of the current thread as lines of text, at most 40 deep, or nothing where
 * execinfo.h doesn't exist.
 */
#include "platform/StackTrace.h"

#include <QStringList>

#if __has_include(<execinfo.h>)
#include <cxxabi.h>
#include <dlfcn.h>
#include <execinfo.h>

#include <array>
#include <memory>
#endif

namespace Code {

#if __has_include(<execinfo.h>)

namespace {

QString NameOfCall(void* address)
{
    Dl_info where{};
    if (!dladdr(address, &where))
        return "?";
    if (where.dli_sname) {
        // Gives null for a name that isn't a mangled C++ one, which is then shown as it is.
        const std::unique_ptr<char, decltype(&std::free)> name(
            abi::__cxa_demangle(where.dli_sname, nullptr, nullptr, nullptr), std::free);
        return QString::fromUtf8(name ? name.get() : where.dli_sname);
    }
    // Counted from where the library was loaded, so it stays the same when the addresses change
    // between runs.
    const auto place = static_cast<char*>(address) - static_cast<char*>(where.dli_fbase);
    return QString("%1 0x%2").arg(QString::fromLocal8Bit(where.dli_fname).section('/', -1)).arg(place, 0, 16);
}

} // namespace

QString StackTrace(int skippedCalls)
{
    std::array<void*, 40> calls;
    const int count = backtrace(calls.data(), calls.size());
    QStringList lines;
    // One more is skipped for StackTrace itself.
    for (int i = skippedCalls + 1; i < count; ++i)
        lines << NameOfCall(calls[i]);
    return lines.join('\n');
}

#else

QString StackTrace(int)
{
    return {};
}

#endif

} // namespace Code
