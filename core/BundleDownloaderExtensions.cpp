/*
 * Romanises and shortens texts: Translit looks up letter by letter through ToLatin,
 * NumbersTranslit spells out digits, and SelectCapitalLetters gathers initials. None of them keeps
 * state.
 */
#include "core/BundleDownloaderExtensions.h"

#include "core/StringUtils.h"

#include <array>

namespace Code::BundleDownloaderExtensions {

namespace {

// From а to я; ё stands apart in Unicode.
constexpr std::array<const char*, 32> Latin{"a", "b", "v", "g", "d", "e", "zh", "z", "i", "y", "k", "l", "m", "n", "o",
    "p", "r", "s", "t", "u", "f", "kh", "ts", "ch", "sh", "shch", "\"", "y", "", "e", "yu", "ya"};

QString ToLatin(QChar letter)
{
    const auto small = letter.toLower();
    if (small == u'ё')
        return "yo";
    // The table follows the order of the letters in Unicode, so the distance from а is the index:
    // в is 2 and gives "v".
    return small >= u'а' && small <= u'я' ? Latin[small.unicode() - u'а'] : QString(letter);
}

} // namespace

QString Translit(const QString& text)
{
    QString latin;
    // Composed first, so that й written as и with a combining mark is one character in the table's
    // range.
    for (const auto letter : text.normalized(QString::NormalizationForm_C)) {
        const auto letters = ToLatin(letter);
        // Raises just the first letter, Щ to "Shch"; Ь gives an empty text, which has none to
        // raise.
        latin += letter.isUpper() && !letters.isEmpty() ? StringUtils::FirstLetterUpper(letters) : letters;
    }
    return latin;
}

QString NumbersTranslit(int number)
{
    static constexpr std::array letters{"N", "O", "D", "T", "Ch", "P", "Sh", "S", "V", "De"};
    QString text;
    for (const auto digit : QString::number(number))
        text += digit == '-' ? QString(digit) : letters[digit.digitValue()];
    return text;
}

std::optional<QString> SelectCapitalLetters(const QString& text)
{
    QString initials;
    for (auto word : text.split(' ')) {
        // A word of marks alone becomes empty and adds nothing; "new-york city" gives "nc".
        word.removeIf([](QChar one) { return QStringView(u"-—:+*_,.!;@#$%").contains(one); });
        if (!word.isEmpty() && !word[0].isNull())
            initials += word[0];
    }
    return initials.isEmpty() ? std::nullopt : std::optional(initials);
}

} // namespace Code::BundleDownloaderExtensions
