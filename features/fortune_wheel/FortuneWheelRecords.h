#pragma once

#include "platform/Json.h"

#include <boost/describe.hpp>

#include <optional>
#include <vector>

namespace Code {

enum class FortuneWheelSpinType
{
    One = 0,
    Five = 1
};

constexpr int GetSpinCount(FortuneWheelSpinType type)
{
    return type == FortuneWheelSpinType::Five ? 5 : 1;
}

// The wheel as it stands for this player today.
struct FortuneWheelCheckResponseDto
{
    static constexpr std::array Needed{"spins_today", "price_one", "available_one"};

    int spins_today = 0;
    int price_one = 0; // in donuts
    int price_five = 0;
    int rage_value = 0; // spins on the way to the sure outfit
    bool available_one = false;
    bool available_five = false;
    bool available_rage = false;
    bool must_select = false; // an outfit was won and still has to be chosen, from `images`
    std::optional<int> image;
    std::optional<std::vector<int>> images;
};
BOOST_DESCRIBE_STRUCT(FortuneWheelCheckResponseDto, (),
    (spins_today, price_one, price_five, rage_value, available_one, available_five, available_rage, must_select, image,
        images))

// A sector of the wheel as its authors keep it, with what it brings.
struct AccountSectors
{
    QString id;
    QString name;
    bool default_ = false;
    int amountCoffee = 0;
    int amountDonut = 0;
    int amountStar = 0;
    int probability = 0;
    Json::Value newSector;
};
BOOST_DESCRIBE_STRUCT(
    AccountSectors, (), (id, name, default_, amountCoffee, amountDonut, amountStar, probability, newSector))

struct ItemSectors
{
    QString id;
    bool default_ = false;
    QString name;
    int itemID = 0; // the outfit
    int probability = 0;
};
BOOST_DESCRIBE_STRUCT(ItemSectors, (), (id, default_, name, itemID, probability))

struct Prize
{
    static constexpr std::array Needed{"sectorType"};

    int sectorType = 0; // 1: currency, 2: an outfit, 3: one outfit to be chosen
    std::optional<AccountSectors> accountSectors;
    std::optional<ItemSectors> itemSectors;
    std::optional<std::vector<int>> Images;
};
BOOST_DESCRIBE_STRUCT(Prize, (), (sectorType, accountSectors, itemSectors, Images))

struct UpdatedBalance
{
    QString id;
    QString userId;
    int amountCoffee = 0;
    int amountDonut = 0;
    int amountStar = 0;
};
BOOST_DESCRIBE_STRUCT(UpdatedBalance, (), (id, userId, amountCoffee, amountDonut, amountStar))

// What one turn brought.
struct FortuneWheelSpinResponseDto
{
    static constexpr std::array Needed{"prize"};

    Code::Prize prize;
    std::optional<UpdatedBalance> updatedBalance; // after it
    Json::Value updatedItems;
};
BOOST_DESCRIBE_STRUCT(FortuneWheelSpinResponseDto, (), (prize, updatedBalance, updatedItems))

} // namespace Code
