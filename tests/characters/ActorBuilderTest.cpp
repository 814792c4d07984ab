/*
 * Drives an ActorBuilder with pictures whose arrival the tests control, and checks what is on the
 * stage while some are late, damaged or missing. The fixture binds fakes into a scene container
 * and creates the stage from it. A build asks LateSprites for pictures and is left pending; the
 * test then finishes those requests and lets workers and the frame loop run. What came out is read
 * back as digits, because a picture is one dot in the column that its name ends with. "012" thus
 * means that body0, coat1 and calm2 were composed together.
 */
#include "characters/actors/ActorBuilder.h"

#include "characters/CharacterModel.h"
#include "characters/CharactersBindings.h"
#include "characters/IWardrobeSelection.h"
#include "characters/actors/WardrobeActorController.h"
#include "content/FileDelivery.h"
#include "platform/WaitUntilIdle.h"
#include "story/gameplay/OpenStory.h"
#include "story/gameplay/RelationController.h"
#include "story/model/SlideModel.h"
#include "story/screen/SlideActors.h"
#include "tests/story/FakeSlots.h"
#include "tests/ui/ScreenFixture.h"

using namespace Code;
using namespace testing;

namespace {

// Its hero has two costumes, as whole pictures.
OpenStory StoryOfWholePictures()
{
    OpenStory open;
    open.MainCharacterModel = std::make_shared<CharacterModel>();
    open.AllCostumesModels.emplace();
    // Costume 1 gets calm1 and glad5, costume 2 gets calm2 and glad6. The four digits differ, so a
    // single dot tells both the costume and the face.
    for (const int id : {1, 2}) {
        CostumesModel costume;
        costume.Id = id;
        costume.sprites = {{1, QString("calm%1").arg(id)}, {2, QString("glad%1").arg(id + 4)}};
        open.AllCostumesModels->push_back(std::make_shared<CostumesModel>(costume));
    }
    return open;
}

// Stands in for the wardrobe screen with the costumes tab open. A costume of 0 means that nothing
// is selected, and SelectedModel then returns null.
struct OpenWardrobe : IWardrobeSelection
{
    Shared<CharacterModel> hero = std::make_shared<CharacterModel>();
    int costume = 0;

    void Select(int id)
    {
        // Set before the notification, because whoever listens may ask SelectedModel at once and
        // must get the new id.
        costume = id;
        OnChangedItem();
    }
    Shared<CharacterModel> Character() const override { return hero; }
    std::optional<WardrobeButtonType> CurrentTab() const override { return WardrobeButtonType::Costumes; }
    bool IsButtonActive(WardrobeButtonType tab) const override { return tab == CurrentTab(); }
    Shared<BaseWardrobeItemModel> SelectedModel(WardrobeButtonType) const override
    {
        BaseWardrobeItemModel item;
        item.Id = costume;
        return costume ? std::make_shared<BaseWardrobeItemModel>(item) : nullptr;
    }
};

// Pictures come when the test says so. Each has one dot, at the place that its name ends with.
struct LateSprites : FakeSprites
{
    // An entry appears when a path is first asked for or brought, whichever comes first, so a
    // picture can be finished before anybody wants it. Erasing an entry makes the next request
    // start with a fresh, unfinished source.
    std::map<QString, TaskSource<QImage>> pictures;
    QString onItsWay;
    bool isMissing = false; // it isn't on its way

    bool IsThere(const QString& path) const override { return path != onItsWay; }
    bool IsMissing(const QString&) const override { return isMissing; }
    Task<QImage> CreateSpriteFromPath(QString path, AssetsGroups, std::stop_token, QSize) override
    {
        return pictures[path].GetTask();
    }
    void Bring(const QString& path, bool isDamaged = false)
    {
        // Nine columns allow names that end with 0 to 8; "glad5" colours the pixel at x = 5. The
        // rest must stay transparent, or layers below would be hidden and Dots would count more
        // columns. A damaged picture arrives as a null image.
        QImage picture(9, 16, QImage::Format_RGBA8888_Premultiplied);
        picture.fill(Qt::transparent);
        picture.setPixelColor(path.back().digitValue(), 0, Qt::red);
        pictures[path].Finish(isDamaged ? QImage() : picture);
    }
};

// The fakes are declared before the container and so outlive it. Tests call Build, then bring
// pictures, then Settle, and only then read Dots.
struct ActorBuilderTest : ScreenFixture
{
    OpenStory open = StoryOfWholePictures();
    FakeSlots slotsService;
    RelationController relations;
    FileDeliveryAssetBundles bundles;
    LateSprites late;
    std::shared_ptr<Container> scene = Container::Create(app);
    ActorBuilder* stage = nullptr;
    int changes = 0;

