#pragma once

#include "platform/Behaviour.h"
#include "platform/Task.h"
#include "story/model/Models.h"

namespace Code {

class IWardrobeSelection;
struct CharacterModel;
struct SlideModel;

// Puts on the stage who speaks on a slide, or who is being dressed. In a template it fills the screen, between the
// background and the line; people stand in its column. There is at most one of them.
class ActorBuilder : public Behaviour
{
    Q_OBJECT
    QML_NAMED_ELEMENT(ActorBuilderBehaviour)
public:
    struct BuildParams
    {
        bool IsWardrobe = false;  // whoever is being dressed, in the middle, instead of the slide's person
        Shared<SlideModel> Slide; // for a wardrobe the slide that asks for clothes, or none
        Shared<Code::CharacterModel> CharacterModel; // only for a wardrobe; none: whom it was opened for
    };

    // Before the first build for a wardrobe.
    void Init(IWardrobeSelection& wardrobe);

    // Each of these three calls off the one before. They end well when they were called off, and when there is no
    // picture: then whoever stood there still does. While a picture is being made, the old one stays. With
    // `skipAnimation` stopped, the person is in place at once.
    Task<> BuildActor(
        BuildParams buildParams, bool withAnimation, std::stop_token stop = {}, std::stop_token skipAnimation = {});
    // Only the face; everything else stays as it is.
    Task<> ChangeActorEmotionOnSlide(Shared<SlideModel> slide, std::stop_token stop = {});
    // The same person as they look now: points or clothes have changed.
    Task<> RefreshActor();

    // Makes the picture of the next slide's person while this one is read.
    void Prepare(Shared<SlideModel> nextSlide);

    bool HasActor() const;
    // Slides out and then goes, or goes at once. A build meanwhile keeps the new person.
    void RemoveActor(bool withAnimation, std::stop_token skipAnimation = {});
    // Sparks behind whoever changed clothes; they end by themselves.
    void ShowChangeCostumeEffect();
};

} // namespace Code
