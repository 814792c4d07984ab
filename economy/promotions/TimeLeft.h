#pragma once

#include <QString>

namespace Code {

// "03:04:05", with the days in front of it as soon as there is one.
QString FormatDays(qint64 milliseconds);
// The same with all in hours: "27:04:05".
QString FormatHours(qint64 milliseconds);

} // namespace Code
