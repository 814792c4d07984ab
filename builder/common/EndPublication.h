#pragma once

#include "builder/common/Attempts.h"
#include "builder/common/Workplace.h"

namespace Code {

// The closing sentence for whoever publishes `what`, a story or a catalogue. Throws when something of it stays out.
inline void EndPublication(const QString& what, bool isNew, bool isWhole, const Workplace& workplace, const JobLog& log)
{
    const QString published = isWhole ? "Опубликовано в «%1»: %2" : "Опубликовано в «%1», но не всё: %2";
    const auto sentence = workplace.IsCheck()
                              ? "Проверено: " + what
                              : (isNew ? published : "Нового для «%1» нет: %2").arg(workplace.Catalogue(), what);
    if (!isWhole && isNew)
        throw NotAll(sentence);
    if (!isWhole)
        throw std::runtime_error(sentence.toStdString());
    log.Close(sentence);
}

} // namespace Code
