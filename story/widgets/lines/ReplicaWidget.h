/*
 * Gives a QML template the state of one spoken line, and the story screen the calls to steer it.
 * The template supplies the canvas group, the phrase, the place for answers and the currency
 * panel, and reads the rest back. Updates are split over three signals: `changed` for the general
 * state, `ticked` for the clock and `growing` for the steps of appearing. A derived widget joins
 * in through SetupReplica and may put its own elements in place of the template's.
 */
#pragma once

#include "platform/CanvasGroup.h"
#include "story/screen/IReplicaWidget.h"
#include "story/widgets/choices/ChoiceClock.h"
#include "story/widgets/choices/ChooseWidget.h"
#include "story/widgets/choices/CurrencyPanel.h"
#include "story/widgets/lines/TextReveal.h"

namespace Code {

struct OpenStory;
class IRelationController;
class StatIcons;
class StoryOffers;

// A template writes these numbers into `_popupEffect` as a plain int, and Appear casts them back,
// so the values must stay as they are.
enum class PopupEffect
{
    None = 0,
    Scaling = 1,
    ScalingAndMove = 2
};

// What is said on a slide, letter by letter, and under it what can be answered.
class ReplicaWidget : public UIWidget, public IReplicaWidget
{
    Q_OBJECT
    Q_PROPERTY(Code::CanvasGroup* _canvasGroup MEMBER _canvasGroup)
    Q_PROPERTY(Code::RevealedText* _phrase MEMBER _phrase)
    Q_PROPERTY(QQuickItem* _parentForChooses MEMBER _parentForChooses)
    Q_PROPERTY(Code::CurrencyPanel* _currencyPanel MEMBER _currencyPanel)
    Q_PROPERTY(int _popupEffect MEMBER _popupEffect)
    Q_PROPERTY(int _textEffect MEMBER _textEffect)
    Q_PROPERTY(double _textAnimationSpeed MEMBER _textAnimationSpeed)
    Q_PROPERTY(QString speaker READ Speaker NOTIFY changed)
    Q_PROPERTY(int side READ Side NOTIFY changed) // as Qt aligns
    Q_PROPERTY(int fontSize READ FontSize NOTIFY changed)
    Q_PROPERTY(bool hasFace READ HasFace NOTIFY changed)
    Q_PROPERTY(bool isOnPaper READ IsOnPaper NOTIFY changed)
    Q_PROPERTY(bool isComplete READ IsComplete NOTIFY changed)
    Q_PROPERTY(bool leadsOn READ LeadsOn NOTIFY changed) // by a tap
    Q_PROPERTY(bool isTimed MEMBER _isTimed NOTIFY changed)
    Q_PROPERTY(double timePassed MEMBER _timePassed NOTIFY ticked)
    // Where the line hangs, as a part of the screen's height from its top.
    Q_PROPERTY(double hangsAt READ HangsAt NOTIFY changed)
    // How far it has appeared.
    Q_PROPERTY(double grown MEMBER _grown NOTIFY growing)
    Q_PROPERTY(double risen MEMBER _risen NOTIFY growing)
    QML_NAMED_ELEMENT(ReplicaWidgetBehaviour)
public:
    void Construct(ReplicaArgs args, ChooseWidget::Factory& chooseWidgetFactory, ChoicesService& choicesService,
        StoryOffers& offers, IStoryScreen& screen, const OpenStory& open, IRelationController& relationController,
        const StatIcons& statIcons);

    // True from the start, even before Awake, until the last letter is there.
    bool IsWriting() const override { return !_isComplete; }
    void CompleteAnimation() override;
    void ChangeFontSize(int size) override;
    void SetSpeakerName(const QString& name) override;
    // True while an answer is being taken, and still true after it is owned.
    bool IsChoosing() const override { return _isChoosing; }
    QQuickItem& PlaceForAnswers() override { return *_parentForChooses; }
    void HideReplica() override;

signals:
    // StaticReplicaWidget listens to this as well, to show the name and turn the tail. A change to
    // the speaker that does not emit it leaves both as they were.
    void changed();
    void ticked();
    void growing();

protected:
    void Awake() override;
    // The clock's callbacks hold this widget and one of its answers, so it must not run on after
    // them.
    void OnDestroy() override { _clock.Stop(); }
    // Called before the text is set, for stories that have boxes of their own.
    virtual void SetupReplica() {}
    const ReplicaArgs& Args() const { return _args; }
    QString Speaker() const;

    // Open to derived widgets, which may point these two at the box they have chosen. That has to
    // happen in SetupReplica, before Awake uses them.
    RevealedText* _phrase = nullptr;
    QQuickItem* _parentForChooses = nullptr;

private:
    int Side() const;
    int FontSize() const { return _args.FontSize; }
    bool HasFace() const { return _args.Model.IsCharacterPresent; }
    bool IsOnPaper() const { return _args.Slide && _args.Slide->vignette_paper; }
    bool IsComplete() const { return _isComplete; }
    // One valid choice, or a line that is asking, is enough to keep a tap from leading on.
    bool LeadsOn() const { return _args.ValidChoices.empty() && !_args.IsAsking; }
    double HangsAt() const;

    void Appear();
    void CreateChoicesWidgets();
    void StartClock();
    Task<> ShowCurrencies();
    Task<> Choose(Ref<ChooseWidget> widget);

    // StartClock finds a widget by a choice's address within ValidChoices, so that list must not
    // be altered between making the widgets and starting the clock.
    ReplicaArgs _args;
    ChooseWidget::Factory* _chooseWidgetFactory = nullptr;
    ChoicesService* _choicesService = nullptr;
    StoryOffers* _offers = nullptr;
    IStoryScreen* _screen = nullptr;
    const OpenStory* _open = nullptr;
    IRelationController* _relationController = nullptr;
    const StatIcons* _statIcons = nullptr;

    CanvasGroup* _canvasGroup = nullptr;
    CurrencyPanel* _currencyPanel = nullptr;
    int _popupEffect = int(PopupEffect::ScalingAndMove);
    int _textEffect = int(TextEffect::Typewriter);
    // Seconds a letter: quick enough to be written out before auto-advance turns the page.
    double _textAnimationSpeed = 0.012;
    bool _isComplete = false;
    bool _isTimed = false;
    double _timePassed = 0;
    double _grown = 1;
    double _risen = 1;

    // One for each valid choice and in the same order, on which StartClock relies.
    std::vector<ChooseWidget*> _choosesWidgets;
    bool _isChoosing = false;
    ChoiceClock _clock;
    TextReveal _reveal;
    // Used both for appearing and for fading out, so the one has to be killed before the other
    // takes its place.
    Tween _popup;
    Subscriptions _clicks;
};

} // namespace Code
