#include "core/StringUtils.h"

#include <QLocale>

#include <algorithm>

namespace Code {

QString Format(QString text, const QStringList& values)
{
    // In one pass, so that a value that reads "{1}" stays as it is.
    for (qsizetype at = 0; (at = text.indexOf('{', at)) >= 0;) {
        const auto end = text.indexOf('}', at);
        bool isNumber = false;
        const auto index = text.mid(at + 1, end - at - 1).toUInt(&isNumber);
        if (end < 0 || !isNumber || index >= uint(values.size())) {
            ++at;
            continue;
        }
        text.replace(at, end - at + 1, values[index]);
        at += values[index].size();
    }
    return text;
}

namespace StringExtention {

namespace {

constexpr char16_t HighSurrogate = 0xD835, CapitalA = 0xDE08, SmallA = 0xDE22;

QChar PlainLetter(char16_t low)
{
    if (low >= CapitalA && low < SmallA)
        return QChar(u'A' + low - CapitalA);
    if (low >= SmallA && low < SmallA + 26)
        return QChar(u'a' + low - SmallA);
    return u'□';
}

} // namespace

QChar GetChar(const QString& code)
{
    return code.size() == 4 ? PlainLetter(code.toUShort(nullptr, 16)) : u'□';
}

QString Parse(const QString& text)
{
    QString parsed;
    bool isItalic = false;
    const auto setItalic = [&](bool italic) {
        if (std::exchange(isItalic, italic) != italic)
            parsed += italic ? "<i>" : "</i>";
    };
    for (qsizetype i = 0; i < text.size(); ++i) {
        if (text[i] == ' ') {
            parsed += ' ';
        } else if (text[i] != HighSurrogate) {
            setItalic(false);
            parsed += text[i];
        } else if (i + 1 < text.size()) {
            setItalic(true);
            parsed += PlainLetter(text[++i].unicode());
        }
    }
    setItalic(false);
    return parsed;
}

} // namespace StringExtention

namespace StringUtils {

QString FirstLetterUpper(const QString& text)
{
    return QLocale().toUpper(text.left(1)) + text.mid(1);
}

bool IsDigitsOnly(const QString& text)
{
    return !text.isEmpty() && std::ranges::all_of(text, [](QChar one) { return one.isDigit(); });
}

} // namespace StringUtils

} // namespace Code
