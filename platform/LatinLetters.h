#pragma once

#include <QString>

namespace Code {

// The text as it looks to somebody who takes each letter for a Latin one, in small letters: "priсe" with a Russian "с"
// is "price".
QString ToLatinLetters(const QString& text);

// The letters in a word that only look Latin, when all others are: whoever wrote it hasn't noticed them. Empty for a
// word that is really written in another alphabet.
QString FindLookAlikes(const QString& text);

} // namespace Code
