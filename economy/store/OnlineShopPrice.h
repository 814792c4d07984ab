#pragma once

#include <QString>

#include <boost/describe.hpp>

#include <array>
#include <optional>
#include <vector>

namespace Code {

struct OnlineShopCurrenciesData
{
    QString text, currencyType;
    int value = 0;
};
BOOST_DESCRIBE_STRUCT(OnlineShopCurrenciesData, (), (text, currencyType, value))

struct OnlineShopPriceData
{
    QString id;
    QString currencyType, shopType;
    std::vector<OnlineShopCurrenciesData> currencies;
    int value = 0;
    QString oldPrice, price; // as they are shown
    QString discount;
};
BOOST_DESCRIBE_STRUCT(
    OnlineShopPriceData, (), (id, currencyType, shopType, currencies, value, oldPrice, price, discount))

// The web shop's price list.
struct OnlineShopPrice
{
    static constexpr std::array Needed{"cards|promos|newbie"};

    std::vector<OnlineShopPriceData> cards, promos;
    std::optional<OnlineShopPriceData> newbie;
};
BOOST_DESCRIBE_STRUCT(OnlineShopPrice, (), (cards, promos, newbie))

} // namespace Code
