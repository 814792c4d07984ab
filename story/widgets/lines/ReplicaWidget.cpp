/*
 * Brings one line of a story on screen, lets the reader answer and leads on to the slide of the
 * chosen answer. Awake sets the order: boxes first, then the text and the answer widgets, and only
 * after these the clock and the prices, which both work on those widgets. A tap and a clock that
 * has run out go the same way, through the widget's Clicked into Choose. Choose has the offers
 * take the answer and changes the slide only when the answer is owned. HideReplica fades the line
 * out from whatever state it is in and then closes it.
 */
#include "story/widgets/lines/ReplicaWidget.h"

#include "core/StringUtils.h"
#include "platform/Log.h"
#include "platform/Text.h"
#include "story/gameplay/ChoicesService.h"
#include "story/gameplay/IRelationController.h"
#include "story/gameplay/OpenStory.h"
#include "story/model/StatIcons.h"
#include "story/screen/IStoryScreen.h"
#include "story/widgets/choices/StoryOffers.h"
#include "ui/screens/LetLook.h"

namespace Code {

using PriceKind = StoryCurrencyPanel::CurrencyType;

namespace {
constexpr Seconds PopupTime = 150ms;
constexpr Seconds TimeToLook = 500ms;
constexpr double Small = 0.8;
} // namespace

// Has to come before Awake, which uses all of these. Only the arguments are kept here; the rest
// are held as addresses and must outlive the widget.
void ReplicaWidget::Construct(ReplicaArgs args, ChooseWidget::Factory& chooseWidgetFactory,
    ChoicesService& choicesService, StoryOffers& offers, IStoryScreen& screen, const OpenStory& open,
    IRelationController& relationController, const StatIcons& statIcons)
{
    _args = std::move(args);
    _chooseWidgetFactory = &chooseWidgetFactory;
    _choicesService = &choicesService;
    _offers = &offers;
    _screen = &screen;
    _open = &open;
    _relationController = &relationController;
    _statIcons = &statIcons;
}

void ReplicaWidget::Awake()
{
    // Comes first because an override may put other elements into `_phrase` and
    // `_parentForChooses`, and may connect to `changed`, which is emitted next.
    SetupReplica();
    emit changed();
    _phrase->SetText(StringExtention::Parse(_args.Model.Text));
    _offers->Begin(*_args.Slide);
    CreateChoicesWidgets();
    StartClock();
    Forget(ShowCurrencies());
    Appear();
    // A line on paper is never written letter by letter. With no effect the callback below still
    // runs, at once, so `_isComplete` becomes true on every path.
    const auto effect = _args.WithAnimation && !IsOnPaper() ? TextEffect(_textEffect) : TextEffect::None;
    _reveal.Start(*_phrase, effect, Seconds(_textAnimationSpeed), Life(), [this] {
        _isComplete = true;
        emit changed();
    });
}

// The name above the line. Nobody's name is there when the story tells. Somebody who stands there has one, if only
// dots.
QString ReplicaWidget::Speaker() const
{
    return _args.Model.Header.isEmpty() && _args.Model.IsCharacterPresent ? "..." : InOneLine(_args.Model.Header);
}

int ReplicaWidget::Side() const
{
    // With nobody present the line is centred, whatever side the arguments name.
    if (!_args.Model.IsCharacterPresent || _args.Side == ActorSide::Center)
        return Qt::AlignHCenter;
    return _args.Side == ActorSide::Left ? Qt::AlignLeft : Qt::AlignRight;
}

double ReplicaWidget::HangsAt() const
{
    const double position = _args.VerticalPosition;
    // Displaced, the position counts in percent from the bottom: 30 gives 0.7. Otherwise it counts
    // from the middle, upwards if positive: 30 gives 0.35, and the limits of 90 keep the result
    // between 0.05 and 0.95.
    return _args.IsDisplaced ? 1 - position / 100 : 0.5 - std::clamp(position, -90., 90.) / 200;
}

void ReplicaWidget::Appear()
{
    const auto effect = _args.WithAnimation ? PopupEffect(_popupEffect) : PopupEffect::None;
    if (effect == PopupEffect::None)
        return _canvasGroup->SetAlpha(1);
    // A displaced line only grows; it does not travel.
    const bool moves = effect == PopupEffect::ScalingAndMove && !_args.IsDisplaced;
    _popup = Tween(0, 1, PopupTime, [this, moves](double part) {
        _canvasGroup->SetAlpha(part);
        // Grows from 0.8 to 1, so at half the way it is 0.9.
        _grown = Between(Small, 1., part);
        _risen = moves ? part : 1;
        emit growing();
    });
    _popup.Start(Life());
}

void ReplicaWidget::HideReplica()
{
    // The clock goes first, so that it cannot run out and take an answer while the line fades.
    _clock.Stop();
    _canvasGroup->SetBlocksTaps(false);
    _popup.Kill();
    // Starts from the alpha reached so far: a line hidden while it stands at 0.4 fades from there
    // and does not flash up.
    _popup = Tween(_canvasGroup->Alpha(), 0, PopupTime, [this](double alpha) { _canvasGroup->SetAlpha(alpha); });
    _popup.Then([this] { Close(); }).Start(Life());
}

void ReplicaWidget::CompleteAnimation()
{
    // The box and the words are brought to their end together. Ending the words runs the callback
    // given in Awake.
    _popup.Complete();
    _reveal.Complete();
}

void ReplicaWidget::ChangeFontSize(int size)
{
    _args.FontSize = size;
    for (auto* widget : _choosesWidgets)
        widget->ChangeFontSize(size);
    emit changed();
}

void ReplicaWidget::SetSpeakerName(const QString& name)
{
    _args.Model.Header = name;
    emit changed();
}

void ReplicaWidget::CreateChoicesWidgets()
{
    for (const auto& choice : _args.ValidChoices) {
        auto& widget = _chooseWidgetFactory->Create(*_parentForChooses, choice);
        widget.ChangeFontSize(_args.FontSize);
        _clicks += widget.Clicked.Subscribe([this, &widget] { Forget(Choose(Ref<ChooseWidget>(&widget))); });
        _clicks += widget.ReadOn.Subscribe([this] { CompleteAnimation(); });
        _choosesWidgets.push_back(&widget);
    }
    if (!_choosesWidgets.empty())
        Forget(LetLook(*_canvasGroup, TimeToLook, Life()));
}

void ReplicaWidget::StartClock()
{
    // A rebuilt line leaves the delay that the service already has.
    if (!_args.IsRebuilt)
        _choicesService->SetDelay(_args.Slide->DelayChoose);
    const auto* selected = _choicesService->GetSelectedChoice(_args.ValidChoices);
    if (!selected || _args.Slide->DelayChoose <= 0)
        return;
    // The selected choice must point into this very list, not into a copy: its distance from the
    // start is the widget's index, 2 for the third choice.
    auto* widget = _choosesWidgets[selected - _args.ValidChoices.data()];
    widget->SetTakesItself();
    _isTimed = true;
    emit changed();
    // Ticks have their own signal, so the properties tied to `changed` are not read again each
    // time.
    const auto tick = [this](double passed) {
        _timePassed = passed;
        emit ticked();
    };
    _clock.Start(*_choicesService, *_screen, _args.Slide->DelayChoose, tick, [widget] { widget->Clicked(); });
}

Task<> ReplicaWidget::ShowCurrencies()
{
    std::vector<ChoiceWrapper> paid;
    for (auto* widget : _choosesWidgets) {
        const auto choice = widget->GetChoiceModel();
        // An answer with no price, or a price of 0, does not count as paid.
        if (choice.price.value_or(0) == 0)
            continue;
        ChoiceWrapper wrapper{choice.id, choice.characterId.value_or(0), choice.currencyType};
        if (choice.currencyType == PriceKind::Stat) {
            wrapper.StatPoints =
                _relationController->GetRelationsWithCharacter(_open->currentChapterId, wrapper.CharacterId);
            wrapper.StatIcon = co_await _statIcons->Load(_open->currentStoryId(), wrapper.CharacterId, Life());
            widget->SetStatIcon(wrapper.StatIcon);
        }
        paid.push_back(wrapper);
    }
    // Set once, after all icons have loaded. With nothing to pay the panel gets an empty list.
    _currencyPanel->SetCurrency(paid);
}

Task<> ReplicaWidget::Choose(Ref<ChooseWidget> widget)
{
    // A second tap, or the clock running out while the first answer is still being taken, ends
    // here.
    if (std::exchange(_isChoosing, true))
        co_return;
    const auto choice = widget->GetChoiceModel();
    const auto taking = _offers->Take(_args.Slide, choice);
    co_await Settled(taking);
    // Stays true once the answer is owned, so nothing else can be chosen before the slide changes.
    // After a failure or a new price it is false again, and the reader can tap once more.
    _isChoosing = !taking.IsFailed() && taking.Result().Result == PaymentResult::Owned;
    const auto payment = taking.Result();
    if (payment.Result == PaymentResult::PriceChanged) {
        widget->SetPrice(payment.Price, payment.Currency);
        co_await ShowCurrencies();
    }
    if (!_isChoosing)
        co_return;
    _clock.Stop();
    _screen->ShowSlideBySlideId(choice.slide);
}

} // namespace Code
