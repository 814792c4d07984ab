#pragma once

#include "platform/Container.h"
#include "story/model/SlideModel.h"
#include "wardrobe/panels/IWardrobePanel.h"

namespace Code {

// The wardrobe without its looks: what it offers to whom, what is tried on, what was chosen. One for each scene that
// has a wardrobe; its widget shows what stands here and hands the taps on.
//
//     if (co_await _wardrobe->OpenWardrobe(false, ShowInWardrobeEnum::AllAvailable, nullptr))
//         ...show the widget, and dress the figure with WardrobeActorController
class WardrobeController : public IWardrobeSelection, public IDisposable
{
public:
    WardrobeController();
    ~WardrobeController() override;
    void Dispose() override { _life.request_stop(); }
    std::stop_token Life() const { return _life.get_token(); }

    // Anything that the widget shows may be different: tabs, piece, price, filter, button.
    Event<> OnChanged;
    // The player went to another tab. The figure hears of it by OnChangedItem.
    Event<WardrobeButtonType> ChangedTab;
    // The player has decided, and it is saved: over a story the wardrobe closes now, in a room of its own it stays.
    // True when they wear something else than before: then there are sparks.
    Event<bool> OnSuccessfullySelectedItem;

    // For the story that is open now; again when another one is. After IWardrobeCharactersOrderService::Init.
    void Init();

    // Both show: whoever is being dressed makes room, and of several openings the newest wins; the others end as called
    // off. False when there is nothing to confirm: then nothing has opened, and a slide that asked is an ordinary one.
    // The slide: the one on show over a story; a choice can't do without.
    Task<bool> OpenWardrobe(bool isWardrobeChoice, ShowInWardrobeEnum show, Shared<SlideModel> slide);
    Task<bool> OpenWardrobeForCharacter(
        bool isWardrobeChoice, ShowInWardrobeEnum show, Shared<CharacterModel> character, Shared<SlideModel> slide);
    // What isn't confirmed is forgotten.
    void CloseWardrobe();
    bool IsOpen() const;

    bool IsWardrobeChoice() const; // a slide asks: no heads, no filter, no way back
    // Every piece that the slide offers has to be paid for: whoever can't must be able to leave the story.
    bool IsPaidOnly() const;
    bool IsOpenedForMainCharacter() const;
    Shared<CharacterModel> Character() const override;

    // Those that this story knows, in their order. Only one: the tab bar is left out. Which of them this opening offers
    // tells IsButtonActive.
    std::vector<WardrobeButtonType> Tabs() const;
    bool IsButtonActive(WardrobeButtonType tab) const override;
    std::optional<WardrobeButtonType> CurrentTab() const override;
    void SelectTab(WardrobeButtonType tab);
    IWardrobePanel* CurrentWardrobePanel() const; // none while it is closed
    Shared<BaseWardrobeItemModel> SelectedModel(WardrobeButtonType tab) const override;

    // Only what is owned. There is no filter where everything is.
    bool HasFilter() const;
    bool IsFiltered() const;
    void ToggleFilter();

    // Puts a piece on that the player owns and has chosen elsewhere. Not on a slide that asks.
    void ForceSelect(WardrobeButtonType tab, int itemId);

private:
    std::stop_source _life;
};

} // namespace Code
