/*
 * Lists the purchased outfits as cards by story, and opens a preview for the card that is tapped.
 * What is known already is shown at once while a refresh is under way; each OutfitsUpdated builds
 * the sections again from the same cards.
 */
#include "outfits/ui/GalleryScreen.h"

#include "characters/IOutfitContainerService.h"
#include "story/IOutfitWardrobe.h"
#include "ui/screens/PlayerReturns.h"

namespace Code {

void GalleryScreen::Construct(IOutfitContainerService& outfitContainerService,
    PreviewScreen::Factory& previewScreenFactory, IOutfitWardrobe& wardrobe, PlayerReturns& returns)
{
    _returns = &returns;
    _outfits = &outfitContainerService;
    _previewScreenFactory = &previewScreenFactory;
    _wardrobe = &wardrobe;
}

void GalleryScreen::Awake()
{
    _subscriptions += _cards.Preview.Subscribe([this](const OutfitEntry& entry) { ShowPreview(entry); });
    _subscriptions += _outfits->OutfitsUpdated.Subscribe([this] { ShowOutfits(); });
    const auto askAnew = [this] { Forget(_outfits->RefreshData()); }; // another device may have got some
    _subscriptions += _returns->WhenSeenAgain(*this, askAnew);
    ShowOutfits();
    askAnew();
}

void GalleryScreen::OnDestroy()
{
    if (_previewScreen)
        _previewScreen->Close();
}

void GalleryScreen::ShowOutfits()
{
    std::vector<OutfitCollectionView::Section> sections;
    for (const auto& [storyId, story] : _outfits->GetAllPurchasedOutfits()) {
        auto& section = sections.emplace_back(storyId);
        for (const auto& outfit : story.Outfits)
            section.Cards.push_back(&_cards.Of({{outfit}, nullptr}));
    }
    // Each update also emits the card's signal, so names and prices that changed in the models are
    // read again.
    for (const auto& card : _cards.All())
        card->Update(OutfitOffer::Owned);
    // Must be read before the sections are moved away.
    _isEmpty = sections.empty();
    _collectionView->Show(std::move(sections));
    emit changed();
}

void GalleryScreen::ShowPreview(const OutfitEntry& entry)
{
    // One preview at a time: a second tap while it is open does nothing.
    if (_previewScreen)
        return;
    auto& preview = _previewScreenFactory->Create(entry);
    if (_wardrobe->IsFor(*preview.Outfit()))
        preview.SetupButtonEnabled(PreviewScreen::ButtonViewType::OpenWardrobe);
    // The handler looks at _previewScreen only when the button is clicked, so it may be set after
    // subscribing.
    _subscriptions += preview.Clicked.Subscribe([this] { Forget(_previewScreen->OpenWardrobe(*_wardrobe)); });
    _previewScreen = &preview;
}

} // namespace Code
