#include "platform/Text.h"

#include "platform/ContentBudget.h"

#include <QColor>
#include <QRegularExpression>
#include <QTextBoundaryFinder>

#include <bitset>

namespace Code {

namespace {

const QRegularExpression& Tags()
{
    // The last two lines are tags that studios write besides; labels leave them out.
    static const QRegularExpression tags(R"re(<(br)\s*/?>|<(b|i|color|link)(?:="?([^"<>]*)"?)?>|</(b|i|color|link)>)re"
                                         R"re(|</?(?:u|s|sup|sub|nobr|(?:size|font|align|mark)(?:=[^<>]*)?)>)re"
                                         R"re(|</?sprite(?:[= ][^<>]*)?>)re",
        QRegularExpression::CaseInsensitiveOption);
    return tags;
}

struct Tag
{
    QString open, close;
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
        return {"<" + name + ">", "</" + name + ">"};
    if (name == "link")
        return {"<a href=\"" + value.toHtmlEscaped() + "\">", "</a>"};
    const auto color = ColorName(value);
    return color.isEmpty() ? Tag() : Tag{"<font color=\"" + color + "\">", "</font>"};
}

// Blanks and line breaks as they stand, where HTML would make one blank of them.
QString Shown(QStringView text)
{
    static const QRegularExpression blanks("(?<= ) ");
    return WithPlainBreaks(text.toString().toHtmlEscaped()).replace(blanks, u"\u00a0"_qs).replace("\n", "<br>");
}

// The words between the tags, with a line's end for each <br>. So short words are bound even where a tag stands between
// them.
QString WordsOf(const QString& text)
{
    QString words;
    qsizetype from = 0;
    for (const auto& match : Tags().globalMatch(text)) {
        words += QStringView(text).sliced(from, match.capturedStart() - from);
        if (match.hasCaptured(1))
            words += '\n';
        from = match.capturedEnd();
    }
    return BindLastWords(BindShortWords(words + text.sliced(from)));
}

// Whether it is drawn as an emoji. The game's fonts have those before ↩.
bool IsEmoji(QStringView sign)
{
    constexpr char16_t first = 0x21a9, end = 0x3300;
    static const auto emoji = [] {
        const QRegularExpression any(R"(\p{Emoji})", QRegularExpression::UseUnicodePropertiesOption);
        std::bitset<end> found;
        for (auto i = first; i < end; ++i)
            found[i] = any.match(QChar(i)).hasMatch();
        found[0x20e3] = true; // a key around the letter before it
        return found;
    }();
    return std::any_of(sign.begin(), sign.end(),
        [](QChar part) { return part.isSurrogate() || (part < QChar(end) && emoji[part.unicode()]); });
}

bool IsInOurFonts(QChar letter)
{
    constexpr QChar firstAsian(0x2e80);
    switch (letter.script()) {
    case QChar::Script_Common:
    case QChar::Script_Inherited:
    case QChar::Script_Latin:
    case QChar::Script_Cyrillic:
    case QChar::Script_Greek:
    case QChar::Script_Georgian:
    case QChar::Script_Armenian: return letter < firstAsian;
    default: return false;
    }
}

// How long a sign takes to lay out: 1 for a letter of the game's own fonts, and 1 for an accent or a soft hyphen.
int CostOf(QStringView sign)
{
    constexpr int foreign = 8;
    const int size = int(sign.size());
    if (IsEmoji(sign))
        return ContentBudget::Emoji * std::max(size, 2) / 2; // most have two characters, ☕ has one, 👩‍🚀 five
    return size <= 2 && IsInOurFonts(sign[0]) ? size : foreign * size;
}

QString WithoutBreaks(QString text)
{
    static const QRegularExpression breaks("<br\\s*/?>|(?<!\\s)\\s*\n\\s*", QRegularExpression::CaseInsensitiveOption);
    return WithPlainBreaks(std::move(text)).replace(breaks, " ");
}

} // namespace

QString MarkupToQt(const QString& whole)
{
    const auto text = Shortened(whole, ContentBudget::Letter);
    QString html;
    std::vector<QString> ends;                   // of all tags so far, empty once they are written
    std::map<QString, std::vector<size_t>> open; // their places, by name
    const auto words = WordsOf(text);
    qsizetype from = 0, word = 0;
    const auto take = [&](qsizetype count) {
        html += Shown(QStringView(words).sliced(word, count));
        word += count;
    };
    for (const auto& match : Tags().globalMatch(text)) {
        take(match.capturedStart() - from);
        from = match.capturedEnd();
        if (match.hasCaptured(1)) {
            take(1);
        } else if (const auto name = match.captured(2).toLower(); !name.isEmpty()) {
            const auto tag = ToQt(name, match.captured(3));
            html += tag.open;
            open[name].push_back(ends.size());
            ends.push_back(tag.close);
        } else if (auto& places = open[match.captured(4).toLower()]; !places.empty()) {
            html += std::exchange(ends[places.back()], {});
            places.pop_back();
        }
    }
    take(words.size() - word);
    std::for_each(ends.rbegin(), ends.rend(), [&](const QString& end) { html += end; });
    return html;
}

QString WithPlainBreaks(QString text)
{
    text.remove('\r');
    for (const QChar one : {QChar('\v'), QChar('\f'), QChar(QChar::LineSeparator), QChar(QChar::ParagraphSeparator)})
        text.replace(one, '\n');
    return text;
}

QString Shortened(const QString& text, int most)
{
    const auto beginning = text.left(most + 1); // no character costs less than 1
    QTextBoundaryFinder ends(QTextBoundaryFinder::Grapheme, beginning);
    QHash<QStringView, int> times;
    int letters = ContentBudget::DrawnLetters, emoji = ContentBudget::DrawnEmoji;
    for (qsizetype from = 0, end; (end = ends.toNextBoundary()) > 0;) {
        if (end < beginning.size() && beginning[end].category() == QChar::Other_Format)
            continue; // a soft hyphen belongs to the letter before it
        const auto sign = QStringView(beginning).sliced(from, end - from);
        most -= CostOf(sign);
        if (times[sign]++ < ContentBudget::Drawn)
            --(IsEmoji(sign) ? emoji : letters);
        if (std::min({most, letters, emoji}) < 0)
            return text.left(from);
        from = end;
    }
    return text;
}

QString InOneLine(const QString& name)
{
    return WithoutBreaks(Shortened(name, ContentBudget::Name));
}

QString MarkupToPlain(const QString& text)
{
    return WithoutBreaks(Shortened(text, ContentBudget::Letter)).remove(Tags());
}

QStringList FindUnknownTags(QString text)
{
    static const QRegularExpression tag("</?[A-Za-z][^<>]*>");
    QStringList unknown;
    for (const auto& match : tag.globalMatch(text.remove(Tags())))
        unknown += match.captured();
    return unknown;
}

QString BindShortWords(const QString& text)
{
    static const QRegularExpression shortWords(
        R"((?<![\w'’])(\p{L}) (?=[\w«“„(]))", QRegularExpression::UseUnicodePropertiesOption);
    return Shortened(text, ContentBudget::Letter).replace(shortWords, u"\\1\u00a0"_qs).replace(" —", u"\u00a0—"_qs);
}

QString BindLastWords(QString text)
{
    static const QRegularExpression lastWords(R"((?<=[^\n]{20}) (\S{1,8}) (?=\S{1,9}(?:\n|$)))");
    return text.replace(lastWords, u" \\1\u00a0"_qs);
}

QString PlainInMarkup(QString text)
{
    return text.replace("<", u"<\u2060"_qs);
}

QString Printable(QString text, int indent)
{
    static const QRegularExpression unprintable(R"([^\P{Cc}\n\t]|[\x{202A}-\x{202E}\x{2066}-\x{2069}])");
    return WithPlainBreaks(std::move(text)).remove(unprintable).replace('\n', '\n' + QString(indent, ' '));
}

} // namespace Code
