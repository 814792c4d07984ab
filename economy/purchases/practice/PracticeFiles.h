#pragma once

#include "platform/DeviceRoom.h"
#include "platform/Files.h"
#include "platform/Json.h"
#include "platform/Log.h"

#include <QDir>
#include <QStandardPaths>

namespace Code {

// What things cost where no money is taken, by the stores' ids.
inline std::map<QString, QString> ReadPracticePrices()
{
    return Json::Read<std::map<QString, QString>>(ReadFile(":/Game/PracticePrices.json")).value();
}

// Where a practice store keeps what was bought: services/NAME.json in the application's data folder.
inline QString PracticeFile(const QString& name)
{
    const QDir folder(QStandardPaths::writableLocation(QStandardPaths::AppDataLocation) + "/services");
    folder.mkpath(".");
    return folder.filePath(name + ".json");
}

template <class Record>
Record ReadPracticeFile(const QString& file)
{
    return QFile::exists(file) ? Json::Read<Record>(ReadFile(file)).value_or(Record()) : Record();
}

// On a full disk it is remembered until the game ends.
template <class Record>
void WritePracticeFile(const QString& file, const Record& record)
{
    try {
        DeviceRoom::Shared().Write(file, Json::Write(record));
    } catch (const WriteError& error) {
        Log::Error(error.what());
    }
}

} // namespace Code
