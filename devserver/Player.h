#pragma once

#include "platform/Json.h"

namespace Code::Devserver {

inline bool Contains(const std::vector<int>& ids, int id)
{
    return std::ranges::find(ids, id) != ids.end();
}

// Moments are milliseconds since 1970, days are whole ones since then; 0: never.
using Moment = qint64;

inline QString DateOf(Moment moment)
{
    return QDateTime::fromMSecsSinceEpoch(moment, Qt::UTC).toString(Qt::ISODate);
}

struct Balance
{
    int coffee = 0, donuts = 0, stars = 0;

    Balance& operator+=(const Balance& more)
    {
        coffee += more.coffee, donuts += more.donuts, stars += more.stars;
        return *this;
    }
};
BOOST_DESCRIBE_STRUCT(Balance, (), (coffee, donuts, stars))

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
    static constexpr std::array SlotPrices{30, 40, 50, 60, 70, 80, 90, 100}; // of each further one
    static constexpr int MostOwn = 1 + SlotPrices.size();
    int activeSlot = 1;
    int ownSlots = 1; // the free one and those that were bought
    std::map<int, Slot> saved;
};
BOOST_DESCRIBE_STRUCT(StorySaves, (), (activeSlot, ownSlots, saved))

// What the game asked for at the end of a chapter, and the answer that it gets when it has to ask again.
struct ChapterBonus
{
    Json::Value request, answer;
};
BOOST_DESCRIBE_STRUCT(ChapterBonus, (), (request, answer))

struct Subscription
{
    QString product;
    Moment since = 0, until = 0;
    int source = 1; // the web shop, Google Play, the App Store
    bool prolongs = true;
    bool hasFreeOutfit = true;
    bool isMissed = false; // an offer has come after its end
};
BOOST_DESCRIBE_STRUCT(Subscription, (), (product, since, until, source, prolongs, hasFreeOutfit, isMissed))

struct Calendar
{
    int day = 0, lastVisit = 0;
    bool isPremiumTaken = false;
};
BOOST_DESCRIBE_STRUCT(Calendar, (), (day, lastVisit, isPremiumTaken))

struct Wheel
{
    int day = 0, spins = 0, points = 0;
    std::vector<std::vector<int>> choices; // of each list the player may take one outfit
};
BOOST_DESCRIBE_STRUCT(Wheel, (), (day, spins, points, choices))

struct Letter
{
    int id = 0;
    int status = 1; // new, read, taken
    QString date;
};
BOOST_DESCRIBE_STRUCT(Letter, (), (id, status, date))

struct Offer
{
    int id = 0;
    Moment until = 0;
    std::optional<int> story;
};
BOOST_DESCRIBE_STRUCT(Offer, (), (id, until, story))

// Paid, but credited only then.
struct LateProduct
{
    QString product;
    Moment at = 0;
};
BOOST_DESCRIBE_STRUCT(LateProduct, (), (product, at))

// All that the server knows of a player: one file.
struct Player
{
    QString userId;
    QString deviceId;
    int logins = 0;  // the number of the newest token
    int expired = 0; // tokens up to this number aren't accepted any more
    bool moved = false;
    QString language, version, appMetrica, review;

    Balance balance = {5, 100, 20};
    Moment coffeeAt = 0; // when the next cup comes
    Moment newbieUntil = 0;
    int adsDay = 0, adsSeen = 0;
    Subscription subscription;
    Calendar calendar;
    Wheel wheel;
    std::vector<Letter> mail;
    std::vector<Offer> offers;
    std::map<int, int> offeredOn; // the last day of each
    std::vector<QString> usedCodes, transactions;
    std::vector<LateProduct> late;

    Purchases purchases;
    std::vector<int> outfits;
    std::vector<int> rewardedChapters, rewardedAds;
    ChapterBonus lastBonus;

    QString gameData = "";
    OrderedMap<int, StorySaves> stories;
};
BOOST_DESCRIBE_STRUCT(Player, (),
    (userId, deviceId, logins, expired, moved, language, version, appMetrica, review, balance, coffeeAt, newbieUntil,
        adsDay, adsSeen, subscription, calendar, wheel, mail, offers, offeredOn, usedCodes, transactions, late,
        purchases, outfits, rewardedChapters, rewardedAds, lastBonus, gameData, stories))

} // namespace Code::Devserver
