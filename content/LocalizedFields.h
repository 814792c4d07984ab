#pragma once

#include <QString>

#include <boost/describe.hpp>

#include <algorithm>
#include <array>
#include <vector>

namespace Code {

// Values in the catalogue's records that differ by language: a list with one entry for each. Codes are compared
// exactly, and the first entry counts.

// The languages in which a text is looked for, one after the other. Every story is written in Russian.
inline std::array<QString, 3> LanguagesFor(const QString& chosen)
{
    return {chosen, "en", "ru"};
}

struct LocalizedFieldString
{
    QString Locale{};
    QString Value{};
};
BOOST_DESCRIBE_STRUCT(LocalizedFieldString, (), (Locale, Value))

struct LocalizedFieldStringArray
{
    QString Locale{};
    std::vector<QString> Value{};
};
BOOST_DESCRIBE_STRUCT(LocalizedFieldStringArray, (), (Locale, Value))

// A picture or sound: its file name, and its address in the catalogue.
struct AssetInfo
{
    QString AssetName{};
    QString AssetAddress{};

    QString GetAssetNameWithoutExtension() const { return QString(AssetName).remove(".png"); }
};
BOOST_DESCRIBE_STRUCT(AssetInfo, (), (AssetName, AssetAddress))

struct LocalizedAssetPng
{
    QString Locale{};
    QString Asset{};
    QString AssetAddress{};
};
BOOST_DESCRIBE_STRUCT(LocalizedAssetPng, (), (Locale, Asset, AssetAddress))

struct LocalizedTitleAssetPng : LocalizedAssetPng
{
    QString LowAsset{}; // for small screens
    QString LowAssetAddress{};
};
BOOST_DESCRIBE_STRUCT(LocalizedTitleAssetPng, (LocalizedAssetPng), (LowAsset, LowAssetAddress))

template <class T>
const T* FindLocale(const std::vector<T>& values, const QString& locale)
{
    const auto found = std::ranges::find_if(values, [&](const T& value) { return value.Locale == locale; });
    return found == values.end() ? nullptr : &*found;
}

// In that language, or in the one that stands in for it.
template <class T>
const T* FindFor(const std::vector<T>& values, const QString& chosen)
{
    for (const auto& language : LanguagesFor(chosen))
        if (const auto* found = FindLocale(values, language))
            return found;
    return nullptr;
}

template <class T>
auto ValueIn(const std::vector<T>& values, const QString& locale)
{
    for (const auto& language : LanguagesFor(locale))
        for (const auto& value : values)
            if (value.Locale == language && value.Value.size() > 0)
                return value.Value;
    return decltype(T::Value)();
}

} // namespace Code
