#pragma once

#include <QDateTime>
#include <QString>

#include <boost/describe.hpp>

#include <array>
#include <optional>
#include <vector>

namespace Code {

// Where the running subscription was bought: there it is cancelled, too.
enum class StorePpurchase
{
    None = 0,
    OnlineStore = 1, // the web shop
    GooglePlay = 2,
    AppStore = 3
};

struct SubscribeResponseData
{
    int inner_id = 0;
    QString product_id; // in a phone's store
    bool is_free_trial = false;
    bool is_cancelled = false;
    QDateTime purchase_date;
    QDateTime expire_date;
};
BOOST_DESCRIBE_STRUCT(
    SubscribeResponseData, (), (inner_id, product_id, is_free_trial, is_cancelled, purchase_date, expire_date))

// The server's answer to "user/get_premium".
struct SubscribeServerData
{
    static constexpr std::array Needed{"premiums|donuts_per_day|available"};

    std::vector<SubscribeResponseData> premiums; // none: no subscription
    int donuts = 0;                              // for the days of absence
    double remaining = 0;                        // seconds
    int days = 0;                                // of absence
    std::optional<bool> prolong;                 // bought in the web shop: whether it goes on
    std::optional<bool> canceled;                // bought in a phone's store: whether it ends
    std::optional<int> period;
    int donuts_per_day = 0;
    int bonus_30 = 0;
    int bonus_180 = 0;
    int bonus_365 = 0;
    bool available = false;
    StorePpurchase source = StorePpurchase::None;
    bool iap = false; // the server has the store's receipt
    std::optional<bool> free_image;
};
BOOST_DESCRIBE_STRUCT(SubscribeServerData, (),
    (premiums, donuts, remaining, days, prolong, canceled, period, donuts_per_day, bonus_30, bonus_180, bonus_365,
        available, source, iap, free_image))

struct SubscribeUpdateData
{
    std::vector<SubscribeResponseData> premiums;
    int source = 0; // a StorePpurchase
};
BOOST_DESCRIBE_STRUCT(SubscribeUpdateData, (), (premiums, source))

// A subscriber's gift that is taken with a code, and the notice of it. Nothing in the game uses them at present.
struct PremiumRewardClaimDto
{
    QString code;
};
BOOST_DESCRIBE_STRUCT(PremiumRewardClaimDto, (), (code))

struct PremiumRewardPopupDto
{
    QString id;
    QString userID;
    QString code;
    int data = 0;
    QDateTime date;

    QString ToString() const
    {
        return QString("id: %1, userID: %2, code: %3, data: %4, date: %5")
            .arg(id, userID, code, QString::number(data), date.toString(Qt::ISODate));
    }
};
BOOST_DESCRIBE_STRUCT(PremiumRewardPopupDto, (), (id, userID, code, data, date))

struct SubscribeTestUserDto
{
    QString uid;
    QString data_added;
};
BOOST_DESCRIBE_STRUCT(SubscribeTestUserDto, (), (uid, data_added))

// Who may see the subscription: everybody, or the testers.
struct SubscribeTestDto
{
    static constexpr std::array Needed{"is_closed_new"};

    bool is_closed = false;     // for versions before this one
    bool is_closed_new = false; // open for everybody
    std::optional<std::vector<SubscribeTestUserDto>> uids;
};
BOOST_DESCRIBE_STRUCT(SubscribeTestDto, (), (is_closed, is_closed_new, uids))

} // namespace Code
