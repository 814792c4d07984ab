#pragma once

#include "server/AccountDto.h"
#include "server/RequestData.h"

namespace Code {

struct PurchaseDebitDto
{
    int type = 0;
    int id = 0;
    int chapter_id = 0;
};
BOOST_DESCRIBE_STRUCT(PurchaseDebitDto, (), (type, id, chapter_id))

// Whether something can be bought now.
struct PurchaseDebitResponseDto
{
    static constexpr std::array Needed{"price", "available"};

    int price = 0;
    int currency = 0;
    bool available = false;
    RequestProcessStatus Status = RequestProcessStatus::Created;
    int ResponseCode = 0;
};
BOOST_DESCRIBE_STRUCT(PurchaseDebitResponseDto, (), (price, currency, available))

// The outcome of a debit: `Completed` means that it is bought. The balances themselves come with the account.
struct BalanceDto
{
    static constexpr std::array Needed{"amountCoffee", "amountDonut", "amountStar"};

    QString id;
    QString userId;
    int amountCoffee = 0;
    int amountDonut = 0;
    int amountStar = 0;
    std::vector<AccountPocket> pockets;
    RequestProcessStatus Status = RequestProcessStatus::Created;
    int ResponseCode = 0;
};
BOOST_DESCRIBE_STRUCT(BalanceDto, (), (id, userId, amountCoffee, amountDonut, amountStar, pockets))

struct ChapterBonusDto
{
    int storyID = 0;
    int saveSlot = 0;
    int chapterID = 0;
    int type = 0;
};
BOOST_DESCRIBE_STRUCT(ChapterBonusDto, (), (storyID, saveSlot, chapterID, type))

struct AccrualBonusDto
{
    static constexpr std::array Needed{"donuts"};

    int donuts = 0;
    int first_chapter_bonus = 0;
    int season_donuts = 0;
};
BOOST_DESCRIBE_STRUCT(AccrualBonusDto, (), (donuts, first_chapter_bonus, season_donuts))

struct AccrualEndOfChapterBonusModel
{
    int Donuts = 0;
    int FirstChapterBonusDonuts = 0;
    int SeasonBonusDonuts = 0;

    friend bool operator==(const AccrualEndOfChapterBonusModel&, const AccrualEndOfChapterBonusModel&) = default;
};

struct AccrualAdBonusModel
{
    int Donuts = 0;
};

} // namespace Code
