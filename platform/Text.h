#pragma once

#include <QString>

namespace Code {

// The game's markup as Qt's (StyledText and RichText): <b>, <i>, <color=#RRGGBB> or with AA or a name, <br>,
// <link="id">, and line breaks as they stand. Everything else is shown as it is written; no text can load a picture.
QString MarkupToQt(const QString& text);

// Only its words, in one line.
QString MarkupToPlain(QString text);

// A text that means itself within markup, whatever it contains: the names that players type.
QString PlainInMarkup(QString text);

// A word of one letter never hangs at the end of a line.
QString BindShortWords(QString text);

} // namespace Code
