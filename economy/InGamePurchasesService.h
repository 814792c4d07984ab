#pragma once

#include "economy/IInGamePurchasesService.h"
#include "platform/Container.h"
#include "platform/Event.h"
#include "platform/Json.h"

#include <set>

namespace Code {

class IAccountService;
class IAppServerService;
class IRequestService;

// Ids bought in each story, by what they are.
struct InGamePurchasesDto
{
    using Bought = OrderedMap<int, std::vector<int>>;

    Bought choices;
    Bought items;
    Bought costumes; // drawn as one picture
    Bought hairstyles;
    Bought outfits; // costumes drawn in layers
    Bought images;  // sets of outfits
    Bought accessories;
    Bought makeups;
};
BOOST_DESCRIBE_STRUCT(
    InGamePurchasesDto, (), (choices, items, costumes, hairstyles, outfits, images, accessories, makeups))

// What the player has bought inside the stories, as the server last told it.
class InGamePurchasesService : public IInGamePurchasesService, public IInitializable
{
public:
    void Construct(
        IAppServerService& appServerService, IRequestService& requestService, IAccountService& accountService);
    void Initialize() override;

    Task<> FetchPurchases(std::stop_token stop = {}) override { return Fetch(false, std::move(stop)); }
    // The same, but whatever the player waits for goes first.
    Task<> LoadForMenu() { return Fetch(true, {}); }
    bool IsTold() const override { return _isTold; }

    bool IsChoicePurchased(int storyId, int id) const override { return Has(_purchases.choices, storyId, id); }
    bool IsItemChoicePurchased(int storyId, int id) const override { return Has(_purchases.items, storyId, id); }
    bool IsOldCostumesPurchased(int storyId, int id) const override { return Has(_purchases.costumes, storyId, id); }
    bool IsCostumesPurchased(int storyId, int id) const override { return Has(_purchases.outfits, storyId, id); }
    bool IsHairstylesPurchased(int storyId, int id) const override { return Has(_purchases.hairstyles, storyId, id); }
    bool IsAccessoriesPurchased(int storyId, int id) const override { return Has(_purchases.accessories, storyId, id); }
    bool IsMakeupPurchased(int storyId, int id) const override { return Has(_purchases.makeups, storyId, id); }
    bool IsOutfitPurchased(int id) const override;
    bool AddOutfit(int id) override { return _outfits.insert(id).second; }

private:
    Task<> Fetch(bool isPatient, std::stop_token stop);
    static bool Has(const InGamePurchasesDto::Bought& bought, int storyId, int id);

    IAppServerService* _appServerService = nullptr;
    IRequestService* _requestService = nullptr;
    IAccountService* _accountService = nullptr;
    Subscription _userChange;
    QString _user;
    InGamePurchasesDto _purchases;
    bool _isTold = false;
    Seconds _toldAt{};                    // when that was asked for
    std::set<int> _toldOutfits, _outfits; // of all stories; those that were got since, or that other lists tell
};

} // namespace Code
