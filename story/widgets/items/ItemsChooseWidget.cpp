/*
 * Runs a slide on which one of several items is taken. Prepare matches the slide's choices with
 * the story's items, loads their pictures and selects the first; Show then reveals the widget. The
 * arrows change _index, from which the getters derive what QML shows. ChooseAsync passes the
 * selected choice to the offers and, once it is owned, plays the effect and raises OnChooseEvent
 * with the choice's slide. Awake must come before Show, as it hides the widget and lowers the
 * panel that Show brings up.
 */
#include "story/widgets/items/ItemsChooseWidget.h"

#include "content/IAsyncSpriteCreateService.h"
#include "content/IMainAudioSource.h"
#include "core/StringUtils.h"
#include "economy/IInGamePurchasesService.h"
#include "platform/Log.h"
#include "story/gameplay/IRelationController.h"
#include "story/gameplay/OpenStory.h"
#include "story/model/ItemModel.h"
#include "story/model/StatIcons.h"
#include "story/screen/SlideTexts.h"
#include "story/widgets/choices/StoryOffers.h"
#include "ui/kit/Theme.h"
#include "ui/screens/LetLook.h"

namespace Code {

using PriceKind = StoryCurrencyPanel::CurrencyType;

constexpr QSize LargestThing(800, 800); // in pixels of the screen

void ItemsChooseWidget::Construct(Shared<SlideModel> slide, StoryOffers& offers, const OpenStory& open,
    IInGamePurchasesService& inGamePurchasesService, IRelationController& relationController,
    const StatIcons& statIcons, IAsyncSpriteCreateService& spriteCreateService, IconsService& iconsService,
    SlideTexts& texts, IMainAudioSource* audio)
{
    _slide = std::move(slide);
    _offers = &offers;
    _open = &open;
    _inGamePurchasesService = &inGamePurchasesService;
    _relationController = &relationController;
    _statIcons = &statIcons;
    _spriteCreateService = &spriteCreateService;
    _iconsService = &iconsService;
    _texts = &texts;
    _audio = audio;
}

void ItemsChooseWidget::Awake()
{
    _canvasGroup->SetShown(false);
    _bottomWidgetAnimator->MoveDownImmediately();
    // Adding the count first keeps the number from going negative: with 3 items, index 0 gives (0
    // + 3 - 1) % 3 = 2, the last one.
    _subscriptions += _leftButton->Clicked.Subscribe([this] { SelectItem((_index + Count() - 1) % Count()); });
    _subscriptions += _rightButton->Clicked.Subscribe([this] { SelectItem((_index + 1) % Count()); });
    _offers->Begin(*_slide);
    // A gold rush can begin or end while the slide is open, and the struck price depends on it.
    _subscriptions += _offers->IsGoldRush.Watch([this](bool) { emit changed(); });
    _subscriptions += _chooseButton->Clicked.Subscribe([this] { Forget(ChooseAsync()); });
}

Task<bool> ItemsChooseWidget::Prepare()
{
    _phrase = StringExtention::Parse(_texts->CreateReplicaModel(*_slide).Text);
    co_await PrepareItemsData();
    if (_items.empty()) {
        Log::Error("Items list is empty!");
        co_return false;
    }
    // This comes after the loading, so the first item appears with its picture if it could be had.
    SelectItem(0);
    co_return true;
}

void ItemsChooseWidget::Show()
{
    _canvasGroup->SetShown(true);
    _bottomWidgetAnimator->MoveUp();
    Forget(LetLook(*_canvasGroup, 0.5s, Life()));
}

Task<> ItemsChooseWidget::PrepareItemsData()
{
    // A story without item models counts as having none: each choice is then logged and skipped,
    // and Prepare returns false.
    const auto items = _open->ItemsModels.value_or(std::vector<Shared<ItemModel>>());
    std::vector<QString> sprites;
    for (auto choice : _slide->items_choices) {
        const auto item = std::ranges::find(items, choice.ItemId, [](const auto& one) { return one->Id; });
        if (item == items.end()) {
            Log::Error(QString("Item with id %1 was not found!").arg(choice.ItemId));
            // A skipped choice adds to neither list, which keeps sprites[i] and _items[i] about
            // the same item.
            continue;
        }
        const auto texts = _texts->GetItemTexts(choice, **item);
        choice.Text = texts.Text;
        choice.Plate = texts.Plate;
        sprites.push_back((*item)->Sprite);
        _items.push_back({
            .Choice = choice,
            .Name = texts.Name,
            .AlreadyPurchased = _inGamePurchasesService->IsItemChoicePurchased(_open->currentStoryId(), choice.Id),
        });
    }
    // Loading starts only when _items is complete, because each task finds its entry by index.
    std::vector<Task<>> loading;
    for (size_t i = 0; i < sprites.size(); ++i)
        loading.push_back(LoadPictures(i, sprites[i]));
    co_await WhenAll(std::move(loading));
}

Task<> ItemsChooseWidget::LoadPictures(size_t index, QString sprite)
{
    // A choice without a character counts as 0, and its icon is a finished task with an empty
    // image, so both cases are awaited alike below.
    const int character = _items[index].Choice.StatId.value_or(0);
    const auto statIcon =
        character > 0 ? _statIcons->Load(_open->currentStoryId(), character, Life()) : Finished(QImage());
    _items[index].Sprite =
        co_await _spriteCreateService->CreateSpriteFromPath(sprite, AssetsGroups::Story, Life(), LargestThing);
    // A missing picture doesn't hold up the slide; a task of its own waits for it to arrive.
    if (_items[index].Sprite.isNull())
        Forget(LoadLateSprite(index, sprite));
    _items[index].StatIcon = co_await statIcon;
}

// Shows a picture that comes while the things are there already.
Task<> ItemsChooseWidget::LoadLateSprite(size_t index, QString sprite)
{
    co_await WaitUntil([this, sprite] { return _spriteCreateService->IsThere(sprite); });
    _items[index].Sprite =
        co_await _spriteCreateService->CreateSpriteFromPath(sprite, AssetsGroups::Story, Life(), LargestThing);
    // The widget may already be on screen, so QML must be told. LoadPictures needn't do it, as
    // Prepare selects an item afterwards.
    emit changed();
}

const ItemsChooseWidget::ItemData& ItemsChooseWidget::Selected() const
{
    // Lets QML read the properties before the items are there.
    static const ItemData none;
    return _items.empty() ? none : _items[_index];
}

QString ItemsChooseWidget::Kind() const
{
    const auto& choice = Selected().Choice;
    // The price is looked at first, so a free choice is a lamp even when its currency is Stat.
    return choice.Price == 0 ? "lamp" : choice.CurrencyType == PriceKind::Stat ? "teal" : "glaze";
}

QString ItemsChooseWidget::Price() const
{
    const auto& item = Selected();
    // A free choice shows no price at all. One that costs 20 shows 20, or 0 if it was bought
    // before.
    return item.Choice.Price == 0 ? "" : Theme::figure(item.AlreadyPurchased ? 0 : item.Choice.Price);
}

QString ItemsChooseWidget::PriceIcon() const
{
    return IconOf(Selected().Choice.CurrencyType, *_iconsService);
}

bool ItemsChooseWidget::IsStrucken() const
{
    const auto& item = Selected();
    // Only donut prices still to be paid are struck out.
    return item.Choice.Price != 0 && !item.AlreadyPurchased && item.Choice.CurrencyType == PriceKind::Donut &&
           _offers->IsGoldRush;
}

void ItemsChooseWidget::SelectItem(int index)
{
    // The selection is frozen while a choice is being taken and after it is owned, so ChooseAsync
    // can rely on _index.
    if (_isChoosing)
        return;
    _index = index;
    const auto& choice = Selected().Choice;
    if (choice.Price == 0)
        _currencyPanelAnimator->FadeOut();
    else
        _currencyPanelAnimator->FadeOutAndFadeIn([this] { UpdateCurrencyPanel(); });
    emit changed();
}

void ItemsChooseWidget::UpdateCurrencyPanel()
{
    const auto& item = Selected();
    const int characterId = item.Choice.StatId.value_or(0);
    _currencyPanel->SetCurrency({{item.Choice.Id, characterId, item.Choice.CurrencyType, item.StatIcon,
        _relationController->GetRelationsWithCharacter(_open->currentChapterId, characterId)}});
}

Task<> ItemsChooseWidget::ChooseAsync()
{
    // A second press during the first does nothing.
    if (std::exchange(_isChoosing, true))
        co_return;
    auto& item = _items[_index];
    const auto taking = _offers->Take(item.Choice, item.Name);
    co_await Settled(taking);
    // Set before the result is read again, so a failed taking leaves the choice open for another
    // try.
    _isChoosing = !taking.IsFailed() && taking.Result().Result == PaymentResult::Owned;
    const auto payment = taking.Result();
    // The new price is shown and the player has to press again to accept it. SelectItem would
    // return at once if _isChoosing were still true here.
    if (payment.Result == PaymentResult::PriceChanged) {
        item.Choice.Price = payment.Price;
        item.Choice.CurrencyType = payment.Currency;
        SelectItem(_index);
    }
    if (!_isChoosing)
        co_return;
    // The slide moves on only after the effect. _isChoosing stays true, so nothing else can be
    // taken meanwhile.
    co_await ShowEffect();
    OnChooseEvent(item.Choice.Slide);
}

// The thing is theirs: only it is left to be seen, in a brighter light.
Task<> ItemsChooseWidget::ShowEffect()
{
    _isTaken = true;
    emit changed();
    _currencyPanelAnimator->FadeOut();
    // Without this the button would come back to life when the panel has moved down.
    _bottomWidgetAnimator->DisablePushButton();
    _bottomWidgetAnimator->MoveDown();
    if (_audio)
        _audio->PlayItemsEffectSound();
    // Not a coroutine: the steps above run at once, and only the wait is handed back to the
    // caller.
    return Delay(Seconds(_effectDuration), Life());
}

} // namespace Code
