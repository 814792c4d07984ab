#include "platform/ContentBudget.h"

#include "platform/JsonValue.h"

namespace Code {

void ContentBudget::CheckRecords(QByteArrayView json)
{
    if (json.count('{') > Records)
        throw JsonError("there are too many records");
}

} // namespace Code
