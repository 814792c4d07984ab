#pragma once

#include "builder/common/DownloadParam.h"

namespace Code {

inline const QString AllTogether = "Общее";

// As the log calls a job.
inline QString NameOf(const DownloadParam& param)
{
    const auto what = param.BundlesFolder.section('_', -1);
    return (what == "Common" ? AllTogether : "Серия " + what) + (param.IsRussian() ? "" : ", " + param.Locale);
}

} // namespace Code
