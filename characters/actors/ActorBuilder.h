#pragma once

#include "characters/PersonLayers.h"
#include "characters/actors/ActorPlace.h"
#include "platform/Behaviour.h"
#include "platform/Picture.h"
#include "platform/RectNode.h"
#include "platform/Tween.h"
#include "story/model/Models.h"
#include "ui/parts/Sparks.h"

namespace Code {

class ActorLooks;
class ActorSpritesStorage;
class IWardrobeSelection;
struct CharacterModel;
struct SlideModel;

// The stage: puts there who speaks on a slide, or who is being dressed, at most one person at a time. In a template it
// fills the screen, between the background and the line; people stand in its column.
class ActorBuilder : public Behaviour
{
    Q_OBJECT
    Q_PROPERTY(Code::RectNode* _actor MEMBER _actor)
    Q_PROPERTY(Code::Picture* _picture MEMBER _picture)
    Q_PROPERTY(Code::Picture* _pictureBefore MEMBER _pictureBefore)
    Q_PROPERTY(Code::Sparks* _changeCostumeEffect MEMBER _changeCostumeEffect)
    Q_PROPERTY(bool isWaiting MEMBER _isWaiting NOTIFY isWaitingChanged)
    Q_PROPERTY(double raised READ Raised WRITE SetRaised NOTIFY raisedChanged)
    QML_NAMED_ELEMENT(ActorBuilderBehaviour)
public:
    static constexpr Seconds ShowTime = 0.45s, HideTime = 0.55s, ChangeCostumeEffectTime = 2.5s;

    struct BuildParams
    {
        bool IsWardrobe = false;  // whoever is being dressed, in the middle, instead of the slide's person
        Shared<SlideModel> Slide; // for a wardrobe the slide that asks for clothes, or none
        Shared<Code::CharacterModel> CharacterModel; // only for a wardrobe; none: whom it was opened for
    };

    void Construct(ActorLooks& actorLooks, ActorSpritesStorage& actorSpritesStorage);
    // Before the first build for a wardrobe; it must live as long as such a person stands here.
    void Init(IWardrobeSelection& wardrobe) { _wardrobe = &wardrobe; }

    // Each of these three calls off the one before, and goes by what was asked for last, also when that couldn't be
    // had. They end well when they were called off, and when the picture can't be had: then the same person stays as
    // they were, and anybody else goes. While it is being made, the old one stays. Somebody without any picture is a
    // voice from an empty stage. With `skipAnimation` stopped, the person is in place at once.
    //
    // Nobody is seen without what is still on its way, and nobody waits for it long: the same person keeps on what they
    // wore, and anybody else comes when all of it is there. What nobody has is left out.
    Task<> BuildActor(
        BuildParams buildParams, bool withAnimation, std::stop_token stop = {}, std::stop_token skipAnimation = {});
    // Only the face; everything else stays as it is.
    Task<> ChangeActorEmotionOnSlide(Shared<SlideModel> slide, std::stop_token stop = {});
    // The same person as they look now: points or clothes have changed.
    Task<> RefreshActor();

    // Makes the picture of the next slide's person while this one is read.
    void Prepare(const SlideModel& nextSlide);

    // At 1 everybody stands as high as the upper edge lets them: something covers the lower part of the stage.
    double Raised() const { return _raised; }
    void SetRaised(double raised);

    // Or somebody is coming. False as soon as they begin to leave.
    bool HasActor() const { return _shown || _isComing; }
    // False when a picture of what was last called for couldn't be had, or has been corrected since. It may be there at
    // the next build.
    bool IsComplete() const;
    // Slides out, or goes at once; nobody who was still being made comes any more.
    void RemoveActor(bool withAnimation, std::stop_token skipAnimation = {});
    // Sparks behind whoever changed clothes; they go out by themselves.
    Q_INVOKABLE void ShowChangeCostumeEffect();

signals:
    void isWaitingChanged();
    void raisedChanged();

protected:
    void OnDestroy() override;
    void geometryChange(const QRectF& now, const QRectF& old) override;

private:
    struct Actor
    {
        BuildParams Params;
        PersonLayers Look;
        ActorPlace Place;
    };
    struct Entrance
    {
        bool WithAnimation;
        std::stop_token Skip;
    };

    Actor GetActor(BuildParams params) const;
    PersonLayers GetLook(const BuildParams& params, const IWardrobeSelection& wardrobe) const;
    void PrepareNeighbours();
    void Prepare(const std::vector<PersonLayers>& looks);
    void SetWaiting(bool isWaiting);
    const PersonLayers* FindWorn() const;
    Task<> Show(Actor actor, std::stop_token stop);
    Task<> Complete(std::vector<QString> late, std::stop_token stop);
    void Place();
    void Enter();
    void Empty();
    void MoveTo(QPointF position);

    ActorLooks* _looks = nullptr;
    ActorSpritesStorage* _sprites = nullptr;
    IWardrobeSelection* _wardrobe = nullptr;

    RectNode* _actor = nullptr;
    Picture* _picture = nullptr;
    Picture* _pictureBefore = nullptr; // over it, while more of them comes
    Sparks* _changeCostumeEffect = nullptr;

    std::optional<Actor> _wanted, _shown;
    std::optional<Actor> _takenAway;   // in the dark: whoever looks on hasn't seen them leave
    std::optional<Entrance> _entrance; // of somebody who isn't there yet
    std::stop_source _drawing, _preparing;
    bool _isComing = false, _isComplete = true;
    bool _isWaiting = false; // somebody is being dressed in what is still on its way
    QString _drawn;          // the key of the last drawing
    double _raised = 0;
    Tween _motion, _change;
};

} // namespace Code
