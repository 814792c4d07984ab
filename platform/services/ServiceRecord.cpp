/*
 * Keeps one file open and adds a line of JSON with the local time for each call. Opening empties
 * what an earlier run left.
 */
#include "platform/services/ServiceRecord.h"

#include "platform/Json.h"
#include "platform/Log.h"

#include <QDateTime>
#include <QDir>
#include <QStandardPaths>

namespace Code {

ServiceRecord::ServiceRecord(const QString& name, const QString& folder)
{
    const QDir place(
        folder.isEmpty() ? QStandardPaths::writableLocation(QStandardPaths::AppDataLocation) + "/services" : folder);
    place.mkpath(".");
    _file.setFileName(place.filePath(name + ".jsonl"));
    // Not fatal: Write finds the file closed and drops its lines.
    if (!_file.open(QFile::WriteOnly | QFile::Truncate))
        Log::Warning(_file.fileName() + ": " + _file.errorString());
}

void ServiceRecord::Write(const QString& call, Json::Value what)
{
    if (!_file.isOpen())
        return;
    const auto now = QDateTime::currentDateTime().toString(Qt::ISODateWithMs);
    _file.write(Json::Write(Json::Value::Object({{"time", now}, {"call", call}, {"what", std::move(what)}})) + '\n');
    // So that the last lines are there even after a crash.
    _file.flush();
}

} // namespace Code
