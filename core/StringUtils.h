#pragma once

#include <QStringList>

namespace Code {

// "{0} of {1}" with the values in their places.
QString Format(QString text, const QStringList& values);

namespace StringExtention {

// Some story texts write italics with the sans-serif italic letters of Unicode: runs of them become plain letters
// inside <i> and </i>. A space doesn't end a run.
QString Parse(const QString& text);
// The letter for the low surrogate of such a character, as four hexadecimal digits; □ for any other.
QChar GetChar(const QString& code);

} // namespace StringExtention

namespace StringUtils {

QString FirstLetterUpper(const QString& text);
bool IsDigitsOnly(const QString& text);

} // namespace StringUtils

namespace UPath {

// Joined with "/" as they are: "a/" and "b" give "a//b".
template <std::convertible_to<QString>... Parts>
QString Combine(const Parts&... parts)
{
    return QStringList{parts...}.join('/');
}

} // namespace UPath

} // namespace Code
