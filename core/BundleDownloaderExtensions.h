#pragma once

#include <QString>

#include <optional>

namespace Code::BundleDownloaderExtensions {

// Russian to Latin letters; what isn't Russian stays.
QString Translit(const QString& text);
// 45 gives "ChP": the first letters of the Russian words for its digits.
QString NumbersTranslit(int number);
// The first letter of each word; nothing when no word has one.
std::optional<QString> SelectCapitalLetters(const QString& text);

} // namespace Code::BundleDownloaderExtensions
