/*
 * Runs a visit to the wardrobe, from opening it for a person to putting on what was chosen. Open
 * waits for the save, the outfits and the gold rush, prepares a panel for each tab of the story
 * and then creates the Visit, which holds the tabs, the filter and the confirmation state. Panels
 * call back into Confirm, which buys, saves and applies relation points. After each wait the code
 * checks whether its visit or slot is still the current one, because the player may have closed
 * the wardrobe or moved on. Views follow all this through the change events.
 */
#include "wardrobe/panels/WardrobeController.h"

#include "characters/CharacterModel.h"
#include "characters/IOutfitContainerService.h"
#include "characters/LookLists.h"
#include "core/ILocalizationManager.h"
#include "economy/promotions/IGoldRushService.h"
#include "outfits/OutfitShop.h"
#include "platform/FrameLoop.h"
#include "platform/Log.h"
#include "platform/SettledWithin.h"
#include "save/ISlotChapters.h"
#include "save/WardrobeSaves.h"
#include "server/AnalyticsEvent.h"
#include "server/IAnalyticsService.h"
#include "story/gameplay/OpenStory.h"
#include "story/model/CharacterOutfitModel.h"
#include "story/model/IStatsCostumesService.h"
#include "wardrobe/panels/WardrobePurchase.h"

namespace Code {

using enum WardrobeButtonType;

namespace {

constexpr Seconds OpeningPatience = 2s; // after that the wardrobe opens, even if the server hasn't answered
constexpr Seconds PointsPatience = 3s;

// A slide for another person carries its offer in characterWardrobe; otherwise the slide itself is
// the offer, made to the hero. FindWearer makes the same distinction, so the two have to stay in
// step.
const WardrobeChoiceModel& OfferOf(const SlideModel& slide)
{
    return slide.characterWardrobe ? *slide.characterWardrobe : static_cast<const WardrobeChoiceModel&>(slide);
}

template <class T>
bool HasAny(const Models<T>& models)
{
    return models && !models->empty();
}

// Empty for the values that don't name a single tab.
std::optional<WardrobeButtonType> FindTab(ShowInWardrobeEnum show)
{
    switch (show) {
    case ShowInWardrobeEnum::HairStyle: return Hairs;
    case ShowInWardrobeEnum::Costumes: return Costumes;
    case ShowInWardrobeEnum::Appearances: return Appearances;
    case ShowInWardrobeEnum::Accessories: return Accessories;
    case ShowInWardrobeEnum::Makeup: return Makeup;
    case ShowInWardrobeEnum::None:
    case ShowInWardrobeEnum::AllAvailable:
    case ShowInWardrobeEnum::All: break;
    }
    return std::nullopt;
}

} // namespace

// While this object lives, a piece is being confirmed, and nothing else can be done in the same visit to the wardrobe.
class WardrobeController::Confirming
{
public:
    explicit Confirming(WardrobeController& wardrobe) : _wardrobe(wardrobe), _visit(wardrobe._visit) { Set(true); }
    Confirming(const Confirming&) = delete;
    Confirming& operator=(const Confirming&) = delete;
    ~Confirming() { Set(false); }

    // The old visit is kept alive by the pointer held here, so a new one can't get the same
    // address and be mistaken for it.
    bool IsVisitOver() const { return _visit != _wardrobe._visit; }

private:
    void Set(bool isConfirming)
    {
        // The flag is set on the visit that started the confirmation, even if another has begun
        // since. Listeners are told only while that visit is current, so a late end doesn't
        // disturb the next one.
        _visit->IsConfirming = isConfirming;
        if (!IsVisitOver())
            _wardrobe.OnChanged.TellAll("WardrobeController");
    }

