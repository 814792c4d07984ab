#pragma once

#include "platform/Json.h"

#include <QDateTime>

#include <optional>
#include <vector>

namespace Code {

// A day of the calendar as the server tells it. What is missing isn't given.
struct EverydayRewardDto
{
    int day = 0; // what the list says counts, not this
    std::optional<int> donuts, coffee, star;
    std::optional<int> donuts_premium, coffee_premium, star_premium;
    std::optional<bool> premium_taken; // whether today's second row is credited
};
BOOST_DESCRIBE_STRUCT(
    EverydayRewardDto, (), (day, donuts, coffee, star, donuts_premium, coffee_premium, star_premium, premium_taken))

// Asking for it is what credits the gifts of the day.
struct EverydayRewardResponseDto
{
    static constexpr std::array Needed{"day", "days"};

    int day = 0; // today's place in the list, from 1
    int tier = 0;
    std::optional<bool> day_missed;
    std::vector<EverydayRewardDto> days;
};
BOOST_DESCRIBE_STRUCT(EverydayRewardResponseDto, (), (day, tier, day_missed, days))

struct DailyReward
{
    int Donut = 0, Star = 0, Coffee = 0;

    friend DailyReward operator+(const DailyReward& a, const DailyReward& b)
    {
        return {a.Donut + b.Donut, a.Star + b.Star, a.Coffee + b.Coffee};
    }
    friend bool operator==(const DailyReward&, const DailyReward&) = default;
    bool Holds(const DailyReward& part) const
    {
        return Donut >= part.Donut && Star >= part.Star && Coffee >= part.Coffee;
    }
};

struct DailyRewardEntryModel
{
    // What the player hasn't seen of them.
    DailyReward New(bool isFreeNew, bool isPremiumNew) const
    {
        return (isFreeNew ? Free : DailyReward()) + (isPremiumNew ? Premium : DailyReward());
    }

    DailyReward Free, Premium; // the second only for subscribers
};

struct DailyRewardStatusModel
{
    QDateTime GivenAt;
    int Day = 1;
    std::optional<bool> IsPremiumCredited;   // today's; else the subscription tells
    bool HasBroughtPremium = true;           // else another device has told of it
    std::vector<DailyRewardEntryModel> Days; // with today's among them

    const DailyRewardEntryModel& Today() const { return Days[Day - 1]; }
};

} // namespace Code
