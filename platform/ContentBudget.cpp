#include "platform/ContentBudget.h"

#include "platform/JsonValue.h"

namespace Code {

constinit MemoryBudget ContentBudget::Memory{512 << 20};
constinit MemoryBudget ContentBudget::Pictures{384 << 20, &Memory};
constinit MemoryBudget ContentBudget::Sounds{384 << 20, &Memory}; // more than half an hour
constinit MemoryBudget ContentBudget::Animations{384 << 20, &Memory};

void ContentBudget::CheckRecords(QByteArrayView json)
{
    if (json.count('{') > Records)
        throw JsonError("there are too many records");
}

} // namespace Code
