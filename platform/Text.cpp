#include "platform/Text.h"

#include "platform/ContentBudget.h"

#include <QColor>
#include <QRegularExpression>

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

// Whether it is drawn as an emoji, among all that one QChar holds. The game's fonts have those before ↩.
bool IsEmoji(QChar letter)
{
    constexpr char16_t first = 0x21a9, end = 0x3300;
    constexpr QChar keycap(0x20e3); // around the letter before it
    static const auto emoji = [] {
        const QRegularExpression sign(R"(\p{Emoji})", QRegularExpression::UseUnicodePropertiesOption);
        std::bitset<end> found;
        for (auto i = first; i < end; ++i)
            found[i] = sign.match(QChar(i)).hasMatch();
        return found;
    }();
    return letter == keycap || (letter < QChar(end) && emoji[letter.unicode()]);
}

// An accent, or a place where a word may be divided.
bool HasNoWidth(QChar letter)
{
    return letter.isMark() || letter.category() == QChar::Other_Format;
}

// How long a letter takes to lay out: 1 for those that the game's own fonts have, with one accent at most.
int CostOf(QChar letter, QChar before)
{
    constexpr int foreign = 8;
    constexpr QChar firstAsian(0x2e80);
    if (letter.isSurrogate())
        return letter.isHighSurrogate() ? ContentBudget::Emoji : 0;
    if (IsEmoji(letter))
        return ContentBudget::Emoji;
    if (letter >= firstAsian || (HasNoWidth(letter) && HasNoWidth(before)))
        return foreign;
    switch (letter.script()) {
    case QChar::Script_Common:
    case QChar::Script_Inherited:
    case QChar::Script_Latin:
    case QChar::Script_Cyrillic:
    case QChar::Script_Greek:
    case QChar::Script_Georgian:
    case QChar::Script_Armenian: return 1;
    default: return foreign;
    }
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
    for (qsizetype i = 0, room = most; i < text.size(); ++i)
        if ((room -= CostOf(text[i], i > 0 ? text[i - 1] : QChar())) < 0)
            return text.left(i);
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
