#pragma once

#include "builder/JobLog.h"
#include "builder/common/SharedFolder.h"
#include "platform/Files.h"
#include "platform/Json.h"

#include <QDir>

namespace Code {

// Reads what the tool has noted for itself, empty when there is no such file. A damaged one counts as a missing one,
// and the log names it: otherwise every job would end there.
template <class T>
T ReadNotes(const QByteArray& json, const QString& path, const JobLog& log)
{
    try {
        return json.isNull() ? T() : Json::Read<T>(json).value_or(T());
    } catch (const JsonError&) {
        log.Remark("Файл испорчен и не в счёт: " + QDir::cleanPath(path));
        return T();
    }
}
template <class T>
T ReadNotes(const SharedFolder& folder, const QString& path, const JobLog& log)
{
    return ReadNotes<T>(folder.Read(path), folder.Path() + '/' + path, log);
}
template <class T>
T ReadNotes(const QString& path, const JobLog& log)
{
    return ReadNotes<T>(QFile::exists(path) ? ReadFile(path) : QByteArray(), path, log);
}

} // namespace Code
