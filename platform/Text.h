#pragma once

#include <QStringList>

namespace Code {

// Turns the game's markup into Qt's (StyledText and RichText): <b>, <i>, <color=#RRGGBB> or with AA or a name, <br>,
// <link="id">, and line breaks as they stand. <u>, <s>, <size>, <font>, <align>, <sprite>, <mark>, <sup> and <sub> are
// left out. Everything else is shown as it is written; no text can load a picture.
QString MarkupToQt(const QString& text);

// Binds words with blanks that don't break, so that a word of one letter never hangs at the end of a line, and no line
// begins with a dash that belongs to the one before.
QString BindShortWords(const QString& text);

// Binds the last words, so that a short one never stands alone in the last line of a longer paragraph.
QString BindLastWords(QString text);

// Word processors have soft line breaks and page breaks, and end lines with two characters: here each is one "\n".
QString WithPlainBreaks(QString text);

// Cuts a text off after so many letters, where nobody reads on (platform/ContentBudget.h has the limits). MarkupToQt,
// MarkupToPlain, BindShortWords and InOneLine do the same by themselves.
QString Shortened(const QString& text, int most);

// A name without its line breaks, for places that have room for one line.
QString InOneLine(const QString& name);

// Only the words of a text with markup, in one line.
QString MarkupToPlain(const QString& text);

// All that looks like markup in a text, but isn't known, and so is shown as it is written.
QStringList FindUnknownTags(QString text);

// Makes a text safe within markup: whatever it contains is shown as it stands. For the names that players type.
QString PlainInMarkup(QString text);

// Makes a text safe for terminals and logs: without what a terminal obeys, or what turns the reading direction. Its
// further lines are indented, so that none can pass for a line of the log.
QString Printable(QString text, int indent = 2);

} // namespace Code
