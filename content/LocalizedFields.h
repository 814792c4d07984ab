#pragma once

#include <QString>

#include <boost/describe.hpp>

#include <algorithm>
#include <vector>

namespace Code {

// Values in the catalogue's records that differ by language: a list with one entry for each. Codes are compared
// exactly, the first entry counts, and no other language stands in.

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

// Empty when there is nothing in that language.
template <class T>
auto ValueIn(const std::vector<T>& values, const QString& locale)
{
    const auto* found = FindLocale(values, locale);
    return found ? found->Value : decltype(found->Value)();
}

} // namespace Code
