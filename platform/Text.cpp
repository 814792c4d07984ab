#include "platform/Text.h"

#include <QColor>
#include <QRegularExpression>

namespace Code {

namespace {

const QRegularExpression& Tags()
{
    static const QRegularExpression tags(R"re(<(br)\s*/?>|<(b|i|color|link)(?:="?([^">]*)"?)?>|</(b|i|color|link)>)re",
        QRegularExpression::CaseInsensitiveOption);
    return tags;
}

struct Tag
{
    QString name, open, close;
};

// #RRGGBBAA, where Qt has the alpha in front.
QString ColorName(const QString& value)
{
    const bool hasAlpha = value.size() == 9 && value[0] == '#';
    const QColor color(hasAlpha ? '#' + value.right(2) + value.mid(1, 6) : value);
    return color.isValid() ? color.name(color.alpha() < 255 ? QColor::HexArgb : QColor::HexRgb) : QString();
}

Tag ToQt(const QString& name, const QString& value)
{
    if (name == "b" || name == "i")
        return {name, "<" + name + ">", "</" + name + ">"};
    if (name == "link")
        return {name, "<a href=\"" + value.toHtmlEscaped() + "\">", "</a>"};
    const auto color = ColorName(value);
    return color.isEmpty() ? Tag{name, {}, {}} : Tag{name, "<font color=\"" + color + "\">", "</font>"};
}

// Blanks and line breaks as they stand, where HTML would make one blank of them.
QString Shown(QStringView text)
{
    static const QRegularExpression blanks("(?<= ) ");
    return BindShortWords(text.toString())
        .toHtmlEscaped()
        .replace(blanks, u"\u00a0"_qs)
        .remove('\r')
        .replace("\n", "<br>");
}

} // namespace

QString MarkupToQt(const QString& text)
{
    QString html;
    std::vector<Tag> open;
    qsizetype from = 0;
    const auto endTag = [&](auto tag) {
        html += tag->close;
        open.erase(tag);
    };
    for (const auto& match : Tags().globalMatch(text)) {
        html += Shown(QStringView(text).sliced(from, match.capturedStart() - from));
        from = match.capturedEnd();
        if (match.hasCaptured(1)) {
            html += "<br>";
        } else if (const auto name = match.captured(2).toLower(); !name.isEmpty()) {
            html += open.emplace_back(ToQt(name, match.captured(3))).open;
        } else {
            const auto last = std::find_if(open.rbegin(), open.rend(),
                [&](const Tag& tag) { return tag.name.compare(match.captured(4), Qt::CaseInsensitive) == 0; });
            if (last != open.rend())
                endTag(std::prev(last.base()));
        }
    }
    html += Shown(QStringView(text).sliced(from));
    while (!open.empty())
        endTag(std::prev(open.end()));
    return html;
}

QString MarkupToPlain(QString text)
{
    static const QRegularExpression breaks("<br\\s*/?>|\\s*\n\\s*", QRegularExpression::CaseInsensitiveOption);
    return text.replace(breaks, " ").remove(Tags());
}

QString BindShortWords(QString text)
{
    static const QRegularExpression shortWords(
        R"((?<![\w'’])(\p{L}) (?=[\w«“„(]))", QRegularExpression::UseUnicodePropertiesOption);
    return text.replace(shortWords, u"\\1\u00a0"_qs);
}

QString PlainInMarkup(QString text)
{
    return text.replace("<", u"<\u2060"_qs);
}

} // namespace Code
