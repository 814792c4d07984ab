#pragma once

#include "platform/Json.h"

namespace Code::Devserver {

struct Balance
{
    int coffee = 5;
    int donuts = 100;
    int stars = 20;
};
BOOST_DESCRIBE_STRUCT(Balance, (), (coffee, donuts, stars))

inline bool Contains(const std::vector<int>& ids, int id)
{
    return std::ranges::find(ids, id) != ids.end();
}

using IdsByStory = OrderedMap<int, std::vector<int>>;

struct Purchases
{
    IdsByStory choices, items, costumes, hairstyles, outfits, images, accessories, makeups;
};
BOOST_DESCRIBE_STRUCT(Purchases, (), (choices, items, costumes, hairstyles, outfits, images, accessories, makeups))

// One save slot of one story: what the game sent last, and the chapters in the order in which they were begun.
struct Slot
{
    Json::Value story;
    OrderedMap<int, Json::Value> chapters;
    int mostCompleted = 0;
};
BOOST_DESCRIBE_STRUCT(Slot, (), (story, chapters, mostCompleted))

struct StorySaves
{
    int activeSlot = 1;
    int ownSlots = 1; // the free one and those that were bought
    std::map<int, Slot> saved;
};
BOOST_DESCRIBE_STRUCT(StorySaves, (), (activeSlot, ownSlots, saved))

// All that the server knows of a player: one file.
struct Player
{
    QString userId;
    QString deviceId;
    int logins = 0;  // the number of the newest token
    int expired = 0; // tokens up to this number aren't accepted any more
    bool moved = false;
    QString language, version, appMetrica;

    Balance balance;
    qint64 coffeeAt = 0;     // when the next cup comes, in milliseconds since 1970; 0: none is due
    qint64 premiumUntil = 0; // the end of the subscription
    Purchases purchases;
    std::vector<int> outfits;
    std::vector<int> rewardedChapters, rewardedAds;

    QString gameData;
    OrderedMap<int, StorySaves> stories;
};
BOOST_DESCRIBE_STRUCT(Player, (),
    (userId, deviceId, logins, expired, moved, language, version, appMetrica, balance, coffeeAt, premiumUntil,
        purchases, outfits, rewardedChapters, rewardedAds, gameData, stories))

} // namespace Code::Devserver