    WardrobeController& _wardrobe;
    std::shared_ptr<Visit> _visit;
};

void WardrobeController::Construct(WardrobeSources& sources, WardrobePurchase& purchase,
    IStatsCostumesService& statsCostumes, IOutfitContainerService* outfits, IAnalyticsService* analytics,
    IGoldRushService* goldRush, IStoryScreen* story)
{
    // The services that come as pointers may be null, and each is tested before it is used below.
    _sources = &sources;
    _purchase = &purchase;
    _statsCostumes = &statsCostumes;
    _outfits = outfits;
    _analytics = analytics;
    _goldRush = goldRush;
    _story = story;
    // Makes one panel for each described button type, whatever the open story supports; Tabs later
    // decides which of them take part.
    boost::mp11::mp_for_each<boost::describe::describe_enumerators<WardrobeButtonType>>(
        [&](auto tab) { _panels.push_back(std::make_unique<WardrobePanel>(tab.value, sources, *this)); });
}

void WardrobeController::Dispose()
{
    _opening.request_stop();
    _life.request_stop();
}

const Observable<bool>& WardrobeController::IsWaiting() const
{
    return _purchase->IsWaiting;
}

void WardrobeController::Init()
{
    CloseWardrobe();
    // Names still being loaded for the former story must not reach the panels, which are set up
    // anew right after this.
    _translating.Stop();
    for (const auto& panel : _panels)
        panel->OnInit();
    _locales = _sources->Localization->OnLocaleChanged.Subscribe([this](const QString&) { Translate(); });
    if (_goldRush)
        _rushes = _goldRush->OnStatusChanged.Subscribe([this] {
            // News from the gold rush service outweighs what the last purchase found out.
            _isGoldRushOver = false;
            OnChanged();
        });
    if (_sources->Shop)
        _sales = _sources->Shop->Changed.Subscribe([this] { OnChanged(); });
    // Reads ahead which costumes have given their points already: when one is chosen, that must not wait for the
    // server.
    Forget(_statsCostumes->GetStatsDataByStoryId(_sources->Open->Slot()));
}

bool WardrobeController::IsGoldRush() const
{
    // A purchase can find that the rush has ended before the service knows it. Confirm remembers
    // that in the flag, which holds until the status changes or the wardrobe is opened again.
    return _goldRush && !_isGoldRushOver && _goldRush->IsGoldRushCanBeOpened();
}

Task<bool> WardrobeController::OpenWardrobe()
{
    return Open(_sources->Open->MainCharacterModel, std::nullopt);
}

Task<bool> WardrobeController::OpenWardrobeForCharacter(Shared<CharacterModel> character)
{
    return Open(std::move(character), std::nullopt);
}

Task<bool> WardrobeController::OpenWardrobeChoice(Shared<SlideModel> slide)
{
    const auto& offer = OfferOf(*slide);
    // A slide without a wardrobe is ordinary and gives false quietly; one whose wearer can't be
    // found is an error in the content and is logged.
    if (!offer.wardrobe_on)
        return Finished(false);
    const auto character = FindWearer(*slide);
    if (!character)
        Log::Error(QString("Could not find who is to be dressed on slide %1!").arg(slide->id));
    return character ? Open(character, offer) : Finished(false);
}

Shared<CharacterModel> WardrobeController::FindWearer(const SlideModel& slide) const
{
    const auto& game = *_sources->Open;
    const auto& asked = slide.characterWardrobe;
    return asked ? FindById(ListOf(game.CharactersModels), asked->id) : game.MainCharacterModel;
}

// Answers before anything is opened, so it uses temporary services and leaves panels and saves
// alone. One listed piece that has to be bought for donuts is enough; pieces for another currency,
// or had through an outfit in the store, don't count.
bool WardrobeController::AsksForDonuts(const SlideModel& slide) const
{
    const auto& offer = OfferOf(slide);
    const auto wearer = offer.wardrobe_on ? FindWearer(slide) : nullptr;
    return wearer && std::ranges::any_of(Tabs(), [&](auto tab) {
        const WardrobeItemsService clothes(tab, *_sources);
        const auto [items, defaultItem] = clothes.FindStock(*wearer);
        const WardrobeCloset closet{.DefaultItem = defaultItem,
            .IsPurchased = [&](const auto& item) { return clothes.CheckItemIsPurchased(item); },
            .IsHero = wearer->Main};
        // The kind's member pointer picks, from the offer, the list of ids that belongs to this
        // tab.
        return std::ranges::any_of(FindAll(items, offer.*clothes.Kind().Offered), [&](const auto& item) {
            const auto piece = closet.Describe(item);
            return closet.IsListed(*item) && piece.Offer == WardrobeOffer::Buy &&
                   piece.Currency == WardrobeCurrency::Donut;
        });
    });
}

Task<bool> WardrobeController::OpenWardrobe(CharacterOutfitModel outfit)
{
    const auto& game = *_sources->Open;
    const auto wearer =
        outfit.IsMain ? game.MainCharacterModel : FindById(ListOf(game.CharactersModels), outfit.CharacterId);
    // Opened without an offer, because ForceSelect refuses to work during a slide's choice. A
    // wearer who wasn't found is logged by Open.
    if (!co_await Open(wearer, std::nullopt))
        co_return false;
    ForceSelect({{Costumes, outfit.OutfitId}, {Hairs, outfit.HairId}, {Accessories, outfit.AccessoryId},
        {Makeup, outfit.MakeupId}});
    co_return true;
}

// Opens the wardrobe with what a slide offers, or without an offer with everything that there is.
Task<bool> WardrobeController::Open(Shared<CharacterModel> character, std::optional<WardrobeChoiceModel> offer)
{
    if (!character) {
        Log::Error("Character model is null!");
        co_return false;
    }
    // Tells the waits of an earlier opening to end, then starts a fresh source for this one.
    // Confirm hands the same token to the purchase, so closing or reopening the wardrobe reaches
    // that as well.
    _opening.request_stop();
    _opening = {};
    const auto stop = _opening.get_token();
    // Another device may have dressed them since the story was opened.
    const auto reading = _sources->Saves->LoadUserStoryGameDataAsync(_sources->Open->Slot());
    // The save and the gold rush are each given 2 seconds. The outfits below have no such limit,
    // and end early only through the token.
    std::vector waits{SettledWithin(OpeningPatience, reading, stop)};
    if (_outfits && !IsOpen())
        waits.push_back(Within(Settled(_outfits->Load()), stop)); // before that their pieces seem to be free
    if (_goldRush)
        waits.push_back(SettledWithin(OpeningPatience, _goldRush->CheckGoldenRushStatus(stop), stop));
    co_await WhenAll(std::move(waits));
    // Comes after the waits, so a visit that is already open stays on the screen until the new one
    // can take its place.
    Reset();
    _isGoldRushOver = false;

    // Late and failed both count as not read: if the answer takes 3 seconds, the wardrobe opens
    // after 2, and the panels learn that something unknown may be worn.
    const bool isRead = reading.IsDone() && !reading.IsFailed();
    bool isChanged = false;
    for (const auto tab : Tabs()) {
        auto& panel = Panel(tab);
        // Combined with |= so that each panel does its work, even after an earlier one has
        // reported a change. OnOpen comes before the pieces are prepared, as they depend on the
        // person.
        isChanged |= panel.OnOpen(character, isRead);
        if (offer)
            isChanged |= panel.PrepareDataForWardrobeChoice(*offer);
        else
            panel.PrepareDataForFreeWardrobe();
    }
    if (isChanged)
        Save();
    // The panels have been prepared without the answer, so what depends on it is made up for when
    // it comes.
    if (!reading.IsDone())
        Forget(DressWhenRead(reading, character));

    auto tabs = FindTabs(offer ? offer->showInWardrobe : ShowInWardrobeEnum::AllAvailable);
    // A slide may ask for a tab and offer nothing in it; such a tab would open empty.
    if (offer)
        std::erase_if(tabs, [this](auto tab) { return Panel(tab).GetItemsCount() == 0; });
    // What the slide offered has been saved by now, even if there is nothing to show and no visit
    // begins.
    if (tabs.empty()) {
        Log::Info("There are no available items to open the wardrobe!");
        co_return false;
    }
    // Created only with at least one tab, which CurrentTab and IsPaidOnly rely on.
    _visit = std::make_shared<Visit>(Visit{character, offer.has_value(), tabs, tabs.front()});
    // In a choice the piece of one tab at a time is tried on; SelectTab moves this on to the next
    // tab.
    if (offer)
        Panel(tabs.front()).TryOn();
    OnPieceShown();
    co_return true;
}

// Puts the default clothes on somebody who has nothing on, when the server has told so only after the wardrobe has
// opened. The player may be dressing somebody else by now.
Task<> WardrobeController::DressWhenRead(Task<Optional<StorySave>> reading, Shared<CharacterModel> character)
{
    // Remembered before the wait, since another story or slot may be open after it; dressing
    // somebody there would write into the wrong save.
    const auto slot = _sources->Open->Slot();
    co_await reading;
    if (_sources->Open->Slot() != slot)
        co_return;
    bool isChanged = false;
    // Works on services of its own, as the panels may belong to another person by now.
    for (const auto tab : Tabs())
        isChanged |= WardrobeItemsService(tab, *_sources).SetCharacterModel(character, true);
    if (isChanged)
        Save();
    OnPieceShown(); // in what they really wear
}

// Narrows the story's tabs to those asked for. AllAvailable keeps the ones with pieces, All keeps
// them empty or not, and a single kind keeps its own tab if the story has it. In a story of whole
// pictures the list starts as costumes alone, so asking for hair leaves nothing. None matches no
// tab, the list ends up empty, and Open gives false.
std::vector<WardrobeButtonType> WardrobeController::FindTabs(ShowInWardrobeEnum show) const
{
    auto tabs = Tabs();
    if (show == ShowInWardrobeEnum::None)
        Log::Error("Incorrect showInWardrobeEnum value: None");
    if (show == ShowInWardrobeEnum::AllAvailable)
        std::erase_if(tabs, [this](auto tab) { return !Panel(tab).HasItems(); });
    else if (show != ShowInWardrobeEnum::All)
        std::erase_if(tabs, [only = FindTab(show)](auto tab) { return tab != only; });
    return tabs;
}

void WardrobeController::Renew()
{
    // During a choice the pieces are set by the slide, so new ones aren't added.
    if (_visit && !_visit->IsChoice) {
        for (const auto tab : _visit->Tabs)
            Panel(tab).AddNewPieces();
        // The pieces just added haven't been through the filter that the player may have switched
        // on.
        ApplyFilter();
    }
    OnChanged();
}

void WardrobeController::CloseWardrobe()
{
    _opening.request_stop();
    Reset();
}

void WardrobeController::Reset()
{
    for (const auto& panel : _panels)
        panel->ResetData();
    // Listeners are told only if there was a visit, and after it has been cleared, so they find
    // the wardrobe closed when they ask.
    if (std::exchange(_visit, nullptr))
        OnPieceShown();
}

bool WardrobeController::IsPaidOnly() const
{
    return IsWardrobeChoice() &&
           std::ranges::all_of(_visit->Tabs, [this](auto tab) { return Panel(tab).IsPaidOnly(); });
}

// The order matters: the first tab that remains is the one the wardrobe opens on. A composite
// story with appearances and makeup, but no accessories, gives appearances, costumes, hairs,
// makeup. Costumes and hairs are listed even if empty; FindTabs sorts that out.
std::vector<WardrobeButtonType> WardrobeController::Tabs() const
{
    const auto& story = *_sources->Open;
    if (!story.IsCompositeWardrobe())
        return {Costumes};
    std::vector<WardrobeButtonType> tabs;
    if (story.IsAppearancesSupported())
        tabs.push_back(Appearances);
    tabs.insert(tabs.end(), {Costumes, Hairs});
    if (story.IsAccessoriesSupported() && HasAny(story.AllAccessoriesModels))
        tabs.push_back(Accessories);
    if (story.IsMakeupSupported() && HasAny(story.AllMakeupModels))
        tabs.push_back(Makeup);
    return tabs;
}

bool WardrobeController::IsButtonActive(WardrobeButtonType tab) const
{
    return _visit && std::ranges::find(_visit->Tabs, tab) != _visit->Tabs.end();
}

std::optional<WardrobeButtonType> WardrobeController::CurrentTab() const
{
    return _visit ? std::optional(_visit->CurrentTab) : std::nullopt;
}

// Null while the wardrobe is closed. The panel belongs to the controller and outlives the visit,
// so holding on to it doesn't mean that the wardrobe is still open.
IWardrobePanel* WardrobeController::CurrentWardrobePanel() const
{
    return _visit ? &Panel(_visit->CurrentTab) : nullptr;
}

Shared<BaseWardrobeItemModel> WardrobeController::SelectedModel(WardrobeButtonType tab) const
{
    return IsButtonActive(tab) ? Panel(tab).SelectedModel() : nullptr;
}

WardrobePieces WardrobeController::Neighbours() const
{
    return _visit ? Panel(_visit->CurrentTab).Neighbours() : WardrobePieces();
}

void WardrobeController::SelectTab(WardrobeButtonType tab)
{
    // Tabs are locked while a piece is being confirmed, because the confirmation goes on working
    // with its panel after each wait.
    if (!IsButtonActive(tab) || tab == _visit->CurrentTab || IsConfirming())
        return;
    if (_visit->IsChoice) {
        Panel(_visit->CurrentTab).ResetSelectedItem();
        Panel(tab).TryOn();
    }
    // Changed before the events go out, so that listeners who ask for the current panel get the
    // new one.
    _visit->CurrentTab = tab;
    ChangedTab(tab);
    OnPieceShown();
}

void WardrobeController::OnPieceShown()
{
    OnChangedItem();
    OnChanged();
}

// Tells listeners at once, since texts other than the names may change with the language. The
// names then arrive tab by tab, each with an event of its own.
void WardrobeController::Translate()
{
    OnChanged();
    const auto& game = *_sources->Open;
    if (!game.currentStoryModel)
        return;
    const StoryContent content{game.currentStoryId(), game.currentChapterId, game.ContentDelivery,
        _sources->Localization->CurrentLocaleCode(), _translating.Restart()};
    for (const auto tab : Tabs())
        Forget(Translate(tab, content));
}

Task<> WardrobeController::Translate(WardrobeButtonType tab, StoryContent content)
{
    auto& panel = Panel(tab);
    auto names = co_await panel.Kind().LoadNames(*_sources, content);
    // Without this, names that arrive late from the previous language could replace the newer
    // ones.
    ThrowIfStopped(content.token);
    panel.Rename(std::move(names));
    OnChanged();
}

// The filter leaves only what is owned. Appearances don't need it, as nobody pays for them.
bool WardrobeController::HasFilter() const
{
    return _visit && !_visit->IsChoice && std::ranges::any_of(_visit->Tabs, [this](auto tab) {
        return tab != Appearances && Panel(tab).ContainsPaid();
    });
}

void WardrobeController::ToggleFilter()
{
    if (!HasFilter() || IsConfirming())
        return;
    _visit->IsFiltered = !_visit->IsFiltered;
    ApplyFilter();
    OnPieceShown();
}

void WardrobeController::ApplyFilter()
{
    // Passing false takes the filter off again, so this serves both directions of the switch.
    for (const auto tab : _visit->Tabs)
        Panel(tab).Filter(_visit->IsFiltered && tab != Appearances);
}

void WardrobeController::ForceSelect(std::map<WardrobeButtonType, int> items)
{
    if (!_visit || _visit->IsChoice)
        return Log::Error("Nothing can be put on from elsewhere now");
    // An id of 0 means that the outfit has no such piece and is passed over. With costume 12 and
    // hair 0, the costume goes on and the hair stays. A piece that can't be found is logged, and
    // the rest still go on.
    for (const auto& [tab, id] : items)
        if (id != 0 && !(IsButtonActive(tab) && Panel(tab).ForceSelectModelForFreeWardrobe(id)))
            Log::Error(QString("Model with id %1 not found.").arg(id));
    Save();
    OnDressedAnew();
    OnPieceShown();
}

// Obtains the piece on show, then puts it on and announces the result. An error, or a visit that
// ended during the payment, stops it before anything is put on.
Task<> WardrobeController::Confirm(WardrobePanel& panel)
{
    if (!panel.CanConfirm())
        co_return;
    // Made after CanConfirm, which is false while a confirmation runs. From here until the
    // coroutine ends, by whatever way, the visit counts as confirming.
    const Confirming confirming(*this);
    const auto piece = panel.Piece();
    // Noted before the wait, along with the piece: SetPrice, SetOwned and Wear change the panel
    // later, and the steps below need to know how things stood when the button was pressed.
    const bool isChanged = !panel.IsSaved();
    const auto obtaining = _purchase->Obtain(piece, isChanged, panel.Kind().ObjectType, _opening.get_token());
    co_await Settled(obtaining);
    if (confirming.IsVisitOver())
        co_return; // what was paid is theirs, and waits in the wardrobe
    const auto [result, price, isGoldRushOver] = obtaining.Result();
    // Taken over before the error check, so that a purchase that failed over an outdated price or
    // rush still leaves the panel with the right one.
    _isGoldRushOver |= isGoldRushOver;
    if (price)
        panel.SetPrice(*price);
    if (result == SelectionProcessingResult::Error)
        co_return;
    if (isChanged && piece.Offer == WardrobeOffer::Buy)
        panel.SetOwned();
    panel.TryOn();
    // Whoever has just bought something can look around further, unless a slide is waiting for them.
    const bool isDecided = result != SelectionProcessingResult::Purchased || _visit->IsChoice;
    const bool isSomethingNew = co_await PutOn(panel, isChanged, isDecided);
    if (isDecided && !confirming.IsVisitOver())
        OnSuccessfullySelectedItem(isSomethingNew);
}

Task<bool> WardrobeController::PutOn(WardrobePanel& panel, bool isChanged, bool isDecided)
{
    std::vector<const WardrobePanel*> worn;
    // Other panels whose piece goes on together with this one are saved in the same confirmation,
    // and each new piece is reported once.
    for (const auto& one : _panels)
        if (one.get() == &panel ? isChanged : one->IsPutOnWithOthers()) {
            one->Wear();
            Report(*one->SelectedModel());
            worn.push_back(one.get());
        }
    if (!isChanged)
        panel.Wear(); // saved all the same: another device may have put on something else since
    // All that can be saved at once is on the device before the first wait.
    std::vector<Task<>> points;
    for (const auto* one : worn)
        if (one != &panel || isDecided)
            points.push_back(ApplyRelation(*one));
    Save();
    if (!worn.empty())
        OnDressedAnew();
    // Each wait gives up after 3 seconds, and they come one after the other, so two slow ones hold
    // up the player for about 6 at most.
    for (const auto& one : points)
        co_await SettledWithin(PointsPatience, one);
    // True also when the confirmed piece was worn already but another one went on with it.
    co_return !worn.empty();
}

Task<> WardrobeController::ApplyRelation(const WardrobePanel& panel)
{
    // Piece, relation, slot and chapter are all read before the first wait, because afterwards the
    // panel may show something else and another chapter may be open.
    const auto item = panel.SelectedModel();
    const auto relation = panel.Kind().FindRelation(*item, *panel.Character());
    auto& saves = *_sources->Chapters;
    const auto slot = _sources->Open->Slot();
    const auto chapter = _sources->Open->currentChapter;
    if (!relation)
        co_return;
    // Only relations that count once need the question to be asked; appearances go straight on.
    if (relation->IsOnce && co_await _statsCostumes->IsAlreadyHasStatsForCostume(slot, item->Id))
        co_return;
    // Points are saved together with the reader's place in the chapter.
    const int slide = std::max(0, saves.GetLastSavedSlide(slot, chapter->id));
    // The slide can't be negative here: a last saved slide of -1 is passed on as 0.
    co_await saves.ApplyRelationOperationToCharacterAsync(slot, chapter, slide, relation->CharacterId,
        relation->CharacterName, relation->Points, relation->Operation, false, nullptr);
    saves.NoteInSave(slot, chapter->id, [&](auto& place) {
        // The item's id is noted only if its points count once; for others 0 goes in its place.
        place.Looks.Note(relation->IsOnce ? item->Id : 0, relation->CharacterId, relation->Points);
    });
    // That the costume has given its points is saved on the device together with them: otherwise a game that ends in
    // between would give them again.
    if (relation->IsOnce)
        Forget(
            _statsCostumes->AddStatsForCostume(slot, item->Id, chapter->id, relation->CharacterId, relation->Points));
    // Between two chapters the points go to the next one, and the last one stays finished.
    Forget(saves.IsChapterDone(slot, chapter->id) ? saves.SaveLastChapterAsync(slot, chapter, slide)
                                                  : saves.SaveCurrentChapterAsync(slot, chapter, slide));
}

void WardrobeController::Report(const BaseWardrobeItemModel& item) const
{
    const auto& game = *_sources->Open;
    // The last value tells whether there is a story screen, so a choice made in the story can be
    // told from one made outside it.
    if (_analytics)
        AnalyticsEvent::CostumesChoiceMade({_analytics->GetStoryAnalyticsParam(game.currentStoryId()),
            game.currentChapter->order, item.Name, _story != nullptr});
}

// Nobody waits for this: what the server doesn't take stays on the device.
void WardrobeController::Save()
{
    Forget(_sources->Saves->SaveStoryAndGameData(_sources->Open->Slot()));
}

} // namespace Code
