/*
 * Checks how texts from studios and players reach the screen or a terminal: markup becomes Qt's
 * HTML, plain text or a single line, long or costly texts are cut and timed, and Label and
 * RevealedText are tried in use. The tests of functions compare strings. Those of the items set a
 * text and read its size back, comparing sizes with each other, so they depend little on the font.
 * One needs a window, since it compares drawn pixels.
 */
#include "platform/Text.h"
#include "platform/RevealedText.h"
#include "platform/ThreadTime.h"

#include <QQuickWindow>

#include <gmock/gmock.h>

using namespace Code;

TEST(TextTest, OnlyTheGamesOwnMarkupMeansAnything)
{
    // Each pair is the game's markup and the HTML expected of it. The blank after a short word
    // becomes U+00A0, as in "в «Лампу»", and so does the one before a dash. A colour's alpha moves
    // from the end to the front, where Qt expects it: #FF001080 becomes #80ff0010. A known tag
    // without a counterpart vanishes, while an unknown one stays as visible, escaped text.
    const std::pair<const char*, const char*> cases[] = {
        {"a <b>b</b> <I>c</I>", "a\u00a0<b>b</b>\u00a0<i>c</i>"},
        {"<color=#FF0010>r</color><color=#FF001080>h</color><color=\"red\">n</color>",
            "<font color=\"#ff0010\">r</font><font color=\"#80ff0010\">h</font><font color=\"#ff0000\">n</font>"},
        {"<link=\"12\">Lora</link>", "<a href=\"12\">Lora</a>"},
        {"one<br>two\nthree<br/>four\vfive\fsix", "one<br>two<br>three<br>four<br>five<br>six"},
        {"ушла в «Лампу», а я осталась", "ушла в\u00a0«Лампу», а\u00a0я\u00a0осталась"},
        {"ушла в <i>«Лампу»</i>, <b>а</b> я<br>в доме", "ушла в\u00a0<i>«Лампу»</i>, <b>а</b>\u00a0я<br>в\u00a0доме"},
        {"— Вечер — это я, — <i>сказал</i> — он.", "— Вечер\u00a0— это я,\u00a0— <i>сказал</i>\u00a0— он."},
        {"three   blanks", "three \u00a0\u00a0blanks"},
        // what studios write besides
        {"<u>k</u><size=60>e</size><font=\"Big One\">y</font><sprite name=\"key\"><SUP>s</SUP></align><nobr>!</nobr>",
            "keys!"},
        {"<strong><sizes=1><ub>", "&lt;strong&gt;&lt;sizes=1&gt;&lt;ub&gt;"},
        // what isn't closed, or was never opened
        {"<b>a<i>b", "<b>a<i>b</i></b>"},
        {"a</b></color>", "a"},
        {"<color=none at all>a</color>", "a"},
        // what could load something, or pretend to be something else
        {"<img src='http://x/'>", "&lt;img src='http://x/'&gt;"},
        {"<a href=\"x\">&amp;", "&lt;a\u00a0href=&quot;x&quot;&gt;&amp;amp;"},
        {"<link=x' onclick='y>z</link>", "<a href=\"x' onclick='y\">z</a>"},
        {"<b onclick=x>a < b", "&lt;b\u00a0onclick=x&gt;a &lt; b"},
    };
    for (const auto& [markup, html] : cases)
        EXPECT_EQ(MarkupToQt(markup), QString(html)) << markup;
    // The name's own tags must show as text while those around it still work. U+2060 is invisible
    // and is taken out, so that the comparison is about the escaping alone.
    EXPECT_EQ(
        MarkupToQt("<b>" + PlainInMarkup("<i>Eve</i>") + "</b>").remove(u'\u2060'), "<b>&lt;i&gt;Eve&lt;/i&gt;</b>");
}

TEST(TextTest, ANameStandsInOneLine)
{
    EXPECT_EQ(InOneLine("Lora\vLee,<br>the <i>first</i>"), "Lora Lee, the <i>first</i>");
}

TEST(TextTest, NoShortWordIsLeftForTheLastLine)
{
    // The last blank of each paragraph is bound, so "догорит фитиль." moves down as one. A text of
    // two words stays free, and so does one with a very long word before its last, which would
    // leave a big gap.
    const std::pair<const char*, const char*> cases[] = {
        {"Он сделается сам, когда догорит фитиль.\n\nКоснитесь верха экрана, и оно там.",
            "Он сделается сам, когда догорит\u00a0фитиль.\n\nКоснитесь верха экрана, и оно\u00a0там."},
        {"Безымянный фонарь", "Безымянный фонарь"}, // a name may need both lines
        {"A place for everybody's incomprehensible cups", "A place for everybody's incomprehensible cups"},
    };
    for (const auto& [text, bound] : cases)
        EXPECT_EQ(BindLastWords(text), QString(bound));
}