    ActorBuilderTest()
    {
        scene->BindInstance(open);
        BindSlots(*scene, slotsService);
        scene->BindInstance<RelationController, IRelationController>(relations);
        scene->BindInstance<FileDeliveryAssetBundles, IAssetBundleService>(bundles);
        scene->BindInstance<LateSprites, IAsyncSpriteCreateService>(late);
        BindCharacters(*scene);
        BindCharactersOfScene(*scene);
        stage = &templates.Create<ActorBuilder>("ActorBuilder", *scene);
        stage->setParentItem(&app->Get<UICanvasOverlay>());
        stage->setSize({1080, 1920});
        // Counts how often the visible picture is replaced, so that a test can tell one change
        // from several that end the same.
        QObject::connect(Shown(), &Picture::imageChanged, [this] { ++changes; });
    }
    // The stage goes first, while the fakes and the container it was created from still exist;
    // members are destroyed only after this body.
    ~ActorBuilderTest() override { stage->DestroyNow(); }

    // These three look items up by property name. A name that the template doesn't have gives a
    // null pointer.
    Picture* Shown() const { return stage->property("_picture").value<Picture*>(); }
    Picture* Before() const { return stage->property("_pictureBefore").value<Picture*>(); }
    RectNode* Actor() const { return stage->property("_actor").value<RectNode*>(); }
    // Which layers the picture shows: "013".
    std::string Dots() const
    {
        // Columns are read from left to right, so the digits come out ascending whatever the order
        // of the layers. A null image has no width and gives an empty string.
        std::string dots;
        const auto image = Shown()->Image();
        for (int x = 0; x < image.width(); ++x)
            if (image.pixelColor(x, 0).alpha() > 0)
                dots += char('0' + x);
        return dots;
    }
    static Shared<SlideModel> Slide(const QString& costume = "coat1", const QString& face = "calm2")
    {
        SlideModel slide;
        slide.character.id = 11;
        slide.character.composite = true;
        slide.character.pos = "left";
        // The tests change these parts by index: 0 is the body, 1 the costume, 2 the face.
        slide.character.bodyParts = {{CharacterLayerEnum::Body, {1, {{"body0", 100}}}},
            {CharacterLayerEnum::Costume, {1, {{costume, 300}}}}, {CharacterLayerEnum::Emotion, {1, {{face, 400}}}}};
        return std::make_shared<SlideModel>(slide);
    }
    void Build(Shared<SlideModel> slide, bool withAnimation = false)
    {
        // The task is not waited for, since it may depend on pictures that the test brings only
        // afterwards.
        Forget(stage->BuildActor({.Slide = std::move(slide)}, withAnimation));
    }
    void BringAll()
    {
        // Walks a copy, so the loop is not disturbed if finishing a picture leads to new requests.
        // Those are not brought in this round. Only paths already in the map are finished, so a
        // build has to ask first.
        for (const auto& [path, source] : std::map(late.pictures))
            late.Bring(path);
        Settle();
    }
    // Composing is a worker's work.
    void Settle()
    {
        // Work can pass between workers and the main loop more than once: each round lets the
        // workers finish and then gives the loop a frame to take over their results.
        for (int frame = 0; frame < 4; ++frame) {
            WaitUntilIdle();
            loop.Step();
        }
    }
};

TEST_F(ActorBuilderTest, OfManyQuickChangesOnlyTheLastIsSeen)
{
    Build(Slide());
    BringAll();
    EXPECT_EQ(Dots(), "012");
    // The costumes run through gown3 to gown8. The last change is number 199, and 199 % 6 is 1, so
    // gown4 has to win and the dots become "024".
    for (int change = 0; change < 200; ++change)
        Build(Slide(QString("gown%1").arg(3 + change % 6)));
    Settle();
    EXPECT_EQ(Dots(), "012") << "the old picture stays until the new one is complete";
    changes = 0;
    BringAll();
    EXPECT_EQ(Dots(), "024");
    EXPECT_EQ(changes, 1);
}

TEST_F(ActorBuilderTest, OnlyTheFaceChangesAlsoWhileSomebodySlidesIn)
{
    Build(Slide(), true);
    BringAll();
    EXPECT_LT(Actor()->opacity(), 0.5);
    const auto place = Actor()->AnchoredPosition();
    // The slide also names another costume, other4. The missing 4 in the result shows that only
    // the face was taken from it.
    Forget(stage->ChangeActorEmotionOnSlide(Slide("other4", "glad3")));
    BringAll();
    EXPECT_EQ(Dots(), "013") << "the clothes are kept";
    EXPECT_GT(Actor()->AnchoredPosition().x(), place.x()) << "she goes on";
    StepFor(0.5s);
    EXPECT_EQ(Actor()->opacity(), 1);
    EXPECT_EQ(Actor()->AnchoredPosition(), QPointF(-134, 0));
}

TEST_F(ActorBuilderTest, ADamagedLayerIsLeftOutAndComesWhenItIsThere)
{
    Build(Slide());
    late.Bring("body0");
    late.Bring("calm2");
    late.Bring("coat1", true);
    Settle();
    EXPECT_EQ(Dots(), "02");
    // Without this the refresh would be handed the same finished, damaged picture again.
    late.pictures.erase("coat1");
    Forget(stage->RefreshActor());
    BringAll();
    EXPECT_EQ(Dots(), "012");

    SlideModel other = *Slide("gown3");
    // The costume gown3 arrives intact here, but without its body the whole change is dropped and
    // the former picture stays.
    other.character.bodyParts[0].option.images = {{"body7", 100}};
    late.Bring("body7", true);
    Build(std::make_shared<SlideModel>(other));
    BringAll();
    EXPECT_EQ(Dots(), "012") << "without a body nobody comes, and nobody goes";
}

TEST_F(ActorBuilderTest, WhoeverIsNewComesWithTheirCostumeAndWhoeverStandsThereChangesSoftly)
{
    // Leaves the costume reported as not there yet. It is finished as damaged before BringAll,
    // which walks over its path too, so that this request ends without a costume.
    const auto buildWithout = [this](const QString& costume, const QString& face) {
        late.onItsWay = costume;
        Build(Slide(costume, face));
        late.Bring(costume, true); // nobody waits for it any longer
        BringAll();
    };
    // The order matters: a fresh source first, then the costume counts as there, then Settle gives
    // the stage time to ask again, and only then can BringAll find the request.
    const auto come = [this](const QString& costume) {
        late.pictures.erase(costume);
        late.onItsWay.clear();
        Settle();
        BringAll();
    };
    buildWithout("coat1", "calm2");
    EXPECT_EQ(Dots(), "");
    EXPECT_FALSE(stage->HasActor());
    come("coat1");
    EXPECT_EQ(Dots(), "012");
    // Somebody new has no former picture to fade from. The change to gown3 below does keep one for
    // a while, and it is gone after half a second.
    EXPECT_TRUE(Before()->Image().isNull());

    buildWithout("gown3", "glad5");
    EXPECT_EQ(Dots(), "015") << "only her face is another one";
    come("gown3");
    EXPECT_EQ(Dots(), "035");
    EXPECT_FALSE(Before()->Image().isNull());
    StepFor(0.5s);
    EXPECT_TRUE(Before()->Image().isNull());

    buildWithout("gown4", "calm2");
    // A newer build replaces the one that waits for gown4, so its arrival must change nothing:
    // coat1 stays and no fade starts.
    Build(Slide());
    BringAll();
    come("gown4");
    EXPECT_EQ(Dots(), "012") << "the slide that waited was left";
    EXPECT_TRUE(Before()->Image().isNull());

    buildWithout("gown6", "calm2");
    // Removal and build follow each other with no frame between, so she counts as still standing
    // there: she keeps coat1 and only her face changes to glad5.
    stage->RemoveActor(false);
    Build(Slide("gown6", "glad5"));
    BringAll();
    EXPECT_EQ(Dots(), "015") << "nobody has seen her leave";
    // After an animated leave she counts as new. She has to wait for gown6, so nothing stops her
    // going and the stage ends empty.
    stage->RemoveActor(true);
    Build(Slide("gown6", "glad5"));
    BringAll();
    StepFor(1s);
    EXPECT_EQ(Dots(), "");

    // A costume that is not on its way at all is not waited for. She comes at once with body and
    // face only.
    late.isMissing = true;
    Build(Slide("gown6", "glad5"));
    BringAll();
    EXPECT_EQ(Dots(), "05") << "nobody has it";
}

TEST_F(ActorBuilderTest, WhoeverHasNotComeInTimeStaysAwayFromTheNextSlide)
{
    SlideActors actors;
    actors.Construct(relations);
    late.onItsWay = "coat1";
    Forget(actors.Show(*stage, Slide(), true, {}));
    late.Bring("coat1", true);
    BringAll();
    // The next slide has nobody on it. This has to call off the waiting build as well, or coat1
    // would bring her onto the wrong slide below.
    actors.RemoveOld(*stage, SlideModel(), true);
    late.pictures.erase("coat1");
    late.onItsWay.clear();
    Settle();
    BringAll();
    EXPECT_EQ(Dots(), "");
}

TEST_F(ActorBuilderTest, ARingTurnsWhileSomebodyIsDressedInWhatIsOnItsWay)
{
    OpenWardrobe wardrobe;
    // Declared after the wardrobe, so it is destroyed before the wardrobe it refers to.
    const WardrobeActorController dressing(*stage, wardrobe);
    const auto isWaiting = [this] { return stage->property("isWaiting").toBool(); };
    Forget(stage->BuildActor({.IsWardrobe = true}, false));
    BringAll();
    EXPECT_EQ(Dots(), "1");
    EXPECT_FALSE(isWaiting());
    late.onItsWay = "calm2";
    wardrobe.Select(2);
    EXPECT_TRUE(isWaiting());
    late.Bring("calm2", true);
    Settle();
    EXPECT_TRUE(isWaiting());
    EXPECT_EQ(Dots(), "1") << "she keeps on what she wore";
    // Going back to a costume that is there ends the waiting, although calm2 still hasn't come.
    wardrobe.Select(1);
    Settle();
    EXPECT_FALSE(isWaiting());
    wardrobe.Select(2);
    late.pictures.erase("calm2");
    late.onItsWay.clear();
    Settle();
    BringAll();
    EXPECT_EQ(Dots(), "2");
    EXPECT_FALSE(isWaiting());
}

TEST_F(ActorBuilderTest, WhatIsMissingComesWithTheNextSlide)
{
    SlideActors actors;
    actors.Construct(relations);
    const auto show = [&](const char* damaged) {
        // Emptied before each show, so afterwards the map holds just what this show asked for or
        // was given as damaged.
        late.pictures.clear();
        Forget(actors.Show(*stage, Slide(), true, {}));
        if (damaged)
            late.Bring(damaged, true);
        BringAll();
        return Dots();
    };
    EXPECT_EQ(show("calm2"), "01");
    // The same slide again asks once more for the face that failed. It fails again, and only the
    // third show, with everything intact, completes her.
    EXPECT_EQ(show("calm2"), "01");
    EXPECT_EQ(show(nullptr), "012");
    // Nothing is left to fetch, so no request is made and the map stays empty.
    show(nullptr);
    EXPECT_THAT(late.pictures, IsEmpty()) << "she is complete";
}

TEST_F(ActorBuilderTest, WhomAWriterGivesOtherClothesGoesAndComesAgain)
{
    const auto picture = [](SlideModel& slide) {
        slide.character.composite = false;
        slide.character.imagePath = "whole1";
    };
    const auto hero = [picture](SlideModel& slide) { picture(slide), slide.character.main = true; };
    const auto forced = [](SlideModel& slide) { slide.force_clothes = true; };
    using Write = std::function<void(SlideModel&)>;
    // "both" alters the slide before and the one after, "next" only the one after; an empty
    // function alters nothing. isStaying tells whether the actor remains when the second slide
    // removes the old ones.
    struct Case
    {
        const char* what;
        Write both, next;
        bool isStaying;
    };
    const Case cases[] = {
        {"another costume", {}, [](SlideModel& slide) { slide.character.bodyParts[1].option.id = 2; }, false},
        {"a forced one", {}, forced, false},
        {"a forced one that goes on", forced, {}, true},
        {"another face", {}, [](SlideModel& slide) { slide.character.bodyParts[2].option.id = 2; }, true},
        {"a hero who is a whole picture", hero, forced, false},
        {"others who are one can't be dressed", picture, forced, true},
    };
    for (const auto& [what, both, next, isStaying] : cases) {
        SlideModel before = *Slide();
        if (both)
            both(before);
        SlideModel now = before;
        if (next)
            next(now);
        SlideActors actors;
        actors.Construct(relations);
        Forget(actors.Show(*stage, std::make_shared<SlideModel>(before), true, {}));
        BringAll();
        actors.RemoveOld(*stage, now, true);
        // Read right after the removal without a frame in between: HasActor turns false when the
        // leaving starts, not when the fade is over.
        EXPECT_EQ(stage->HasActor(), isStaying) << what;
    }
}

TEST_F(ActorBuilderTest, AnotherForcedMakeupIsAnotherFace)
{
    using enum SlideActors::Change;
    auto before = *Slide(), now = before;
    // A different makeup id alone is no change. It counts as another face only once the slides
    // force their makeup.
    now.character.makeup_id = 8;
    EXPECT_EQ(SlideActors::Compare(before, now), None);
    before.force_makeup = now.force_makeup = true;
    EXPECT_EQ(SlideActors::Compare(before, now), Emotion);
}

TEST_F(ActorBuilderTest, WhoLeavesIsGoneUnlessSomebodyComes)
{
    Build(Slide());
    stage->RemoveActor(true);
    BringAll();
    EXPECT_EQ(Dots(), "") << "called off before she came";

    Build(Slide());
    BringAll();
    stage->RemoveActor(true);
    EXPECT_FALSE(stage->HasActor());
    StepFor(0.3s);
    // She no longer counts as an actor, but her picture is still there while she fades.
    EXPECT_EQ(Dots(), "012");
    Build(Slide("gown3"));
    BringAll();
    StepFor(1s);
    EXPECT_EQ(Dots(), "023") << "the coming stops the going";
    EXPECT_EQ(Actor()->opacity(), 1);

    std::stop_source skip;
    stage->RemoveActor(true, skip.get_token());
    loop.Step();
    EXPECT_EQ(Dots(), "023");
    // The stop takes effect inside this call: the picture is gone without another frame.
    skip.request_stop();
    EXPECT_EQ(Dots(), "");
}

TEST_F(ActorBuilderTest, SparksGoOutByThemselvesHoweverOftenSomebodyChanges)
{
    const auto* sparks = stage->property("_changeCostumeEffect").value<Sparks*>();
    stage->ShowChangeCostumeEffect();
    StepFor(1s);
    const auto burning = sparks->childItems().size();
    // Repeated calls prolong the effect but add no sparks. Two seconds after the last call it
    // still burns with as many as before, and at 2.6 seconds it is out.
    for (int change = 0; change < 5; ++change)
        stage->ShowChangeCostumeEffect();
    StepFor(2s);
    EXPECT_TRUE(sparks->isVisible());
    EXPECT_EQ(sparks->childItems().size(), burning);
    StepFor(0.6s);
    EXPECT_FALSE(sparks->isVisible());
}

TEST_F(ActorBuilderTest, WhoIsAWholePictureWearsWhatWasChosen)
{
    SlideModel slide;
    slide.character.main = true;
    slide.character.emotion = 2;
    slide.character.imagePath = "slide8";
    const auto show = [&] {
        Build(std::make_shared<SlideModel>(slide));
        BringAll();
        return Dots();
    };
    // Nothing has been chosen yet, so the first costume counts, and emotion 2 of it is glad5. With
    // costume 2 chosen it becomes glad6. Forced clothes put the slide's own picture, slide8,
    // before both.
    EXPECT_EQ(show(), "5");
    slotsService.costumes.emplace().CurrentCostumeId = 2;
    EXPECT_EQ(show(), "6");
    slide.force_clothes = true;
    EXPECT_EQ(show(), "8");
    slide.character.imagePath.clear();
    EXPECT_EQ(show(), "") << "a voice, from an empty stage";

    OpenWardrobe wardrobe;
    const WardrobeActorController dressing(*stage, wardrobe);
    Forget(stage->BuildActor({.IsWardrobe = true}, true));
    BringAll();
    EXPECT_EQ(Dots(), "2") << "nothing selected: what she wears";
    wardrobe.Select(1);
    BringAll();
    EXPECT_EQ(Dots(), "1");
    EXPECT_EQ(Actor()->AnchorMin(), QPointF(0.5, 0));
}

TEST_F(ActorBuilderTest, AWardrobeWhoseFirstPictureFailsShowsTheNextOneAndNobodyElse)
{
    Build(Slide());
    BringAll();
    OpenWardrobe wardrobe;
    const WardrobeActorController dressing(*stage, wardrobe);
    // Finished before anybody asks, so the wardrobe's first request gets the damaged picture
    // straight away.
    late.Bring("calm1", true);
    Forget(stage->BuildActor({.IsWardrobe = true}, false));
    Settle();
    EXPECT_EQ(Dots(), "") << "not whoever spoke on the slide";
    EXPECT_FALSE(stage->HasActor());
    // The failed first build must not leave the stage unusable: the next selection still brings
    // somebody, fully visible.
    wardrobe.Select(2);
    BringAll();
    EXPECT_EQ(Dots(), "2");
    EXPECT_EQ(Actor()->opacity(), 1);
}

} // namespace
