#pragma once

#include "devserver/ContentFiles.h"
#include "devserver/PlayerFiles.h"
#include "devserver/ServerCall.h"
#include "platform/FrameLoop.h"

#include <deque>
#include <set>

namespace Code::Devserver {

struct HttpCall
{
    QByteArray method;
    QString path; // without the host, its first slash and its query
    QUrlQuery query;
    QByteArray body;
    QByteArray authorization;
    QString host{}, idempotenceKey{};
    QByteArray knownVersion{}; // of the file that is asked for
    QByteArray range{};        // of its bytes
};

struct PromoCode
{
    Balance gift;
    QString refusal; // "PROMO_EXPIRED"; empty for a good one
};

// What the wheel brings at a turn, when it isn't left to itself.
struct WheelPrize
{
    QString kind; // "outfit", "choice", "unknown", "empty", else a currency
    Balance won{};
};

// What the server knows and does; nothing here knows of sockets.
class Backend
{
public:
    Backend(const QString& content, const QString& players, const QString& bundles = {})
        : content(content, bundles), players(players)
    {
    }

    Answer Handle(const HttpCall& call);

    Moment Now() const;
    int Today() const { return int(Now() / Day); }
    Moment Tomorrow() const { return (Today() + 1) * Day; }

    // A new token for the player, who is from now on the one whom the control commands mean.
    Json::Value LogIn(Player& player, bool isKnown);
    Player& Register(const QString& device);
    Player* Current() const { return _current; }

    bool HasPremium(const Player& player) const { return player.subscription.until > Now(); }
    // During a rush most things in stories cost nothing.
    bool HasRush(const Player& player) const
    {
        return rushUntil > Now() || (premiumRushUntil > Now() && HasPremium(player));
    }
    // A chapter that is begun costs a cup.
    void TakeCoffee(Player& player) const;

    // To be called before the player's saves are changed: they are told as they were until the lag is over.
    void WillChange(const Player& player);
    const Player& Told(const Player& player);

    // What the outfit shop sells now, and for how much.
    Json::Value OutfitsOnSale() const;

    ContentFiles content;
    PlayerFiles players;
    Seconds lag{};    // from a save until those who ask are told of it
    Seconds behind{}; // its clock, compared with that of a game in the same program
    Moment rushUntil = 0, premiumRushUntil = 0;
    bool hasPromoCodes = true;
    bool namesLanguages = true; // in which the content's texts are answered
    bool makesOffers = true;    // by itself; also the newcomer's pack
    std::map<QString, PromoCode> promoCodes = {{"LANTERN", {{2, 10, 5}, {}}}};
    std::map<std::pair<int, int>, int> prices;       // changed since the content was made; by type of debit and id
    std::map<int, int> spinPrices{{1, 10}, {5, 45}}; // of so many turns of the wheel
    std::deque<WheelPrize> nextPrizes;               // turn by turn
    std::set<int> offSale;                           // entries of the outfit shop
    QString nextReceipt;                     // what is said of it, instead of a look at it; "error": an error object
    Seconds ruStoreDelay{};                  // from a payment there until it is credited
    std::map<QString, QString> pageLogins;   // the state a login page was opened with -> the account chosen there
    std::map<QString, Json::Value> payments; // by the key that the game gave them

private:
    static constexpr Moment Day = 86'400'000;

    Answer HandleBackend(const HttpCall& call, const QString& path);
    Answer HandleContent(const HttpCall& call, const QString& path) const;
    Player& PlayerOf(const QByteArray& authorization);
    // Gives the cups that have come since the player's last call.
    void RefillCoffee(Player& player) const;
    void GiveWhatWasPaid(Player& player) const;

    struct Earlier
    {
        Player player;
        Moment until = 0;
    };
    std::map<QString, std::deque<Earlier>> _earlier; // by user
    Player* _current = nullptr;
};

} // namespace Code::Devserver
