#pragma once

#include <boost/describe.hpp>

namespace Code {

// The account's currencies.
enum class CurrencyType
{
    Donut = 0,
    Star = 2,
    Coffee = 4
};
BOOST_DESCRIBE_ENUM(CurrencyType, Donut, Star, Coffee)

// What the wardrobe's prices are in.
enum class WardrobeCurrency
{
    None = 0,
    Donut = 1,
    Star = 4
};

// What a debit pays for.
enum class PurchaseObjectType
{
    None = 0,
    Choice = 1,
    Costume = 2, // drawn as one picture
    Hairstyle = 3,
    CompositeCostume = 4, // drawn in layers
    ItemChoice = 5,
    Outfit = 6,
    Accessory = 7,
    Makeup = 8,
    OutfitPack = 9
};

enum class BonusType
{
    EndOfChapter = 1,
    Ad = 2
};

} // namespace Code
