#pragma once

#include "story/model/ActorSide.h"
#include "story/model/SlideModel.h"
#include "story/screen/StoryWidgetFactory.h"

namespace Code {

struct ReplicaModel
{
    QString Header; // who speaks; empty: the story tells
    QString Text;
    bool IsCharacterPresent = false;
};

struct ReplicaArgs
{
    ReplicaModel Model;
    Shared<SlideModel> Slide;
    std::vector<ChoiceModel> ValidChoices; // in the player's language; empty: a tap leads on
    ActorSide Side = ActorSide::Center;
    int FontSize = 40;
    // Of the screen's height: 0 its middle, 100 its top, −100 its bottom. Displaced: 0 the bottom, 100 the top.
    double VerticalPosition = 0;
    bool IsDisplaced = false;
    bool WithAnimation = true;
    bool IsRebuilt = false; // the same slide once more: its clock goes on
    bool IsAsking = false;  // the hero's name is asked for below it: the answers come afterwards, with a new line
};

// What is said on a slide, and under it what can be answered. A choice is paid for, applied, saved and noted in the log
// there; then the widget asks the screen for its slide.
class IReplicaWidget
{
public:
    using Factory = StoryWidgetFactory<IReplicaWidget, ReplicaArgs>;
    virtual ~IReplicaWidget() = default;

    // A tap on a text that is still being written only completes it. False once the whole text stands, also when it was
    // completed or shown at once.
    virtual bool IsWriting() const = 0;
    virtual void CompleteAnimation() = 0;
    virtual void ChangeFontSize(int size) = 0;
    virtual void SetSpeakerName(const QString& name) = 0;
    // An answer is being paid for, or is taken. The line must stay until then: it is what leads to the next slide.
    virtual bool IsChoosing() const = 0;
    // What is put there hangs below the line, which makes room for it.
    virtual QQuickItem& PlaceForAnswers() = 0;
    // Fades out, then closes. Close() of its element does it at once.
    virtual void HideReplica() = 0;
};

} // namespace Code
