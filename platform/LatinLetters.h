#pragma once

#include <QString>

namespace Code {

// As somebody reads it who takes each letter for the Latin one that looks the same, in small letters. "priсe" with a
// Russian "с" is "price".
QString ToLatinLetters(const QString& text);

// The letters that look so, when all others are Latin: whoever wrote the word hasn't seen them.
QString FindLookAlikes(const QString& text);

} // namespace Code
