#pragma once

#include "platform/Countdown.h"

#include <QString>

#include <boost/describe.hpp>

namespace Code {

BOOST_DEFINE_FIXED_ENUM_CLASS(PromotionType, int, Santa, Fast, Lacking, NewbieRepeat, PostSubscription)

// What the player can do about an offer.
enum class PromotionActivity
{
    Purchase = 0,
    Close = 1,          // it can't be bought yet, only explained
    RedirectToStore = 2 // it is sold in the store only
};

// An offer as the server lists it.
struct PromotionDto
{
    int id = 0;
    qint64 timer = 0;        // milliseconds left
    std::optional<int> data; // the story that it belongs to
};
BOOST_DESCRIBE_STRUCT(PromotionDto, (), (id, timer, data))

// A pack of currency that is cheaper for a while.
struct Promotion
{
    QString Id; // also the product that is sold
    PromotionType Type = PromotionType::Santa;
    std::optional<int> StoryId;
    Countdown Timer;
};

} // namespace Code
