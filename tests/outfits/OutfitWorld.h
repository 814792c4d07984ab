/*
 * Gives tests a shop scene for each device, with the payment, subscription and outfit services
 * bound as in the game and a scripted customer in place of the popups. Enter starts the game on a
 * device, builds the scene and waits for the account and the lists; Find and Buy then work on the
 * shop it returns. Leave disposes of the scene and kills the device, after which Enter may be
 * called again. Both devices' purchases end up with the one player on the server.
 */
#pragma once

#include "content/FileDelivery.h"
#include "devserver/Goods.h"
#include "economy/EconomyBindings.h"
#include "economy/IInGamePurchasesService.h"
#include "economy/subscriptions/SubscriptionsService.h"
#include "economy/subscriptions/SubscriptionsSettings.h"
#include "outfits/OutfitContainerService.h"
#include "outfits/OutfitPurchaseService.h"
#include "outfits/OutfitsBindings.h"
#include "tests/save/SaveWorld.h"
#include "ui/popups/IPopupBuilderService.h"

namespace Code::inline OutfitTests {

// The server files prices under a pair of this type and an id, such as (Pack, 1), while the same
// pack goes by PackEntry where entries are taken off sale.
constexpr int Outfit = int(PurchaseObjectType::Outfit), Pack = int(PurchaseObjectType::OutfitPack);
constexpr int Cape = 1, ForSubscribers = 3, InPack = 4, AlsoInPack = 5, PackEntry = 901; // of the sample shop

// A player who reads each popup, and presses its button or closes it.
struct Customer : IPopupBuilderService, IInfoPopupsQueue, IInfoPopupWidget
{
    std::vector<QString> read; // what the button said, with the price; else the text
    // False leaves the button unpressed; the popup is closed either way.
    std::function<bool(const QString&)> agrees = [](const QString&) { return true; };

    Task<Ref<IInfoPopupWidget>> AddPopupToQueueWaitForCreation(
        std::shared_ptr<InfoPopupDesc> popup, InfoPopupFactory, bool, std::stop_token stop) override
    {
        // A second of reading lets prices, answers or the game's end come between the popup and
        // the press.
        co_await DelayRealtime(1s, stop);
        PopupCallback press;
        QString words;
        // The first text counts only while no button is found, and the last button that isn't a
        // Close one wins. Title "PurchaseError.Buy" with price "40" is read as "PurchaseError.Buy
        // 40"; without a price the trimming leaves the bare title.
        for (const auto& row : popup->Rows) {
            if (const auto* text = std::get_if<PopupContentDesc>(&row); text && words.isEmpty())
                words = text->Text.Entry();
            if (const auto* button = std::get_if<std::shared_ptr<PopupButtonDesc>>(&row);
                button && (*button)->Type != PopupButtonType::Close)
            {
                words = ((*button)->Title->Entry() + ' ' + (*button)->CurrencyText).trimmed();
                press = (*button)->Callback;
            }
        }
        read.push_back(words);
        // The customer is asked first, even when there is no button to press, so a test can also
        // watch popups that only tell something.
        if (agrees(words) && press)
            press(*this);
        co_return Ref<IInfoPopupWidget>(); // closed at once
    }
    PopupBuilder NewPopup(QString slag) override { return PopupBuilder(*this, {}, slag); }
    PopupBuilder NewAnimatedPopup(QString slag) override { return NewPopup(slag); }
    PopupBuilder NewStoryPopup(QString slag) override { return NewPopup(slag); }
    PopupBuilder NewStoryAnimatedPopup(QString slag) override { return NewPopup(slag); }

    // Nothing is ever on screen, so whoever waits for this widget to show, hide or close goes on
    // at once.
    bool IsShown() const override { return false; }
    Task<> Show() override { return Finished(); }
    Task<> Hide() override { return Finished(); }
    void Close() override {}
    Task<> WaitForClose() override { return Finished(); }
};

// The outfit shop with the game's real payments and subscriptions, against the local server's own rules.
struct OutfitWorld : SaveWorld
{
    struct Shop
    {
        // Bound into the scene by reference, so it is declared first and outlives the container.
        Customer customer;
        std::shared_ptr<Container> scene;
    };
    std::map<Device*, std::unique_ptr<Shop>> shops;
    // Shops that were left are kept, since a popup may still be waiting out its second and will
    // come back to its customer.
    std::vector<std::unique_ptr<Shop>> deadShops;

    OutfitWorld() { Player().balance.stars = 100; }
    ~OutfitWorld()
    {
        for (auto& device : devices)
            Leave(device);
        Close();
    }
    Devserver::Player& Player() { return server.PlayerOf("vera"); }

    // The menu is open, and the lists are there, unless the server doesn't tell.
    Shop& Enter(Device& device)
    {
        // A shop still held for this device would be replaced without being disposed of, so Leave
        // has to come before a second Enter.
        auto& run = Play(device);
        auto& shop = *(shops[&device] = std::make_unique<Shop>());
        shop.scene = Container::Create(run.app);
        auto& scene = *shop.scene;
        BindEconomy(scene);
        scene.BindInstance<Customer, IPopupBuilderService>(shop.customer);
        scene.BindInstance(run.stories);
        scene.BindValue(SubscriptionsSettings::Read());
        scene.Bind<SubscriptionsService>().As<ISubscriptionsService>();
        scene.Bind<FileDeliveryOutfitBundles>().As<IOutfitAssetBundlesService>();
        BindOutfits(scene);
        // Set before the first UpdateAccount, or the scene's purse would miss the balance that
        // call brings.
        run.account.OnUpdate = [&run, &scene] { return ReadAccount(run, scene); };
        scene.Start();
        Wait(run.account.UpdateAccount());
        Wait(scene.Get<SubscriptionsService>().LoadForMenu());
        Wait(scene.Get<OutfitContainerService>().LoadForMenu());
        return shop;
    }
    // An answer that can't be read leaves the currencies as they were. The coroutine takes its
    // objects as parameters, so it doesn't lean on the lambda that started it.
    static Task<> ReadAccount(GameRun& run, Container& scene)
    {
        const auto url = run.addresses.GetBackendURL() + "account/get";
        const auto text = co_await run.queue.SendRequest(RequestData::Get(url));
        if (const auto account = Json::Read<AccountDto>(text))
            scene.Get<ICurrencyService>().UpdateCurrencyFromUserDto(*account);
    }
    void Leave(Device& device)
    {
        // Moving out leaves a null in the map, which is how others see that the device has no shop
        // open. A device without a shop is just killed.
        if (auto shop = std::move(shops[&device])) {
            shop->scene->Dispose();
            shop->customer.agrees = [](const QString&) { return false; }; // nobody sees its popups any more
            deadShops.push_back(std::move(shop));
        }
        Kill(device);
    }
    // By the outfit's id; none when it isn't on show.
    static std::optional<OutfitEntry> Find(Shop& shop, int outfitId)
    {
        // An outfit of a pack brings the whole pack's entry, and a new arrival is found in the
        // first section already. The entry is returned as a copy, because the sections last only
        // for this search.
        for (const auto& section : shop.scene->Get<OutfitShop>().Sections())
            for (const auto& entry : section.Entries)
                for (const auto& outfit : entry.Outfits)
                    if (outfit->Id == outfitId)
                        return entry;
        return std::nullopt;
    }
    static Task<bool> Buy(Shop& shop, const OutfitEntry& entry)
    {
        // Only starts the purchase; the caller has to run the loop until the task is done.
        return shop.scene->Get<OutfitPurchaseService>().Sell(entry, {});
    }
};

} // namespace Code::inline OutfitTests
