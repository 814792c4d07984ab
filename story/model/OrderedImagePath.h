#pragma once

#include <QString>

#include <boost/describe.hpp>

namespace Code {

// One picture of a layered image as the content names it: an address under server delivery, an asset name in bundles.
struct OrderedImagePathDto
{
    QString sprite;
    int z = 0;
};
BOOST_DESCRIBE_STRUCT(OrderedImagePathDto, (), (sprite, z))

// The same picture where the game can load it from. A lower order lies beneath a higher one.
struct OrderedImagePath
{
    QString ImagePath;
    int Order = 0;

    friend bool operator==(const OrderedImagePath&, const OrderedImagePath&) = default;
};
BOOST_DESCRIBE_STRUCT(OrderedImagePath, (), (ImagePath, Order))

} // namespace Code
