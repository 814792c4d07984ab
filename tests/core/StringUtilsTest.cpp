/*
 * Checks small text helpers: Unicode italics turned into markup, values put into numbered places,
 * and Russian written in Latin letters.
 */
#include "core/StringUtils.h"
#include "core/BundleDownloaderExtensions.h"

#include <gmock/gmock.h>

using namespace Code;
using namespace testing;

TEST(StringUtilsTest, ItalicLettersOfUnicodeBecomeMarkup)
{
    // Each italic letter is two UTF-16 units. Neighbours share one pair of tags, spaces between
    // them included, and a first unit without its second is dropped.
    const std::pair<QString, QString> cases[] = {
        {u"𝘏𝘦𝘭𝘭𝘰 world"_qs, "<i>Hello </i>world"},
        {u"𝘢𝘻 𝘈𝘡"_qs, "<i>az AZ</i>"},
        {u"plain 😀"_qs, u"plain 😀"_qs},
        {u"𝐀"_qs, u"<i>□</i>"_qs}, // bold, of the same block
        {u"𝘢"_qs + QChar(0xD835), "<i>a</i>"},
        {"", ""},
    };
    for (const auto& [text, parsed] : cases)
        EXPECT_EQ(StringExtention::Parse(text), parsed);
    EXPECT_EQ(StringExtention::GetChar("de3b"), 'z');
}

TEST(StringUtilsTest, ValuesGoToTheirPlaces)
{
    // An inserted "{0}" isn't filled again, and places without a value stay as they are.
    EXPECT_EQ(Format("{1} of {0}, {2} {x} {", {"ten", "{0}"}), "{0} of ten, {2} {x} {");
    EXPECT_TRUE(StringUtils::IsDigitsOnly("0042"));
    for (const auto* other : {"", "12a", "-5"})
        EXPECT_FALSE(StringUtils::IsDigitsOnly(other));
}

TEST(StringUtilsTest, RussianInLatinLetters)
{
    using namespace BundleDownloaderExtensions;
    EXPECT_EQ(Translit("Щука и Ёж, съел Й\u0306"), "Shchuka i Yozh, s\"el Y\u0306");
    EXPECT_EQ(Translit("И\u0306"), "Y"); // й written as two signs
    EXPECT_EQ(NumbersTranslit(-4590), "-ChPDeN");
    // A dash on its own and leading dots are skipped, but an opening quotation mark counts as the
    // first sign of its word.
    EXPECT_EQ(SelectCapitalLetters("Письма - с  «Орбиты» ...ночь"), "Пс«н");
    EXPECT_EQ(SelectCapitalLetters(" - ..."), std::nullopt);
}
