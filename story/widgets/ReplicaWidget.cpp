/*
 * Shows a slide's line letter by letter together with its choices, and carries a picked choice
 * through payment to the next slide. Construct must come first: it stores the arguments and
 * services and fills the list of choices once. Update then runs the clock of a timed slide, which
 * ends in the same choose() that the template calls. While a choice is being taken, a guard object
 * keeps others out and the story held. Only an owned result moves the story on; any other ends in
 * a popup.
 */
#include "story/widgets/ReplicaWidget.h"

#include "economy/IInGamePurchasesService.h"
#include "platform/FrameLoop.h"
#include "platform/Log.h"
#include "story/gameplay/ChapterSteps.h"
#include "story/gameplay/ChoicesService.h"
#include "story/gameplay/IGameplayService.h"
#include "story/screen/IStoryScreen.h"
#include "story/widgets/ItemModel.h"
#include "ui/popups/IPopupBuilderService.h"

namespace Code {

namespace {

using Price = StoryCurrencyPanel::CurrencyType;

constexpr Seconds LetterTime = 0.02s;

// A price of 0 leaves the price text empty, which the template takes as free. A priced choice that
// is already bought shows "0" instead: 30 stars, bought, give price "0", kind "berry" and icon
// "star".
ShownChoice Describe(const QString& text, int price, Price currency, bool isPurchased)
{
    ShownChoice choice{text, {}, "choice", "donut", false};
    if (price == 0)
        return choice;
    choice.price = QString::number(isPurchased ? 0 : price);
    choice.kind = currency == Price::Stat ? "stat" : "berry";
    choice.icon = currency == Price::Coffee ? "coffee"
                  : currency == Price::Star ? "star"
                  : currency == Price::Stat ? "stats"
                                            : "donut";
    return choice;
}

} // namespace

// Closes the choices, and holds the story, while one of them is being taken.
class ReplicaWidget::Busy
{
public:
    explicit Busy(ReplicaWidget& widget) : _widget(&widget), _hold(widget._screen->Hold()) { Set(true); }
    ~Busy()
    {
        if (_widget)
            Set(false);
    }
    Busy(const Busy&) = delete;
    Busy& operator=(const Busy&) = delete;

private:
    void Set(bool isBusy)
    {
        _widget->_isBusy = isBusy;
        emit _widget->changed();
    }

