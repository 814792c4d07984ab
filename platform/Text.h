#pragma once

#include <QStringList>

namespace Code {

// The game's markup as Qt's (StyledText and RichText): <b>, <i>, <color=#RRGGBB> or with AA or a name, <br>,
// <link="id">, and line breaks as they stand. <u>, <s>, <size>, <font>, <align>, <sprite>, <mark>, <sup> and <sub> are
// left out. Everything else is shown as it is written; no text can load a picture.
QString MarkupToQt(const QString& text);

// A word of one letter never hangs at the end of a line, and no line begins with a dash that belongs to the one before.
QString BindShortWords(const QString& text);

// A short word is never all that stands in the last line of a longer paragraph.
QString BindLastWords(QString text);

// Word processors have soft line breaks and page breaks, and end lines with two characters: here each is one "\n".
QString WithPlainBreaks(QString text);

// Ends where nobody reads on (platform/ContentBudget.h). All others here that are given a text of the content do the
// same.
QString Shortened(const QString& text, int most);

// For a name that has no room for more.
QString InOneLine(const QString& name);

// Only its words, in one line.
QString MarkupToPlain(const QString& text);

// What looks like markup, and is shown as it is written.
QStringList FindUnknownTags(QString text);

// A text that means itself within markup, whatever it contains: the names that players type.
QString PlainInMarkup(QString text);

// For terminals and logs: without what a terminal obeys, or what turns the reading direction. Its further lines are
// indented, so that none can pass for a line of the log.
QString Printable(QString text, int indent = 2);

} // namespace Code
