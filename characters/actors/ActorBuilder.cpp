/*
 * Puts one person on the stage and keeps their picture up to date while parts of it are still
 * arriving. A request becomes an Actor (look and place), which Show has drawn by the sprite
 * storage; Place and Enter then set it on the stage. Complete waits for late parts and calls Show
 * again. The control rests on _wanted, who was asked for last, _shown, who stands there, and
 * _drawing, whose replacement tells an older Show that it has been overtaken. Construct must come
 * before any build, and Init before one for a wardrobe.
 */
#include "characters/actors/ActorBuilder.h"

#include "characters/CharacterModel.h"
#include "characters/IWardrobeSelection.h"
#include "characters/actors/ActorLooks.h"
#include "characters/actors/ActorSpritesStorage.h"
#include "platform/Log.h"
#include "story/model/SlideModel.h"

namespace Code {

namespace {

constexpr double WayIn = 108, WayOut = 40; // a tenth of the column; y and x are in its units

QPointF Outwards(ActorSide side, double distance)
{
    return {side == ActorSide::Left ? -distance : distance, 0};
}

int IdOf(const Shared<CharacterModel>& character)
{
    return character ? character->Id : 0;
}

// Tells whether two requests mean the same person, which decides if old clothes may be kept on and
// if the old picture may stay. Without a wardrobe the slide must be set.
int WhoIs(const ActorBuilder::BuildParams& params)
{
    return params.IsWardrobe ? IdOf(params.CharacterModel) : params.Slide->character.id;
}

// That look, but with what was worn in place of what is still on its way.
PersonLayers KeepOn(PersonLayers look, const PersonLayers& worn, const std::vector<QString>& awaited)
{
    const auto isAwaited = [&](const std::vector<OrderedImagePath>& images) {
        return std::ranges::any_of(
            images, [&](const auto& image) { return std::ranges::count(awaited, image.ImagePath) > 0; });
    };
    if (isAwaited(look.Body) || worn.Emotion.empty()) // one of them may be a single picture, with its clothes
        return worn;
    if (isAwaited(look.Emotion)) { // a face belongs to its skin
        look.Body = worn.Body;
        look.Emotion = worn.Emotion;
    }
    // Each kind is replaced as a whole and by itself: if the new costume is awaited but the new
    // hair is there, the person gets the new hair with the old costume.
    for (const auto kind : {&PersonLayers::Costume, &PersonLayers::HairStyle, &PersonLayers::Accessory})
        if (isAwaited(look.*kind))
            look.*kind = worn.*kind;
    return look;
}

// The wardrobe as it would be with another piece on show.
class TriedOn : public IWardrobeSelection
{
public:
    TriedOn(const IWardrobeSelection& wardrobe, Shared<BaseWardrobeItemModel> piece)
        : _wardrobe(wardrobe), _piece(std::move(piece))
    {
    }

