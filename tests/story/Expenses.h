#pragma once

#include "devserver/GameServer.h"
#include "devserver/Player.h"
#include "economy/CurrencyType.h"
#include "platform/Button.h"

#include <gtest/gtest.h>

#include <set>

namespace Code {

// Compares what the server takes from a reader with the buttons that were tapped: each thing is paid once, for the
// price that stood on it, each chapter costs one cup, and nothing else is taken.
class Expenses
{
public:
    // From now on.
    explicit Expenses(GameServer& server) : _server(server), _seen(server.Requests().size()), _balance(ReadBalance()) {}

    // `choice` is the answer to which the button belongs; 0 for things and clothes, of which one is shown at a time.
    void NoteTap(const Button& button, int choice)
    {
        const int price = button.property("price").toInt();
        const auto icon = button.property("priceIcon").toString();
        if (button.property("strucken").toBool())
            _prices[choice] = {};
        else if (price > 0)
            _prices[choice] = {icon == "coffee" ? price : 0, icon == "donut" ? price : 0, icon == "star" ? price : 0};
    }
    void NoteChapterBegunAgain() { _begun.clear(); }

    // To be called often, so that little happens between two looks.
    void Check()
    {
        const auto& requests = _server.Requests();
        if (_seen == requests.size())
            return;
        Devserver::Balance price;
        std::set<Thing> asked;
        std::set<int> begun;
        for (; _seen < requests.size(); ++_seen) {
            const auto& [method, path, body, status, authorization] = requests[_seen];
            if (path.endsWith("account/decrease_new")) {
                const auto debit = *Json::Read<Json::Value>(body);
                const int id = debit["id"].Int(), type = debit["type"].Int();
                EXPECT_FALSE(_paid.contains({type, id})) << id << " is asked for again, but it is paid";
                if (asked.insert({type, id}).second)
                    price += _prices[type == int(PurchaseObjectType::Choice) ? id : 0];
            } else if (path.endsWith("user/save_chapter/")) {
                const int chapter = (*Json::Read<Json::Value>(body))["chapterID"].Int();
                if (!_begun.contains(chapter))
                    begun.insert(chapter);
            }
        }
        const auto before = std::exchange(_balance, ReadBalance());
        const int coffee = before.coffee - _balance.coffee, donuts = before.donuts - _balance.donuts,
                  stars = before.stars - _balance.stars;
        EXPECT_LE(coffee, price.coffee + int(begun.size()));
        EXPECT_LE(donuts, price.donuts);
        EXPECT_LE(stars, price.stars);
        if (coffee > price.coffee)
            _begun.merge(begun);
        if (coffee >= price.coffee && donuts >= price.donuts && stars >= price.stars)
            _paid.merge(asked);
    }
    const Devserver::Balance& Left() const { return _balance; }

private:
    using Thing = std::pair<int, int>; // type of debit, id

    Devserver::Balance ReadBalance() const
    {
        return *Json::Read<Devserver::Balance>(_server.Control("balance").toUtf8());
    }

    GameServer& _server;
    size_t _seen;
    Devserver::Balance _balance;
    std::map<int, Devserver::Balance> _prices; // as shown when they were tapped
    std::set<Thing> _paid;
    std::set<int> _begun;
};

} // namespace Code
