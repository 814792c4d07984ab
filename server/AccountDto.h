/*
 * Holds the account as the server's JSON gives it, with its balances in total and by pocket. The
 * described member names are the JSON names, so renaming a member changes what is read.
 */
#pragma once

#include <QString>

#include <boost/describe.hpp>

#include <array>
#include <vector>

namespace Code {

enum class PocketType
{
    PocketFree = 1,
    PocketAd = 2,
    PocketPremium = 3,
    PocketPurchase = 4
};
BOOST_DESCRIBE_ENUM(PocketType, PocketFree, PocketAd, PocketPremium, PocketPurchase)

struct AccountPocket
{
    QString Id;
    QString AccountId;
    // Starts as 0, which is none of the enumerators: they begin at 1.
    PocketType Type{};
    int AmountCoffee = 0;
    int AmountDonut = 0;
    int AmountStar = 0;
};
BOOST_DESCRIBE_STRUCT(AccountPocket, (), (Id, AccountId, Type, AmountCoffee, AmountDonut, AmountStar))

struct AccountDto
{
    // Leaves out pockets, which are an empty list by default.
    static constexpr std::array Needed{"id", "userID", "amountCoffee", "amountDonut", "amountStar"};

    QString id{};
    QString userID{};
    int amountCoffee = 0;
    int amountDonut = 0;
    int amountStar = 0;
    std::vector<AccountPocket> pockets{};
};
BOOST_DESCRIBE_STRUCT(AccountDto, (), (id, userID, amountCoffee, amountDonut, amountStar, pockets))

} // namespace Code
