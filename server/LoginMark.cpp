/*
 * Notes which login counts in the name of a file in the app's data folder, so that reading the
 * mark means listing the folder, not opening anything. With "login.A" there, Allows accepts "A"
 * and refuses "B".
 */
#include "server/LoginMark.h"

#include "platform/Log.h"

#include <QDir>
#include <QStandardPaths>

namespace Code {

namespace {

const QString MARK = "login.";

QDir DataFolder()
{
    return QStandardPaths::writableLocation(QStandardPaths::AppDataLocation);
}

// Null when there is none.
QString FindMark()
{
    return DataFolder().entryList({MARK + '*'}, QDir::Files).value(0);
}

} // namespace

bool LoginMark::Allows(const QString& login) const
{
    const auto mark = FindMark();
    return mark.isNull() || mark == MARK + login;
}

void LoginMark::Set(const QString& login) const
{
    const auto before = FindMark(), now = MARK + login;
    if (before == now)
        return;
    auto folder = DataFolder();
    folder.mkpath(".");
    // Only the first mark creates a file. Later ones rename it, so the old mark goes as the new
    // one comes.
    const bool isSet =
        before.isNull() ? QFile(folder.filePath(now)).open(QFile::WriteOnly) : folder.rename(before, now);
    if (!isSet)
        Log::Error("The device can't note who is logged in.");
}

} // namespace Code
