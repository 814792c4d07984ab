#pragma once

#include "platform/JsonValue.h"

#include <QFile>

namespace Code {

// Where a stand-in for a phone's service writes what it was told: one JSON object a line, for this run only.
class ServiceRecord
{
public:
    // services/NAME.jsonl in the application's data folder, or in the given one.
    explicit ServiceRecord(const QString& name, const QString& folder = {});
    void Write(const QString& call, Json::Value what);

private:
    QFile _file;
};

} // namespace Code
