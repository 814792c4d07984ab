#include "outfits/ui/StoreOutfitController.h"

#include "characters/IOutfitContainerService.h"
#include "economy/store/IStoreService.h"
#include "outfits/IOutfitPurchaseService.h"
#include "platform/FrameLoop.h"
#include "platform/Scenes.h"
#include "story/IOutfitWardrobe.h"
#include "ui/screens/PlayerReturns.h"

namespace Code {

namespace {

PreviewScreen::ButtonViewType ButtonFor(OutfitOffer offer)
{
    switch (offer) {
    case OutfitOffer::Buy:
    case OutfitOffer::Subscribe: return PreviewScreen::ButtonViewType::Purchase;
    case OutfitOffer::TakeFree: return PreviewScreen::ButtonViewType::GetForFree;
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
    RefreshViews();
    Forget(AskAnew());
}

// Another device may have bought something. As long as the player has hardly looked, it goes; later all cards keep
// their places, as a thumb may be on its way.
Task<> StoreOutfitController::AskAnew()
{
    constexpr Seconds firstLook = 1.5s;
    const auto asked = FrameLoop::Current().RealTime();
    co_await WhenAll(_outfits->RefreshData(), _outfits->FetchShopData());
    if (FrameLoop::Current().RealTime() - asked > firstLook)
        co_return;
    _sections.clear();
    RefreshViews();
}

// The tab lies within the store's list, but its loading screen has to cover the whole store.
void StoreOutfitController::Start()
{
    auto* screen = parentItem();
    while (screen && !qobject_cast<UIScreen*>(screen))
        screen = screen->parentItem();
    if (screen)
        _loadingScreen->setParentItem(screen);
}

void StoreOutfitController::OnDestroy()
{
    if (_previewScreen)
        _previewScreen->Close();
}

bool StoreOutfitController::IsAllOwned() const
{
    return _sections.empty() && !_outfits->GetAllPurchasedOutfits().empty();
}

void StoreOutfitController::RefreshViews()
{
    _sections = _shop->Sections(_sections);
    std::vector<OutfitCollectionView::Section> sections;
    for (const auto& section : _sections) {
        auto& shown = sections.emplace_back(section.StoryId);
        for (const auto& entry : section.Entries)
            shown.Cards.push_back(&_cards.Of(entry));
    }
    for (const auto& card : _cards.All())
        card->Update(_shop->Offer(card->Entry()));
    _collectionView->Show(std::move(sections));
    emit refreshed();
    UpdatePreview();
}

void StoreOutfitController::ShowPreview(const OutfitEntry& entry)
{
    if (_previewScreen)
        return;
    _previewed = entry;
    auto& preview = _previewScreenFactory->Create(entry);
    _previewScreen = &preview;
    _subscriptions += preview.Clicked.Subscribe([this] {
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
    if (offer != OutfitOffer::Owned)
        _previewed = _shop->Rest(_previewed);
    _previewScreen->Show(_previewed);
    _previewScreen->SetupButtonEnabled(FindWardrobe() ? PreviewScreen::ButtonViewType::OpenWardrobe : ButtonFor(offer),
        offer == OutfitOffer::Subscribe);
}

IOutfitWardrobe* StoreOutfitController::FindWardrobe() const
{
    const auto scene = _scenes->Current();
    auto* const wardrobe = scene ? scene->Find<IOutfitWardrobe>() : nullptr;
    const bool isOwned = _shop->Offer(_previewed) == OutfitOffer::Owned;
    return wardrobe && isOwned && wardrobe->IsFor(*_previewScreen->Outfit()) ? wardrobe : nullptr;
}

Task<> StoreOutfitController::BuyInPreview()
{
    const auto preview = _previewScreen;
    const bool isDone = co_await _purchases->PurchaseOutfitAsync(_previewed, preview->LoadingScreen());
    if (isDone && preview && _shop->Offer(_previewed) != OutfitOffer::Owned)
        preview->Close();
}

} // namespace Code