    Shared<CharacterModel> Character() const override { return _wardrobe.Character(); }
    std::optional<WardrobeButtonType> CurrentTab() const override { return _wardrobe.CurrentTab(); }
    bool IsButtonActive(WardrobeButtonType tab) const override { return _wardrobe.IsButtonActive(tab); }
    Shared<BaseWardrobeItemModel> SelectedModel(WardrobeButtonType tab) const override
    {
        // With no tab open CurrentTab() is empty and equals no tab, so every choice stays the
        // wardrobe's own.
        return tab == CurrentTab() ? _piece : _wardrobe.SelectedModel(tab);
    }

private:
    // A reference, so this object must not outlive the wardrobe; PrepareNeighbours uses it just
    // for the length of one call.
    const IWardrobeSelection& _wardrobe;
    Shared<BaseWardrobeItemModel> _piece;
};

} // namespace

void ActorBuilder::Construct(ActorLooks& actorLooks, ActorSpritesStorage& actorSpritesStorage)
{
    _looks = &actorLooks;
    _sprites = &actorSpritesStorage;
}

ActorBuilder::Actor ActorBuilder::GetActor(BuildParams params) const
{
    const auto& slide = params.Slide;
    if (!params.IsWardrobe)
        return {params, _looks->GetLook(*slide), _looks->GetPlace(*slide)};
    // Written back into the params, which are stored with the actor: WhoIs and a later
    // RefreshActor then find the person by id.
    if (!params.CharacterModel)
        params.CharacterModel = _wardrobe->Character();
    return {params, GetLook(params, *_wardrobe), _looks->GetPlace(IdOf(params.CharacterModel))};
}

PersonLayers ActorBuilder::GetLook(const BuildParams& params, const IWardrobeSelection& wardrobe) const
{
    return _looks->GetLook(IdOf(params.CharacterModel), wardrobe, params.Slide.get());
}

Task<> ActorBuilder::BuildActor(
    BuildParams buildParams, bool withAnimation, std::stop_token stop, std::stop_token skipAnimation)
{
    auto actor = GetActor(std::move(buildParams));
    if (actor.Look.Body.empty()) { // only a voice
        RemoveActor(withAnimation, std::move(skipAnimation));
        return Finished();
    }
    // Kept apart from the actor until Enter uses it up. If a change of emotion overtakes this
    // build, the person still enters the way it was asked for here.
    _entrance = {withAnimation, std::move(skipAnimation)};
    return Show(std::move(actor), std::move(stop));
}

Task<> ActorBuilder::ChangeActorEmotionOnSlide(Shared<SlideModel> slide, std::stop_token stop)
{
    if (!_wanted)
        return BuildActor({.Slide = std::move(slide)}, false, std::move(stop));
    // Starts from who is wanted, not from who is shown, so a build still being drawn isn't lost.
    auto actor = *_wanted;
    const auto look = _looks->GetLook(*slide);
    // A layered person has the face as a kind of its own; in a whole picture face and clothes are
    // one, so the whole look has to change.
    if (slide->character.composite)
        actor.Look.Emotion = look.Emotion;
    else
        actor.Look = look;
    actor.Params.Slide = std::move(slide);
    return Show(std::move(actor), std::move(stop));
}

Task<> ActorBuilder::RefreshActor()
{
    return _wanted ? Show(GetActor(_wanted->Params), {}) : Finished();
}

void ActorBuilder::SetWaiting(bool isWaiting)
{
    if (std::exchange(_isWaiting, isWaiting) != isWaiting)
        emit isWaitingChanged();
}

// By whoever is wanted; null when they are new here.
const PersonLayers* ActorBuilder::FindWorn() const
{
    // Somebody on the stage counts first; _takenAway matters just while it is empty.
    const auto& last = _shown ? _shown : _takenAway;
    return last && WhoIs(last->Params) == WhoIs(_wanted->Params) ? &last->Look : nullptr;
}

Task<> ActorBuilder::Show(Actor actor, std::stop_token stop)
{
    const std::stop_source drawing;
    // The new source is in place before the old one is stopped, so an older Show that wakes up
    // already finds itself overtaken.
    std::exchange(_drawing, drawing).request_stop();
    _wanted = std::move(actor);
    _isComing = true;
    // Asked before loading, because a picture that turns out damaged can change the answer.
    const bool wasAwaited = _sprites->IsAwaited(_wanted->Look);
    if (_wanted->Params.IsWardrobe && wasAwaited)
        SetWaiting(true);
    const std::stop_callback callOff(stop, [drawing]() mutable { drawing.request_stop(); });
    PersonDrawing person;
    auto look = _wanted->Look;
    QImage picture;
    try {
        person = co_await _sprites->GetPerson(look, 0, drawing.get_token());
        // Three outcomes: the same person is drawn again with the old pieces in the gaps; somebody
        // new with nothing awaited is drawn as is; somebody new who was awaited and still is gets
        // no picture yet, and is left to Complete.
        if (const auto* worn = FindWorn(); worn && !person.Awaited.empty()) {
            look = KeepOn(look, *worn, person.Awaited);
            picture = (co_await _sprites->GetPerson(look, 0, drawing.get_token())).Picture;
        } else if (!wasAwaited || person.Awaited.empty()) { // what lay damaged on the device is left out
            picture = person.Picture;
        }
    } catch (const Cancelled&) {
        if (!drawing.stop_requested())
            throw; // the stage itself has gone
    }
    // A newer Show or RemoveActor has taken over, and from here on the shared state is theirs to
    // set.
    if (drawing != _drawing)
        co_return;
    _isComplete = person.IsComplete;
    _isComing = false;
    // Called off by the caller, with nobody newer: the wish goes back to whoever stands there, so
    // that a refresh doesn't bring the abandoned person after all.
    if (drawing.stop_requested()) {
        _wanted = _shown;
        _entrance.reset();
        SetWaiting(false);
        co_return;
    }
    // The key of the look that was asked for, even if old clothes filled the gaps. IsComplete
    // compares it with a fresh key, which differs once a picture has another edition.
    _drawn = person.Key;
    SetWaiting(_wanted->Params.IsWardrobe && !person.Awaited.empty());
    // Ends a fade still running, which takes the older picture off before a new one is set beneath
    // it.
    _change.Complete();
    if (!person.Late.empty())
        Forget(Complete(person.Late, drawing.get_token()));
    if (picture.isNull()) {
        // The same person may stay as they were, but somebody else must not stand there in place
        // of the one who speaks now.
        if (_shown && WhoIs(_shown->Params) != WhoIs(_wanted->Params))
            Empty();
        co_return;
    }
    _shown = _wanted;
    // What is really seen, with any old pieces, since FindWorn takes the next replacements from
    // here.
    _shown->Look = look;
    _picture->SetImage(picture);
    Place();
    Enter();
    if (_shown->Params.IsWardrobe)
        PrepareNeighbours();
}

// What comes later is seen from then on, softly.
Task<> ActorBuilder::Complete(std::vector<QString> late, std::stop_token stop)
{
    constexpr Seconds fading = 0.4s;
    // The token is that of the drawing which found the gaps. A newer Show or RemoveActor stops it,
    // so _wanted still holds the same person when the wait ends.
    co_await _sprites->UntilAnyIsThere(std::move(late), stop);
    const auto before = _shown ? _picture->Image() : QImage();
    const auto showing = Show(*_wanted, {});
    // Belongs to the drawing that was just begun; if it is stopped, somebody else has changed the
    // stage meanwhile and there is nothing to fade.
    const auto overtaken = _drawing.get_token();
    co_await showing;
    // The old picture fades out on top of the new one, so they must have the same size to match.
    // If nobody stood there, Enter has already brought the person in.
    if (overtaken.stop_requested() || before.isNull() || _picture->Image().size() != before.size())
        co_return;
    _pictureBefore->SetImage(before);
    _change = Tween(1, 0, fading, [this](double alpha) {
        _pictureBefore->setOpacity(alpha);
    }).Then([this] {
          _pictureBefore->SetImage({});
      }).Start(Life());
}

bool ActorBuilder::IsComplete() const
{
    // While somebody is coming, the result of the last drawing counts, as _drawn isn't yet theirs.
    return _isComplete && (!_wanted || _isComing || _drawn == _sprites->KeyOf(_wanted->Look));
}

void ActorBuilder::Place()
{
    const auto rect = GetRect(_shown->Place, height(), _picture->Image().size());
    _actor->SetAnchor(rect.Anchor);
    _actor->SetPivot(rect.Pivot);
    _actor->SetLocalScale({_shown->Place.IsFlipped ? -1.0f : 1.0f, 1});
    _actor->setSize(rect.Size);
    // A running motion sets the position itself, and moving here as well would make the person
    // jump.
    if (!_motion.IsRunning())
        MoveTo(rect.Position);
}

void ActorBuilder::Enter()
{
    if (!_entrance)
        return;
    const auto [withAnimation, skip] = *_entrance;
    _entrance.reset();
    // Needed before Place, which leaves the position alone during a motion. It also ends a leaving
    // still under way, which would otherwise fade the new person and clear their picture.
    _motion.Kill();
    Place();
    _actor->setOpacity(1);
    const auto side = _shown->Place.Side;
    if (side == ActorSide::Center)
        return;
    const auto end = _actor->AnchoredPosition();
    // Somebody on the left whose place is at x = 50 starts at 50 - 108 = -58 and moves right; on
    // the right it is mirrored.
    _motion = Tween(end + Outwards(side, WayIn), end, ShowTime, [this](QPointF at) {
        MoveTo(at);
    }).And(0, 1, ShowTime, [this](double alpha) {
          _actor->setOpacity(alpha);
      }).Start(Life(), skip);
    if (!withAnimation)
        _motion.Complete();
}

// In whole units: half a pixel would blur the face.
void ActorBuilder::MoveTo(QPointF position)
{
    _actor->SetAnchoredPosition(position.toPoint());
}

void ActorBuilder::Empty()
{
    _motion.Kill();
    _picture->SetImage({});
    // Remembered, so that if they are wanted again, FindWorn can still dress them in what they
    // wore.
    _takenAway = std::exchange(_shown, std::nullopt);
}

void ActorBuilder::RemoveActor(bool withAnimation, std::stop_token skipAnimation)
{
    // A fresh source makes a Show still under way return without touching the stage.
    std::exchange(_drawing, std::stop_source()).request_stop();
    _entrance.reset();
    _wanted.reset();
    _isComing = false;
    SetWaiting(false);
    if (_shown) {
        // Whoever was seen sliding out may come back only when everything is there; whoever went
        // at once can come back in the old clothes without anybody noticing.
        _takenAway = withAnimation ? std::nullopt : _shown;
        const auto from = _actor->AnchoredPosition();
        _motion.Kill();
        _motion = Tween(from, from + Outwards(_shown->Place.Side, WayOut), HideTime, [this](QPointF at) { MoveTo(at); })
                      .And(_actor->opacity(), 0, HideTime, [this](double alpha) { _actor->setOpacity(alpha); })
                      .Then([this] {
                          _change.Complete();
                          _picture->SetImage({});
                      })
                      .Start(Life(), skipAnimation);
        _shown.reset();
    }
    // Outside the condition above, so it also finishes a slow leaving begun by an earlier call.
    if (!withAnimation)
        _motion.Complete();
}

void ActorBuilder::Prepare(const SlideModel& nextSlide)
{
    Prepare({_looks->GetLook(nextSlide)});
}

void ActorBuilder::PrepareNeighbours()
{
    std::vector<PersonLayers> looks;
    for (const auto& piece : _wardrobe->Neighbours())
        looks.push_back(GetLook(_shown->Params, TriedOn(*_wardrobe, piece)));
    Prepare(looks);
}

void ActorBuilder::Prepare(const std::vector<PersonLayers>& looks)
{
    const std::stop_source preparing;
    // One batch at a time: the pictures of the next slide and those of the wardrobe's neighbours
    // call each other off.
    std::exchange(_preparing, preparing).request_stop();
    // The result isn't used here. What counts is that the storage keeps a complete picture under
    // its key, where a later Show with the same look finds it.
    for (const auto& look : looks)
        if (!look.Body.empty())
            Forget(_sprites->GetPerson(look, 0, preparing.get_token()));
}

void ActorBuilder::SetRaised(double raised)
{
    if (std::exchange(_raised, raised) != raised)
        emit raisedChanged();
}

void ActorBuilder::ShowChangeCostumeEffect()
{
    _changeCostumeEffect->Burst(ChangeCostumeEffectTime);
}

void ActorBuilder::OnDestroy()
{
    _drawing.request_stop();
    _preparing.request_stop();
}

void ActorBuilder::geometryChange(const QRectF& now, const QRectF& old)
{
    Behaviour::geometryChange(now, old);
    // GetRect goes by the stage's height; a change of width alone is left to the anchor.
    if (_shown && now.height() != old.height())
        Place();
}

} // namespace Code
