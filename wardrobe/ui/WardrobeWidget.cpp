#include "wardrobe/ui/WardrobeWidget.h"

#include "characters/CharacterModel.h"
#include "characters/IOutfitContainerService.h"
#include "characters/actors/ActorBuilder.h"
#include "characters/actors/WardrobeActorController.h"
#include "content/IMainAudioSource.h"
#include "economy/IInGamePurchasesService.h"
#include "platform/Log.h"
#include "story/gameplay/OpenStory.h"
#include "story/model/CharacterOutfitModel.h"
#include "ui/loading/ScreenBlackout.h"
#include "ui/screens/LetLook.h"
#include "ui/screens/PlayerReturns.h"
#include "wardrobe/items/IWardrobeCharactersOrderService.h"
#include "wardrobe/panels/WardrobeController.h"

namespace Code {

WardrobeWidget::WardrobeWidget() = default;
WardrobeWidget::~WardrobeWidget() = default;

void WardrobeWidget::Construct(WardrobeController& wardrobe, IWardrobeCharactersOrderService& charactersOrder,
    const OpenStory& open, IMainAudioSource& mainAudioSource, IInGamePurchasesService& purchases,
    PlayerReturns& returns, IOutfitContainerService* outfits, IStoryScreen* story)
{
    _wardrobe = &wardrobe;
    _charactersOrder = &charactersOrder;
    _open = &open;
    _mainAudioSource = &mainAudioSource;
    _purchases = &purchases;
    _returns = &returns;
    _outfits = outfits;
    _story = story;
}

void WardrobeWidget::Awake()
{
    _canvasGroup->SetShown(false);
    _subscriptions += _exitButton->Clicked.Subscribe([this] { ExitEvent(); });
    _subscriptions += _wardrobeCharactersPanel->OnSelectCharacter.Subscribe(
        [this](const auto& character) { Forget(ReopenWardrobeForCharacter(character)); });
    _subscriptions += _wardrobe->OnSuccessfullySelectedItem.Subscribe([this](bool isNew) { OnSelected(isNew); });
    _subscriptions += _wardrobe->OnChanged.Subscribe([this] { ShowExit(); });
    _subscriptions += _wardrobe->OnOutfitWanted.Subscribe(
        [this](const auto& outfit) { Forget(ReopenWardrobeForCharacter(nullptr, outfit)); });
    _subscriptions += _wardrobe->IsWaiting().Watch([this](bool isWaiting) {
        if (isWaiting)
            _waiting.emplace(*_simpleLoadingScreen);
        else
            _waiting.reset();
    });
    if (_outfits) {
        _subscriptions +=
            _outfits->OnReceivedNewOutfits.Subscribe([this](int storyId) { OnReceivedNewOutfits(storyId); });
        _subscriptions += _outfits->OutfitsUpdated.Subscribe([this] { _wardrobe->Renew(); });
    }
    _subscriptions += _returns->WhenSeenAgain(*this, [this] { Forget(AskAnew()); });
    connect(this, &WardrobeWidget::raisedChanged, this, &WardrobeWidget::Raise);
}

void WardrobeWidget::OnDestroy()
{
    if (_stage)
        _stage->SetRaised(0);
}

void WardrobeWidget::Begin(ActorBuilder& stage, ScreenBlackout& blackout)
{
    _stage = &stage;
    _blackout = &blackout;
    _actors = std::make_unique<WardrobeActorController>(stage, *_wardrobe);
}

Task<> WardrobeWidget::Show(Shared<SlideModel> slide)
{
    const auto newer = _opening.Restart();
    co_await _blackout->Darken(newer);
    const bool isAsked = _wardrobe->IsWardrobeChoice();
    if (isAsked)
        _wardrobeCharactersPanel->Hide();
    else
        _charactersOrder->Init(); // there may be outfits for somebody whom the player hasn't met
    _wardrobeCharactersPanel->SetSelectedButtonForCharacter(_wardrobe->Character()->Id);
    const auto heads = isAsked ? Finished() : _wardrobeCharactersPanel->Show();
    ShowExit();
    emit opened();
    Raise();
    const ActorBuilder::BuildParams person{
        .IsWardrobe = true, .Slide = slide, .CharacterModel = _wardrobe->Character()};
    co_await OrLogged(_stage->BuildActor(person, false, newer));
    co_await OrLogged(heads);
    ThrowIfStopped(newer);
    _canvasGroup->SetShown(true);
    _blackout->ChangeVisibility(0, 0s, 0s, true);
    Forget(LetLook(*_panel, UntilOutOfTheDark, newer)); // it may open by itself, just when somebody reads on
}

// On a slide that asks, the way out is there only if the player could do nothing but pay. That may change while the
// wardrobe is open: a gold rush ends, a price changes.
void WardrobeWidget::ShowExit()
{
    if (!_wardrobe->IsOpen())
        return;
    _hasExit = !_wardrobe->IsWardrobeChoice() || _wardrobe->IsPaidOnly();
    emit hasExitChanged();
}

// Until the next person is there, the panel takes no taps: they would dress the one who is leaving. Other heads can
// still be chosen.
Task<> WardrobeWidget::ReopenWardrobeForCharacter(Shared<CharacterModel> character, Shared<CharacterOutfitModel> outfit)
{
    const auto newer = _opening.Restart();
    const auto before = _wardrobe->Character();
    _panel->setEnabled(false);
    co_await _blackout->Darken(newer);
    const auto opening = outfit ? _wardrobe->OpenWardrobe(*outfit) : _wardrobe->OpenWardrobeForCharacter(character);
    Forget(opening);
    co_await Settled(opening);
    ThrowIfStopped(newer);
    if (!opening.IsFailed() && opening.Result())
        co_return co_await Show();
    if (before && before != character) // nobody can dress the new one: the one before comes back
        co_return co_await ReopenWardrobeForCharacter(before);
    ExitEvent();
}

// Another device may have bought something.
Task<> WardrobeWidget::AskAnew()
{
    if (_outfits) {
        Forget(_outfits->RefreshData());
        Forget(_outfits->FetchShopData());
    }
    co_await _purchases->FetchPurchases(Life());
    _wardrobe->Renew();
}

// The new outfits may be for somebody who had a lock.
void WardrobeWidget::OnReceivedNewOutfits(int storyId)
{
    if (storyId != _open->currentStoryId())
        return;
    _wardrobe->Renew(); // what led to the store can be put on now
    if (!_wardrobe->IsOpen() || _wardrobe->IsWardrobeChoice())
        return;
    _charactersOrder->Init();
    Forget(_wardrobeCharactersPanel->Show());
}

void WardrobeWidget::Leave()
{
    _canvasGroup->SetInteractable(false);
    _leaving = Tween(1, 0, 300ms, [this](double alpha) { _canvasGroup->SetAlpha(alpha); }).Start(Life());
    emit dismissed();
}

// Shows that the player has chosen. Over a story the wardrobe closes, which is answer enough if nothing has changed.
void WardrobeWidget::OnSelected(bool isSomethingNew)
{
    if (!isSomethingNew && _story)
        return;
    _stage->ShowChangeCostumeEffect();
    _mainAudioSource->PlayCostumeEffectSound();
}

void WardrobeWidget::Raise()
{
    if (_stage)
        _stage->SetRaised(_raised);
}

} // namespace Code
