/*
 * Writes a span in milliseconds as a clock, with the days in front if there are any.
 */
#include "economy/promotions/TimeLeft.h"

#include "core/StringTables.h"

namespace Code {

namespace {

QString InTwoFigures(qint64 number)
{
    return QString("%1").arg(number, 2, 10, QChar('0'));
}

} // namespace

// Hours aren't cut at a day: 90,061,000 gives 25:01:01.
QString FormatHours(qint64 milliseconds)
{
    const auto seconds = milliseconds / 1000;
    return InTwoFigures(seconds / 3600) + ":" + InTwoFigures(seconds / 60 % 60) + ":" + InTwoFigures(seconds % 60);
}

// 90,061,000 is one day and 3,661,000 over: the text for 1 day, then 01:01:01.
QString FormatDays(qint64 milliseconds)
{
    constexpr qint64 day = 86'400'000;
    const auto time = FormatHours(milliseconds % day);
    if (milliseconds < day)
        return time;
    return StringTables::Shared().find("Subscribe.DaysCount").replace("{0}", QString::number(milliseconds / day)) +
           ' ' + time;
}

} // namespace Code
