#pragma once

#include "builder/common/DownloadParam.h"

namespace Code {

inline const QString AllTogether = "Общее";

// As the log calls a job.
inline QString NameOf(const DownloadParam& param)
{
    const auto what = param.IsCommon() ? AllTogether : QString("Серия %1").arg(param.ChapterOrder);
    return what + (param.IsRussian() ? "" : ", " + param.Locale);
}

} // namespace Code
