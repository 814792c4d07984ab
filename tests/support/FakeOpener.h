#pragma once

#include "platform/Files.h"

#include <QTemporaryDir>
#include <QTest>

#include <sys/wait.h>

namespace Code {

// For what other programs do. A busy machine starts them late.
inline bool HappensSoon(const std::function<bool()>& event)
{
    return QTest::qWaitFor(event, 60'000);
}

// Takes the place of the desktop's xdg-open.
class FakeOpener
{
public:
    FakeOpener() { qputenv("PATH", _folder.path().toUtf8() + ":" + _path); }
    ~FakeOpener() { qputenv("PATH", _path); }
    FakeOpener(const FakeOpener&) = delete;

    // A shell script that gets the address as $1; what it prints is read by Printed().
    void Install(const QByteArray& script)
    {
        QFile::remove(File());
        QFile::remove(_folder.filePath("printed")); // by the one before
        WriteFile(File(), "#!/bin/sh\nexec > " + _folder.filePath("printed").toUtf8() + "\n" + script);
        QFile::setPermissions(File(), QFile::ReadOwner | QFile::ExeOwner);
    }
    QByteArray Printed() const
    {
        QFile printed(_folder.filePath("printed"));
        return printed.open(QFile::ReadOnly) ? printed.readAll().trimmed() : QByteArray();
    }

    // It is a process of this program, and has been taken leave of.
    static bool HasEnded()
    {
        siginfo_t child;
        return ::waitid(P_ALL, 0, &child, WEXITED | WNOHANG | WNOWAIT) == -1;
    }

private:
    QString File() const { return _folder.filePath("xdg-open"); }

    const QTemporaryDir _folder;
    const QByteArray _path = qgetenv("PATH");
};

} // namespace Code
