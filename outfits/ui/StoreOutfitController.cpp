/*
 * Fills the store's outfit tab with cards and runs the preview that opens from them. Each opening
 * of the tab asks the server again, waits for a moment and then fixes the order in _places. Later
 * changes of the shop go through RefreshViews, which keeps that order, renews the cards and ends
 * with UpdatePreview. Purchases start from a card or from the preview, and both go through the
 * purchase service with the loading screen of the place they started from.
 */
#include "outfits/ui/StoreOutfitController.h"

#include "characters/IOutfitContainerService.h"
#include "economy/store/IStoreService.h"
#include "outfits/IOutfitPurchaseService.h"
#include "platform/Scenes.h"
#include "platform/SettledWithin.h"
#include "story/IOutfitWardrobe.h"
#include "ui/screens/PlayerReturns.h"

namespace Code {

namespace {

PreviewScreen::ButtonViewType ButtonFor(OutfitOffer offer)
{
    switch (offer) {
    case OutfitOffer::Buy:
    // A subscription offer gets the same button as a purchase; UpdatePreview tells them apart with
    // the lock.
    case OutfitOffer::Subscribe: return PreviewScreen::ButtonViewType::Purchase;
    case OutfitOffer::TakeFree: return PreviewScreen::ButtonViewType::GetForFree;
    // Used only if FindWardrobe has found none, as UpdatePreview asks that first.
    case OutfitOffer::Owned: return PreviewScreen::ButtonViewType::WaitsElsewhere;
    default: return PreviewScreen::ButtonViewType::None;
    }
}

} // namespace

void StoreOutfitController::Construct(OutfitShop& shop, IOutfitPurchaseService& outfitPurchaseService,
    PreviewScreen::Factory& previewScreenFactory, IStoreService& storeService, Scenes& scenes,
    IOutfitContainerService& outfits, PlayerReturns& returns)
{
    _shop = &shop;
    _purchases = &outfitPurchaseService;
    _previewScreenFactory = &previewScreenFactory;
    _storeService = &storeService;
    _scenes = &scenes;
    _outfits = &outfits;
    _returns = &returns;
}

void StoreOutfitController::Awake()
{
    _subscriptions += _cards.Buy.Subscribe(
        [this](const OutfitEntry& entry) { Forget(_purchases->PurchaseOutfitAsync(entry, *_loadingScreen)); });
    _subscriptions += _cards.Preview.Subscribe([this](const OutfitEntry& entry) { ShowPreview(entry); });
    _subscriptions += _shop->Changed.Subscribe([this] { RefreshViews(); });
    _subscriptions += _returns->WhenSeenAgain(*this, [this] { Forget(AskAnew()); });
}

void StoreOutfitController::OnEnable()
{
    Forget(Open());
}

// The order is made when the tab is opened, by what the server says within half a second. From then on each card keeps
// its place, as a thumb may be on its way: what is owned by now, or not sold any more, says so there.
Task<> StoreOutfitController::Open()
{
    constexpr Seconds patience = 0.5s;
    const auto newer = _opening.Restart();
    _isOpening = true;
    emit refreshed();
    co_await SettledWithin(patience, AskAnew(), newer);
    _isOpening = false;
    // Replaces the order even if RefreshViews has filled an empty one during the wait. If the
    // answer takes longer than the patience, the order comes from what the shop knows so far.
    _places = _shop->Sections();
    RefreshViews();
}

// Another device may have bought something, and the shop may have changed.
Task<> StoreOutfitController::AskAnew()
{
    co_await WhenAll(_outfits->RefreshData(), _outfits->FetchShopData());
}

// The tab lies within the store's list, but its loading screen has to cover the whole store.
void StoreOutfitController::Start()
{
    auto* screen = parentItem();
    while (screen && !qobject_cast<UIScreen*>(screen))
        screen = screen->parentItem();
    // Without a UIScreen above the tab the loop ends with null, and the loading screen stays where
    // it was.
    if (screen)
        _loadingScreen->setParentItem(screen);
}

void StoreOutfitController::OnDestroy()
{
    // The preview's buttons act through this controller, so the preview goes when the controller
    // does.
    if (_previewScreen)
        _previewScreen->Close();
}

bool StoreOutfitController::IsAllOwned() const
{
    // An empty tab alone proves nothing: its order may still be on the way, or the shop may have
    // nothing to show. Only with at least one purchase does it count as all owned.
    return !_isOpening && _places.empty() && !_outfits->GetAllPurchasedOutfits().empty();
}

void StoreOutfitController::RefreshViews()
{
    if (_places.empty()) // the lists may have come only now
        _places = _shop->Sections();
    std::vector<OutfitCollectionView::Section> sections;
    for (const auto& section : _places) {
        auto& shown = sections.emplace_back(section.StoryId);
        // The place comes from the saved order, but the content from the shop as it is now.
        for (const auto& entry : section.Entries)
            shown.Cards.push_back(&_cards.Of(_shop->Rest(entry)));
    }
    for (const auto& card : _cards.All())
        card->Update(_shop->Offer(card->Entry()));
    _collectionView->Show(std::move(sections));
    emit refreshed();
    UpdatePreview();
}

void StoreOutfitController::ShowPreview(const OutfitEntry& entry)
{
    // One preview at a time: a second tap on a card changes nothing while one is open.
    if (_previewScreen)
        return;
    _previewed = entry;
    auto& preview = _previewScreenFactory->Create(entry);
    // Set before UpdatePreview below, which does nothing without a screen, and before the
    // handlers, which use it.
    _previewScreen = &preview;
    _subscriptions += preview.Clicked.Subscribe([this] {
        // Decided at the tap and not by the button's last look, since the purchase or the scene
        // may have changed since then.
        auto* const wardrobe = FindWardrobe();
        Forget(wardrobe ? _previewScreen->OpenWardrobe(*wardrobe) : BuyInPreview());
    });
    _subscriptions += preview.StarsClicked.Subscribe([this] {
        _previewScreen->Close();
        if (auto* store = _storeService->TryGetStoreScreen(true)) // the open one
            store->SelectTab(StoreButtonType::Stars);
    });
    _subscriptions += _returns->WhenSeenAgain(preview, [this] { Forget(AskAnew()); });
    UpdatePreview();
}

void StoreOutfitController::UpdatePreview()
{
    if (!_previewScreen)
        return;
    const auto offer = _shop->Offer(_previewed);
    // An owned entry is kept whole, so that the preview goes on showing what has just been bought
    // and can offer to put it on.
    if (offer != OutfitOffer::Owned)
        _previewed = _shop->Rest(_previewed);
    // The entry has to be shown first: FindWardrobe asks the screen for its current outfit.
    _previewScreen->Show(_previewed);
    _previewScreen->SetupButtonEnabled(FindWardrobe() ? PreviewScreen::ButtonViewType::OpenWardrobe : ButtonFor(offer),
        offer == OutfitOffer::Subscribe);
}

IOutfitWardrobe* StoreOutfitController::FindWardrobe() const
{
    const auto scene = _scenes->Current();
    auto* const wardrobe = scene ? scene->Find<IOutfitWardrobe>() : nullptr;
    const bool isOwned = _shop->Offer(_previewed) == OutfitOffer::Owned;
    // Ownership is checked for the whole entry, but the wardrobe is asked about the one outfit in
    // the middle. Needs an open preview.
    return wardrobe && isOwned && wardrobe->IsFor(*_previewScreen->Outfit()) ? wardrobe : nullptr;
}

Task<> StoreOutfitController::BuyInPreview()
{
    // A copy of the reference, as the member may belong to another preview after the wait. It is
    // checked again below, because the player may have closed this one meanwhile.
    const auto preview = _previewScreen;
    const bool isDone = co_await _purchases->PurchaseOutfitAsync(_previewed, preview->LoadingScreen());
    // After a purchase that leaves the entry owned the preview stays, and its button can lead to
    // the wardrobe.
    if (isDone && preview && _shop->Offer(_previewed) != OutfitOffer::Owned)
        preview->Close();
}

} // namespace Code