// A letter may be as long as its writer likes.
TEST(TextTest, LongTextsTakeNoLongTime)
{
    // 5,000 open tags meet as many closing ones of another kind: looking through all the open ones
    // for each would take 25 million steps.
    std::vector texts{QString("<b>").repeated(5'000) + QString("</i>").repeated(5'000)};
    // Each part is repeated to about 200,000 bytes, "<b=" for example 66,666 times. Unfinished
    // tags and runs of blanks tempt a parser to search on to the end from every sign.
    for (const char* part : {"<b=", "</size=", "<sprite ", "<", " ", "\n ", "a "})
        texts.push_back(QString(part).repeated(200'000 / int(strlen(part))));
    for (const auto& text : texts) {
        const auto before = ThreadTime();
        MarkupToPlain(text);
        MarkupToQt(text);
        InOneLine(text);
        EXPECT_LT(ThreadTime() - before, 1s) << text.left(10).toStdString();
    }
}

// Each of these takes as long as many letters; the second list has those that writers need.
TEST(LabelTest, ALetterOfCostlySignsOpensSoonAndAnOrdinaryOneIsWhole)
{
    Label label;
    label.setWrapMode(Label::Wrap);
    label.setWidth(900);
    // SetText has to bound the work itself, as it gets 30,000 of each sign with no shortening
    // before it.
    for (const auto* sign : {u"⌚", u"☕", u"❤\ufe0f", u"1\u20e3", u"👩‍🚀", u"\u0301", u"\u00ad"}) {
        const auto text = QString::fromUtf16(sign).repeated(30'000);
        const auto before = ThreadTime();
        label.SetText(text);
        EXPECT_LT(ThreadTime() - before, 500ms) << text.left(2).toStdString();
    }
    // 3,000 repeats stay below the limit of 30,000: the longest part, the word with its accent,
    // has 8 UTF-16 units and so makes 24,000. A cut would therefore mean that one of these signs
    // was counted as costly.
    for (const auto* part : {u"приве́т ", u"—", u"♪", u"№ 1★ ", u"до\u00adма "}) {
        const auto text = QString::fromUtf16(part).repeated(3'000);
        EXPECT_EQ(Shortened(text, 30'000), text);
    }
}

// Each new one is drawn, and each emoji takes longer than the one before.
TEST(TextTest, ATextHasOnlySoManyDifferentSigns)
{
    // Every round adds a face and a flag not seen before: the flags run through pairs of letters
    // from AA on, and 600 rounds stay below the 676 possible pairs.
    QString faces, flags, letters;
    for (int i = 0; i < 600; ++i) {
        faces += QChar::fromUcs4(U'🌀' + i);
        flags += QChar::fromUcs4(U'🇦' + i / 26 % 26);
        flags += QChar::fromUcs4(U'🇦' + i % 26);
    }
    for (int i = 0; i < 2'000; ++i)
        letters += QChar(u'一' + i);
    // 80 different emoji are kept. A face takes two UTF-16 units and a flag, made of two letters,
    // takes four, so the cut falls between whole signs.
    EXPECT_EQ(Shortened(faces, 30'000), faces.left(80 * 2));
    EXPECT_EQ(Shortened(flags, 30'000), flags.left(80 * 4));
    // The same letter counts again in another style: the 2,000 pass whole when they are plain, but
    // bold and italic together they are 4,000 to draw.
    EXPECT_LT(Shortened("<b>" + letters + "</b><i>" + letters + "</i>", 30'000).size(), 3'000);
    // These are 400 emoji but 20 different ones, so repeats must not use up the 80.
    const auto twenty = (faces.left(20 * 2) + u" Вера, фонарщик забыл зажечь огонь у моста. "_qs).repeated(20);
    for (const auto& whole : {letters, twenty})
        EXPECT_EQ(Shortened(whole, 30'000), whole);
}

TEST(TextTest, WhatIsPrintedCommandsNoTerminal)
{
    // Further lines are indented, by two blanks unless told otherwise, so that "error: none"
    // inside a text can't pass for a line of its own. Escape, bell, \r and the direction override
    // are dropped, while the tab stays.
    EXPECT_EQ(Printable("one\vtwo"), "one\n  two");
    EXPECT_EQ(Printable(u"\x1b[31mred\x07 \u009b2J\u202eback\r\tand\nerror: none"_qs, 4),
        u"[31mred 2Jback\tand\n    error: none");
    // The invisible joiner within the astronaut must survive, or she would fall apart into two
    // signs.
    EXPECT_EQ(Printable(u"Ночь 🌙 👩‍🚀 «ü»"_qs), u"Ночь 🌙 👩‍🚀 «ü»");
}

TEST(LabelTest, UnderstandsTheGamesMarkup)
{
    Label label;
    const auto width = [&](const QString& text) {
        label.SetText(text);
        return label.implicitWidth();
    };
    // A label is as wide as its widest line, so "Lev" on a line of its own adds nothing. The
    // escaped name shows its tags as letters and becomes much wider.
    EXPECT_EQ(width("<i>Vera</i><br>Lev"), width("<i>Vera</i>"));
    EXPECT_GT(width(PlainInMarkup("<i>Vera</i>")), width("<i>Vera</i>") * 1.5) << "a player's name";
}

TEST(LabelTest, HasTheLineBreaksOfWordProcessors)
{
    Label label;
    // The breaks are tried with and without tags. \r\n is one break, so there are four lines, the
    // widest of them "three"; a break that was drawn as a sign would widen it.
    for (const char* text : {"one\vtwo\fthree\r\nfour", "<b>one</b>\vtwo\fthree\r\nfour",
             "one\u2028two\u2029three\r\nfour", "<b>one</b>\u2028two\u2029three\r\nfour"})
    {
        label.SetText(text);
        EXPECT_EQ(label.lineCount(), 4) << text;
        const auto width = label.implicitWidth();
        label.SetText("three");
        EXPECT_EQ(width, label.implicitWidth()) << "nothing is seen of them";
    }
}

TEST(LabelTest, AWordOfOneLetterNeverHangsAtALinesEnd)
{
    Label label;
    // This width just holds "night and a". With one pixel more the "a" would fit on the first
    // line, so a narrower content shows that it went down with "lamp".
    label.SetText("night and a");
    const auto hanging = label.implicitWidth();
    label.setWrapMode(Label::WordWrap);
    label.setWidth(hanging + 1);
    label.SetText("night and a lamp");
    EXPECT_LT(label.contentWidth(), hanging - 1);
}

TEST(RevealedTextTest, AWordThatIsLongerThanTheLineIsBroken)
{
    RevealedText text;
    text.SetText("No");
    text.setWidth(120);
    const auto line = text.height();
    text.SetText("N" + QString(40, 'o') + "!");
    EXPECT_GT(text.height(), line * 2);
}

// Every step shows a part of the finished picture, so nothing moves while one reads.
TEST(RevealedTextTest, IsWrittenLetterByLetterIntoItsFinishedLines)
{
    QQuickWindow window;
    window.setColor(Qt::black);
    window.resize(200, 200);
    RevealedText text(window.contentItem());
    text.SetLook({.family = "Cantarell", .size = 20});
    // Without its tags the text has 30 UTF-16 units, of which the emoji is the 24th and 25th; 24
    // visible ones would cut it in half.
    text.SetText("One <b>after</b> another they \U0001F600 come");
    text.setWidth(120);
    text.setPosition({40, 30});
    const auto height = text.height();
    EXPECT_GT(height, 40) << "several lines";

    // Gives the pixels brighter than 60 of 255, by their place. The map is sorted, as
    // std::ranges::includes needs it, and holds the colours too, so a letter that moves or changes
    // is noticed.
    const auto lit = [&](int visible) {
        text.SetVisibleCharacters(visible);
        const auto seen = window.grabWindow().convertToFormat(QImage::Format_RGB32);
        std::map<std::pair<int, int>, QRgb> pixels;
        for (int y = 0; y < seen.height(); ++y)
            for (int x = 0; x < seen.width(); ++x)
                if (qGray(seen.pixel(x, y)) > 60)
                    pixels[{x, y}] = seen.pixel(x, y);
        return pixels;
    };
    const auto whole = lit(1000);
    size_t last = 0;
    // The counts rise, since each part must light more pixels than the one before.
    for (const int visible : {0, 1, 7, 14, 23, 30}) {
        const auto part = lit(visible);
        EXPECT_TRUE(visible == 0 ? part.empty() : part.size() > last) << visible;
        EXPECT_TRUE(std::ranges::includes(whole, part)) << visible;
        EXPECT_EQ(text.height(), height);
        last = part.size();
    }
    EXPECT_EQ(lit(23), lit(24)) << "half an emoji is none";
    EXPECT_EQ(text.SizeOf(text.Text(), 120).height(), height);
    EXPECT_GT(text.SizeOf(text.Text(), 60).height(), height);
}
