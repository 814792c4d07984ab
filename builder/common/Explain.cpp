#include "builder/common/Explain.h"

#include "platform/Files.h"
#include "story/model/ContentRequests.h"

namespace Code {

QString Explain(const std::exception& error)
{
    if (const auto* unanswered = dynamic_cast<const ContentError*>(&error))
        return "Сервер не отвечает, или его ответ не читается: " + unanswered->Url;
    if (const auto* unwritten = dynamic_cast<const WriteError*>(&error))
        return "Не записать (может быть, диск полон): " + unwritten->Path;
    if (dynamic_cast<const Cancelled*>(&error))
        return "Прервано";
    return error.what();
}

} // namespace Code
