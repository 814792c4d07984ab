#pragma once

#include "core/Optional.h"
#include "platform/Container.h"
#include "platform/Observable.h"
#include "platform/Routine.h"
#include "save/StorySaveRecords.h"
#include "wardrobe/panels/WardrobePanel.h"

namespace Code {

class IAnalyticsService;
class IGoldRushService;
class IOutfitContainerService;
class IStatsCostumesService;
class IStoryScreen;
class WardrobePurchase;
struct CharacterOutfitModel;

// The wardrobe without its looks: what it offers to whom, what is tried on, what was chosen. One for each scene that
// has a wardrobe; its widget shows what stands here and hands the taps on.
//
//     if (co_await _wardrobe->OpenWardrobe())
//         ...show the widget, and dress the figure with WardrobeActorController
class WardrobeController : public IWardrobeSelection, public IDisposable
{
public:
    ~WardrobeController() override { Dispose(); }
    void Construct(WardrobeSources& sources, WardrobePurchase& purchase, IStatsCostumesService& statsCostumes,
        IOutfitContainerService* outfits, IAnalyticsService* analytics, IGoldRushService* goldRush,
        IStoryScreen* story);
    void Dispose() override;
    std::stop_token Life() const { return _life.get_token(); }

    // Anything that the widget shows may be different: tabs, piece, price, filter, button.
    Event<> OnChanged;
    // The player went to another tab. The figure hears of it by OnChangedItem.
    Event<WardrobeButtonType> ChangedTab;
    // The player has decided, and it counts: over a story the wardrobe closes now, in a room of its own it stays. True
    // when they wear something else than before: then there are sparks.
    Event<bool> OnSuccessfullySelectedItem;
    // Somebody wears something else now, whether or not the player has finished.
    Event<> OnDressedAnew;
    // While the wardrobe is open, the player has come back from elsewhere to put on that outfit.
    Event<Shared<CharacterOutfitModel>> OnOutfitWanted;
    // The server is being asked: a spinner belongs over the wardrobe.
    const Observable<bool>& IsWaiting() const;

    // Prepares the wardrobe for the story that is open now. To be called for each story.
    void Init();

    // Each of these opens the wardrobe for somebody, who takes the place of whoever is being dressed. Of several
    // openings the newest wins; the others end as called off. False when there is nothing to choose from: then nothing
    // has opened.
    Task<bool> OpenWardrobe(); // the hero's
    Task<bool> OpenWardrobeForCharacter(Shared<CharacterModel> character);
    bool AsksForDonuts(const SlideModel& slide) const;
    // Opens it for the person to whom that outfit belongs, and puts it on them. The player must own it.
    Task<bool> OpenWardrobe(CharacterOutfitModel outfit);
    // Opens it with what the slide offers. When it returns false, the slide is an ordinary one.
    Task<bool> OpenWardrobeChoice(Shared<SlideModel> slide);
    // The player may own more than before. They go on where they are, with what they have tried on.
    void Renew();
    // What isn't confirmed is forgotten.
    void CloseWardrobe();
    bool IsOpen() const { return _visit != nullptr; }

    // Whether a slide asks what to wear: then there are no heads, no filter and no way back.
    bool IsWardrobeChoice() const { return _visit && _visit->IsChoice; }
    // Nothing that the slide offers is theirs or free now: whoever can't pay must be able to leave the story.
    bool IsPaidOnly() const;
    Shared<CharacterModel> Character() const override { return _visit ? _visit->Character : nullptr; }

    // All tabs that this story has, in their order. If there is only one, no tab bar is shown. IsButtonActive tells
    // which of them this opening offers.
    std::vector<WardrobeButtonType> Tabs() const;
    bool IsButtonActive(WardrobeButtonType tab) const override;
    std::optional<WardrobeButtonType> CurrentTab() const override;
    void SelectTab(WardrobeButtonType tab);
    IWardrobePanel* CurrentWardrobePanel() const; // none while it is closed
    Shared<BaseWardrobeItemModel> SelectedModel(WardrobeButtonType tab) const override;
    WardrobePieces Neighbours() const override;

    // Whether the player can choose to see only what is owned.
    bool HasFilter() const;
    bool IsFiltered() const { return _visit && _visit->IsFiltered; }
    void ToggleFilter();

    // Puts on what the player has chosen elsewhere and owns: ids by tab. Not on a slide that asks.
    void ForceSelect(std::map<WardrobeButtonType, int> items);

private:
    friend WardrobePanel;

    // The person whom the slide wants dressed; null when the story has nobody like that.
    Shared<CharacterModel> FindWearer(const SlideModel& slide) const;

    // From an opening until the next one, or until it is closed.
    struct Visit
    {
        Shared<CharacterModel> Character;
        bool IsChoice = false;
        std::vector<WardrobeButtonType> Tabs{}; // offered
        WardrobeButtonType CurrentTab{};
        bool IsFiltered = false;
        bool IsConfirming = false;
    };
    class Confirming;

    Task<bool> Open(Shared<CharacterModel> character, std::optional<WardrobeChoiceModel> offer);
    Task<> DressWhenRead(Task<Optional<StorySave>> reading, Shared<CharacterModel> character);
    void Reset();
    void ApplyFilter();
    std::vector<WardrobeButtonType> FindTabs(ShowInWardrobeEnum show) const;
    WardrobePanel& Panel(WardrobeButtonType tab) const { return *_panels[size_t(tab)]; }
    bool IsGoldRush() const;
    bool IsConfirming() const { return _visit && _visit->IsConfirming; }
    void OnPieceShown();
    void Translate();
    Task<> Translate(WardrobeButtonType tab, StoryContent content);

    Task<> Confirm(WardrobePanel& panel);
    // Puts on the panel's piece, together with what was chosen on other tabs. True when they wear something else now.
    Task<bool> PutOn(WardrobePanel& panel, bool isChanged, bool isDecided);
    Task<> ApplyRelation(const WardrobePanel& panel);
    void Report(const BaseWardrobeItemModel& item) const;
    void Save();

    WardrobeSources* _sources = nullptr;
    WardrobePurchase* _purchase = nullptr;
    IStatsCostumesService* _statsCostumes = nullptr;
    IOutfitContainerService* _outfits = nullptr; // none while outfits can't be had
    IAnalyticsService* _analytics = nullptr;
    IGoldRushService* _goldRush = nullptr;
    IStoryScreen* _story = nullptr; // none in the menu

    std::vector<std::unique_ptr<WardrobePanel>> _panels; // by tab
    std::shared_ptr<Visit> _visit;
    std::stop_source _opening; // stops with the next one, and when the wardrobe closes
    bool _isGoldRushOver = false;
    Subscription _rushes, _locales, _sales;
    Routine _translating;
    std::stop_source _life;
};

} // namespace Code