    // Tested in the destructor, as the guard lives across waits and the widget may go in the
    // meantime.
    Ref<ReplicaWidget> _widget;
    // Let go after the destructor's body, so isBusy is already false when the story moves again.
    StoryHold _hold;
};

void ReplicaWidget::Construct(ReplicaArgs args, IStoryScreen& screen, ChapterSteps& steps, ChoicesService& choices,
    IGameplayService& gameplay, IInGamePurchasesService& purchases, IPopupBuilderService& popups)
{
    _args = std::move(args);
    _screen = &screen;
    _steps = &steps;
    _choicesService = &choices;
    _gameplay = &gameplay;
    _purchases = &purchases;
    _popups = &popups;
    _speaker = _args.Model.Header;
    _text = _args.Model.Text;
    _textSize = _args.FontSize;
    _side = _args.Side == ActorSide::Right  ? Qt::AlignRight
            : _args.Side == ActorSide::Left ? Qt::AlignLeft
                                            : Qt::AlignHCenter;
    const double percent = std::clamp(_args.VerticalPosition, -90.0, 90.0);
    // An ordinary line counts from the middle: 90 gives 0.05, 0 gives 0.5 and −90 gives 0.95. A
    // displaced one counts from the bottom and isn't clamped: 80 gives 0.2.
    _fromTop = _args.IsDisplaced ? 1 - _args.VerticalPosition / 100 : 0.5 - percent / 200;
    // Comes last, as both ways read the arguments and services stored above.
    _args.Slide->HasItemsChoices() ? ShowItems() : ShowChoices();
}

void ReplicaWidget::ShowChoices()
{
    const auto& choices = _args.ValidChoices;
    // Matched by address below, so the loop has to walk the very list given to the service; a copy
    // would match nothing.
    const auto* taken = _args.Slide->DelayChoose > 0 ? _choicesService->GetSelectedChoice(choices) : nullptr;
    for (const auto& choice : choices) {
        const int price = choice.price.value_or(0);
        auto shown = Describe(choice.text, price, choice.currencyType, _choicesService->IsChoicePurchased(choice));
        shown.takesItself = taken == &choice;
        if (shown.takesItself)
            _taken = int(_shown.size());
        // One choice priced in donuts is enough, even if it has been bought already.
        _isPaid |= price != 0 && choice.currencyType == Price::Donut;
        _shown << QVariant::fromValue(shown);
    }
}

void ReplicaWidget::ShowItems()
{
    for (const auto& item : _args.Slide->items_choices) {
        // The item's own text stays when the models aren't there or none has its id.
        QString name = item.Text;
        if (const auto& models = _gameplay->ItemsModels())
            for (const auto& model : *models)
                if (model->Id == item.ItemId)
                    name = model->Name;
        const bool isPurchased = _purchases->IsItemChoicePurchased(_gameplay->currentStoryId(), item.Id);
        _isPaid |= item.Price != 0 && item.CurrencyType == Price::Donut;
        _shown << QVariant::fromValue(Describe(name, item.Price, item.CurrencyType, isPurchased));
    }
}

void ReplicaWidget::Awake()
{
    // At 0.02 seconds a letter, 100 letters take 2 seconds. Without letters or animation no tween
    // starts, and isWriting stays false.
    const int letters = int(_text.size());
    if (!_args.WithAnimation || letters == 0)
        return;
    _phrase->SetVisibleCharacters(0);
    _writing = Tween(
        0, letters, letters * LetterTime, [this](double count) { _phrase->SetVisibleCharacters(int(count)); },
        QEasingCurve::Linear)
                   .Start(Life());
    emit changed();
}

// Its own clock: it rests with the story.
void ReplicaWidget::Update()
{
    // Lifts the letter limit once the tween has ended, was completed early or never ran. Testing
    // the limit as well keeps changed() from being sent on every frame.
    if (!_writing.IsRunning() && _phrase->VisibleCharacters() != std::numeric_limits<int>::max()) {
        _phrase->SetVisibleCharacters(std::numeric_limits<int>::max());
        emit changed();
    }
    // The clock rests during a payment and while the screen is held. Writing alone doesn't stop
    // it.
    if (_taken < 0 || _isBusy || _screen->IsHeld())
        return;
    _passed += FrameLoop::Current().DeltaTime();
    emit timeLeftChanged();
    // The exchange switches the clock off before the choice starts, so it fires once, even if the
    // payment fails.
    if (_passed >= _args.Slide->DelayChoose)
        choose(std::exchange(_taken, -1));
}

double ReplicaWidget::TimeLeft() const
{
    // With a delay of 10 and 4 passed this gives 0.6.
    return _args.Slide->DelayChoose > 0 && _taken >= 0 ? 1 - _passed / _args.Slide->DelayChoose : -1;
}

void ReplicaWidget::ChangeFontSize(int size)
{
    _textSize = size;
    emit changed();
}

void ReplicaWidget::SetSpeakerName(const QString& name)
{
    _speaker = name;
    emit changed();
}

void ReplicaWidget::HideReplica()
{
    // Disabled at once, so that nothing can be picked during the fade.
    setEnabled(false);
    Tween(opacity(), 0, 150ms, [this](double alpha) { setOpacity(alpha); }).Then([this] { Close(); }).Start(Life());
}

Task<> ReplicaWidget::Choose(int place)
{
    // The shown list has one entry for each source choice, in the same order, so a place that fits
    // it fits the lists below.
    if (_isBusy || place < 0 || place >= _shown.size())
        co_return;
    // Lasts until the coroutine ends, so the story is held while the error popup is open too.
    const Busy busy(*this);
    const bool isItem = _args.Slide->HasItemsChoices();
    Payment payment;
    int slide = 0;
    bool isForPoints = false;
    if (isItem) {
        const auto item = _args.Slide->items_choices[place];
        slide = item.Slide;
        isForPoints = item.CurrencyType == Price::Stat;
        payment = co_await _steps->Choose(item);
    } else {
        // A copy, as the plate and the event need it after the payment has been awaited.
        const auto choice = _args.ValidChoices[place];
        slide = choice.slide;
        isForPoints = choice.currencyType == Price::Stat;
        payment = co_await _steps->Choose(choice);
        if (payment.Result == PaymentResult::Owned) {
            _screen->BuildPlatePopup(choice.plate);
            ChoiceMadeEvent(choice);
        }
    }
    if (payment.Result == PaymentResult::Owned)
        _screen->ShowSlideBySlideId(slide);
    else
        co_await Explain(payment, isForPoints);
}

Task<> ReplicaWidget::Explain(const Payment& payment, bool isForPoints)
{
    // Too few points get a title and text of their own, too little of another currency only its
    // own text, and every other failure the general message.
    const bool isTooLittle = payment.Result == PaymentResult::TooLittle;
    const auto popup = co_await NewSimpleErrorOkPopup(*_popups,
        isTooLittle && isForPoints ? "ChoiceWidget.Oops" : "Settings.Error.Exclamation",
        !isTooLittle  ? "Something.Went.Wrong"
        : isForPoints ? "ChoiceWidget.Description"
                      : "StoryScreen.TooLittle",
        "GameUpdateWidget.Ok", "StoryChoice")
                           .CreateAndShow(Life());
    if (popup)
        co_await popup->WaitForClose();
}

} // namespace Code
