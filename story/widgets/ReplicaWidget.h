/*
 * Declares the widget for a slide's line and choices, and the record in which the template gets
 * each choice. The template reads the state through properties and answers through choose().
 * Construct has to run before the constant properties are read, as they send no signal; later
 * changes are told by changed() and timeLeftChanged().
 */
#pragma once

#include "platform/RevealedText.h"
#include "platform/Tween.h"
#include "story/screen/IReplicaWidget.h"
#include "ui/screens/UIWidget.h"

namespace Code {

class ChapterSteps;
class ChoicesService;
class IGameplayService;
class IInGamePurchasesService;
class IPopupBuilderService;
class IRelationController;
class IStoryScreen;
class StatsService;
struct Payment;

// An answer as the template shows it.
struct ShownChoice
{
    // Lets the template read the fields by name, though the value reaches it inside a
    // QVariantList.
    Q_GADGET
    Q_PROPERTY(QString text MEMBER text)
    Q_PROPERTY(QString price MEMBER price)
    Q_PROPERTY(QString kind MEMBER kind)
    Q_PROPERTY(QString icon MEMBER icon)
    Q_PROPERTY(bool takesItself MEMBER takesItself)
public:
    QString text;
    QString price; // empty: free
    QString kind;  // of the kit's ChoiceButton
    QString icon;
    bool takesItself = false;
};

// The line of a slide and its choices. A slide that offers things shows them as choices.
class ReplicaWidget : public UIWidget, public IReplicaWidget
{
    Q_OBJECT
    QML_NAMED_ELEMENT(ReplicaWidgetBehaviour)
    Q_PROPERTY(Code::RevealedText* _phrase MEMBER _phrase)
    Q_PROPERTY(QString speaker MEMBER _speaker NOTIFY changed)
    Q_PROPERTY(QString text MEMBER _text NOTIFY changed)
    Q_PROPERTY(int side MEMBER _side CONSTANT)
    Q_PROPERTY(int textSize MEMBER _textSize NOTIFY changed)
    Q_PROPERTY(bool isWriting READ IsWriting NOTIFY changed)
    Q_PROPERTY(bool isBusy MEMBER _isBusy NOTIFY changed)
    Q_PROPERTY(bool isPaid MEMBER _isPaid CONSTANT)
    Q_PROPERTY(QVariantList choices MEMBER _shown CONSTANT)
    Q_PROPERTY(double fromTop MEMBER _fromTop CONSTANT)              // of the screen's height
    Q_PROPERTY(double timeLeft READ TimeLeft NOTIFY timeLeftChanged) // from 1 to 0; −1 without a clock
public:
    void Construct(ReplicaArgs args, IStoryScreen& screen, ChapterSteps& steps, ChoicesService& choices,
        IGameplayService& gameplay, IInGamePurchasesService& purchases, IPopupBuilderService& popups);

    bool IsWriting() const override { return _writing.IsRunning(); }
    // Ends only the tween; the next Update lifts the letter limit and sends changed().
    void CompleteAnimation() override { _writing.Complete(); }
    void ChangeFontSize(int size) override;
    void SetSpeakerName(const QString& name) override;
    void HideReplica() override;

    // Returns without waiting for the payment. A place outside the list, or a call while another
    // choice is being taken, does nothing.
    Q_INVOKABLE void choose(int place) { Forget(Choose(place), "ReplicaWidget"); }

signals:
    void changed();
    void timeLeftChanged();

protected:
    void Awake() override;
    void Update() override;

private:
    // Nested, so that it can reach the private flag, screen and signal.
    class Busy;

    void ShowChoices();
    void ShowItems();
    double TimeLeft() const;
    Task<> Choose(int place);
    Task<> Explain(const Payment& payment, bool isForPoints);

    ReplicaArgs _args;
    IStoryScreen* _screen = nullptr;
    ChapterSteps* _steps = nullptr;
    ChoicesService* _choicesService = nullptr;
    IGameplayService* _gameplay = nullptr;
    IInGamePurchasesService* _purchases = nullptr;
    IPopupBuilderService* _popups = nullptr;

    // Set by the template through the property, and needed from Awake on.
    RevealedText* _phrase = nullptr;
    QString _speaker, _text;
    int _side = Qt::AlignLeft;
    int _textSize = 45;
    double _fromTop = 0.5;
    bool _isBusy = false;
    bool _isPaid = false;
    // Holds ShownChoice values. Their order must stay that of the slide's choices, as choose()
    // gets a place in this list.
    QVariantList _shown;
    int _taken = -1; // the choice that the clock takes
    // Counted in the unit of the slide's DelayChoose, and only while the clock runs.
    double _passed = 0;
    Tween _writing;
};

} // namespace Code
