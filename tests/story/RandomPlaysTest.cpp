/*
 * Plays stories on the real screens with random taps, server faults and sudden ends, then reads
 * the same path without a screen and expects the same slides and points. Begin prepares a play,
 * Read drives it frame by frame, and Note writes what was shown into `chapters`, the record that
 * CompareWithReader later follows. CompareBalances needs the running game and its expenses, so it
 * comes before CompareWithReader, which destroys both. Random choices of the play come from
 * `dice`, seeded in Begin, so their order matters for repeating a seed.
 */
#include "core/ILocalizationManager.h"
#include "economy/ICurrencyService.h"
#include "platform/AppLife.h"
#include "platform/Button.h"
#include "platform/CanvasGroup.h"
#include "platform/Picture.h"
#include "platform/Scenes.h"
#include "platform/SettledWithin.h"
#include "reader/StoryReading.h"
#include "save/ISlotsService.h"
#include "server/IAccountService.h"
#include "story/StoryLoadService.h"
#include "story/gameplay/ChapterSteps.h"
#include "story/gameplay/IRelationController.h"
#include "story/gameplay/OpenStory.h"
#include "story/log/StoryChronicleService.h"
#include "story/menu_bar/StoryMenuBar.h"
#include "story/model/ChaptersModelsStorage.h"
#include "story/model/StoriesModelsStorage.h"
#include "story/screen/ILastSlideScreen.h"
#include "story/screen/SlideDisplay.h"
#include "story/widgets/choices/ChooseWidget.h"
#include "story/widgets/items/ItemsChooseWidget.h"
#include "tests/features/conspiracy/CardsWithoutScreen.h"
#include "tests/story/Expenses.h"
#include "tests/support/FindItem.h"
#include "tests/support/GameTest.h"
#include "ui/loading/LoadingScreen.h"
#include "ui/popups/BaseInfoPopupWidget.h"

#include <QMouseEvent>

#include <random>

using namespace Code;
using namespace testing;

namespace {

using Points = std::map<int, int>; // by character

// Takes the services as a parameter because it is asked of both sides, the game with its screens
// and the reader without. Where no relations are known for the chapter, the result is empty.
Points GetPoints(Container& services)
{
    Points points;
    const int chapter = services.Get<OpenStory>().currentChapterId;
    if (const auto* known = services.Get<IRelationController>().GetAllCharactersRelations(chapter))
        for (const auto& [character, relation] : *known)
            points[character] = relation.Points;
    return points;
}

// One step of the recorded path. Note fills in `left` and `choice` only when the following slide
// appears, so the last slide of a record has neither yet.
struct ReadSlide
{
    int id;
    Seconds left{}; // when the next one stood
    int choice = 0; // the answer; 0 when the clock took it, or where there was none
    bool hasStood = false;
};
struct ReadChapter
{
    int id;
    std::vector<ReadSlide> slides;
    Points points; // at its end
};

// Somebody restless with a bad connection and a weak battery: taps anywhere at any frame, opens whatever the menu has,
// changes the language, looks away; any answer of the server may go wrong, and the game may end at any moment.
struct RandomPlaysTest : GameTest
{
    static constexpr Seconds Lost = 5s; // at most, of what was read before the game ended
    static constexpr int Awkward = 999; // the story that follows no rule
    static constexpr auto MenuScene = "Scenes/MainMenuScene";

    std::mt19937 dice;
    int story = 0;
    int firstChapter = 0;
    std::vector<ReadChapter> chapters;
    std::optional<Expenses> expenses;
    int tapped = 0;
    // Runs 0, 2, 1, 0; see LookAround.
    int looksAround = 0; // taps until something of the menu is open
    bool isAway = false;
    bool isBack = false;
    bool isStuck = false;          // for long: only what the story itself offers may lead on
    bool isBeginningAgain = false; // the chapter, which was lost
    bool isAllRead = false;        // when the game ended: the story doesn't open any more
    bool isServerWell = false;     // then nobody may vanish: their pictures come
    Seconds lastSeen{};            // everybody who belongs on the slide
    Seconds broken{};              // when the game ended
    Seconds lastProgress{};
    Seconds pausesUntil{};
    std::ostringstream diary; // of a play that fails

    // Printed at the very end, when the play that failed is the last one: the tests begin no
    // further seed after a failure, and Begin empties the diary for each.
    ~RandomPlaysTest() override
    {
        if (HasFailure())
            std::cerr << diary.str() << '\n';
    }
    std::ostream& Tell() { return diary << '\n' << loop.RealTime().count() << ' '; }
    int Roll(int sides) { return int(dice() % unsigned(sides)); }
    const OpenStory& Story() { return Get<OpenStory>(); }

    void Begin(int seed, int which, int chapter = 0)
    {
        dice.seed(unsigned(seed));
        story = which;
        firstChapter = chapter;
        chapters.clear();
        tapped = looksAround = 0;
        // `isServerWell` is left out on purpose of this list's effect: the test sets it once,
        // before its first play, and it holds for all of them.
        isAway = isBack = isStuck = isBeginningAgain = isAllRead = false;
        // These expenses were made with the server of the play before, so they go before a new
        // game is begun.
        expenses.reset();
        diary = {};
        BeginAnew(which == Awkward ? R"({"ShowHiddenStories": true})" : "{}");
        ChangeRush(); // the menu hears of it
        Play("enter");
        game->Server().Control("balance donuts 1000");
        game->Server().Control("balance coffee 50");
        Wait(SkipChapters(game->Running().Application()));
        // Has to exist before the first tap on a button, since NoteTap and Read use it without
        // asking whether it is there.
        expenses.emplace(game->Server());
        Open();
    }
    // Those before the one to begin with count as read, by somebody who has made no choices.
    Task<> SkipChapters(Container& services)
    {
        auto& saves = services.Get<ISlotsService>();
        co_await saves.PrepareSlot({story, 1});
        Shared<ChapterModel> previous;
        // Relies on chapters coming in ascending order, as it stops at the first that isn't to be
        // skipped. With firstChapter = 203, those numbered below 203 are saved one after the
        // other, each with its predecessor, the first with none. With 0 nothing is saved but the
        // slot is still prepared.
        for (const auto& chapter : *services.Get<ChaptersModelsStorage>().GetStoryChapters(story)) {
            if (chapter->id >= firstChapter)
                co_return;
            co_await saves.SaveNewChapterAsync({story, 1}, chapter, std::exchange(previous, chapter), 0);
            co_await saves.SaveLastChapterAsync({story, 1}, chapter, 0);
        }
    }
    void Open()
    {
        const auto model = Get<StoriesModelsStorage>().GetStoryModelById(story);
        const auto chapter = Get<ChaptersModelsStorage>().GetNextChapter({story, 1});
        Wait(Get<IAccountService>().UpdateAccount());
        auto& road = Get<Scenes>().Current()->Get<StoryLoadService>();
        const auto opening = road.LoadAndOpenStoryScreen(model, {story, 1}, chapter);
        // One opening is awaited throughout. Whenever a minute passes without a result, the faults
        // are ended and the button for another attempt is tapped, so a fault can delay the opening
        // but isn't the reason for it to fail for good.
        for (Wait(SettledWithin(1min, opening)); !opening.IsDone(); Wait(SettledWithin(1min, opening))) {
            game->Server().EndFaults();
            Play("tap StartUp.TryAgain");
        }
        isAllRead = Get<ChaptersModelsStorage>().FindPlace({story, 1}).IsAllRead;
        lastSeen = loop.RealTime();
        // Only an opening that leaves the menu counts as progress. A story that keeps sending its
        // reader back therefore can't reset the clock, and Read gives up on it after its longest
        // wait.
        if (Get<IScenes>().CurrentPath() != MenuScene)
            lastProgress = lastSeen;
    }
    void Break()
    {
        game->Server().EndFaults();
        Tell() << "the game ends";
        // Taken before the game is killed and started again, because GoBackTo measures from this
        // moment how much reading was lost. The time that the new start takes must not count.
        broken = loop.RealTime();
        isBack = true;
        isAway = false;
        game->Kill();
        Play(InMenu);
        Open();
    }

    // Of buttons that lie on each other the uppermost is meant.
    void Tap(QPointF at)
    {
        auto& window = game->Running().Window();
        const auto hit = ItemsAt(*window.contentItem(), at);
        // The first item in the list that would accept the mouse decides. If that isn't a Button,
        // the tap is still sent, but nothing is noted.
        const auto first = std::ranges::find_if(
            hit, [](auto* item) { return item->isEnabled() && item->acceptedMouseButtons() != Qt::NoButton; });
        if (const auto* button = first == hit.end() ? nullptr : qobject_cast<Button*>(*first))
            NoteTap(*button);
        for (const auto type : {QEvent::MouseButtonPress, QEvent::MouseButtonRelease}) {
            // In Qt a release event no longer lists its own button among those held down.
            const auto held = type == QEvent::MouseButtonRelease ? Qt::NoButton : Qt::LeftButton;
            QMouseEvent event(type, at, window.mapToGlobal(at), Qt::LeftButton, held, Qt::NoModifier);
            QCoreApplication::sendEvent(&window, &event);
        }
    }
    void NoteTap(const Button& button)
    {
        int answer = 0;
        // Climbs from the button to the window's root in search of an answer. For any other button
        // `answer` stays 0, while `tapped` keeps the last answer, so closing a popup after
        // answering doesn't lose it.
        for (const auto* item = button.parentItem(); item; item = item->parentItem())
            if (const auto* choice = qobject_cast<const ChooseWidget*>(item))
                tapped = answer = choice->GetChoiceModel().id;
        Tell() << button.objectName().toStdString() << ' ' << button.property("text").toString().toStdString();
        expenses->NoteTap(button, answer);
        if (button.objectName() == "restartChapter") {
            isBeginningAgain = true;
            expenses->NoteChapterBegunAgain();
        }
    }
    // Answers, things, clothes, what popups offer, the way on at a chapter's end, and the way out of whatever is open.
    static void CollectButtons(QQuickItem& within, std::vector<Button*>& buttons, bool isWanted = false)
    {
        // Cuts off the whole branch, so buttons within something hidden or fully transparent are
        // never offered.
        if (!within.isVisible() || within.opacity() == 0)
            return;
        static const QStringList names{"continue", "saveHeroName", "wear", "close", "notNow", "cards", "toCards",
            "closeCards", "restartChapter", "backToMenu", "wayOut", "closeMenu", "size", "RewindPanel", "backToGame"};
        // Once an item is wanted, everything beneath it is too: a button inside an answer needs no
        // listed name of its own.
        isWanted |= qobject_cast<ChooseWidget*>(&within) || qobject_cast<ItemsChooseWidget*>(&within) ||
                    qobject_cast<BaseInfoPopupWidget*>(&within) || names.contains(within.objectName());
        if (auto* button = qobject_cast<Button*>(&within); button && isWanted && button->IsInteractable())
            buttons.push_back(button);
        for (auto* child : within.childItems())
            CollectButtons(*child, buttons, isWanted);
    }
    void TapSomething()
    {
        auto& window = game->Running().Window();
        // A look around that has begun is carried through its remaining taps even when the play
        // gets stuck; only a new one isn't begun then.
        if (looksAround > 0 || (!isStuck && Roll(60) == 0))
            return LookAround();
        std::vector<Button*> buttons;
        CollectButtons(*window.contentItem(), buttons);
        // One time in four the tap goes to the middle of the upper part even though there are
        // buttons, as that is how slides without any are left.
        if (buttons.empty() || Roll(4) == 0)
            return Tap({window.width() / 2., window.height() * 0.3});
        const auto* button = buttons[Roll(int(buttons.size()))];
        // Tap looks for itself what lies uppermost at this point, so a button that is covered
        // passes the tap to whatever covers it.
        Tap(button->mapRectToScene(button->boundingRect()).center());
    }
    // The upper edge, then the menu, then something of its list; or the way out.
    void LookAround()
    {
        const auto* bar = FindItem<StoryMenuBar>(*game->Running().Window().contentItem());
        // Moved on before the bar is looked for. Otherwise a bar that has gone would leave the
        // counter above zero, and TapSomething would come here each time instead of tapping
        // anything else.
        looksAround = (looksAround + 2) % 3;
        if (!bar)
            return;
        auto buttons = bar->property("_buttons").toMap();
        // Taken out of the copy, so that the third tap, which draws from what remains, can't hit
        // the menu button again.
        auto* menu = buttons.take("Menu").value<Button*>();
        const auto* wanted = looksAround == 2   ? FindItem(*bar, "topPanel")
                             : looksAround == 1 ? menu
                                                : buttons.values()[Roll(int(buttons.size()))].value<Button*>();
        Tap(wanted->mapRectToScene(wanted->boundingRect()).center());
    }
    void ChangeLanguage()
    {
        auto& localization = Get<ILocalizationManager>();
        Tell() << "language";
        localization.ChangeLocale({localization.CurrentLocaleCode() == "ru" ? "en" : "ru", {}});
    }
    void LookAway(bool away)
    {
        Tell() << (away ? "looks away" : "looks again");
        isAway = away;
        Get<AppLife>().PauseChanged(away);
    }
    // It is on for a while, or over, for all or for subscribers.
    void ChangeRush()
    {
        // At least half of the draws give 0. A draw of 1 and 450 makes "rush 450", and one time in
        // three " premium" follows.
        const auto command = QString("rush %1%2").arg(Roll(2) * Roll(900)).arg(Roll(3) ? "" : " premium");
        Tell() << command.toStdString();
        game->Server().Control(command);
    }
    void SpoilAnAnswer()
    {
        const auto* kind =
            std::array{"status", "silence", "page", "badjson", "slow", "late", "half", "hangup"}[size_t(Roll(8))];
        const int status = std::array{400, 403, 404, 500, 502, 503}[Roll(6)];
        // Spoils one to three answers, for 1 to 40 seconds. The status is drawn whatever the kind,
        // so each call uses up four rolls.
        game->Server().Fail({.kind = kind, .status = status, .times = 1 + Roll(3), .lasts = Seconds(1 + Roll(40))});
    }

    bool Stands()
    {
        const auto* display = Get<Scenes>().Current()->Find<SlideDisplay>();
        return display && display->IsComplete();
    }
    void ExpectNobodyVanished()
    {
        const auto* display = Get<Scenes>().Current()->Find<SlideDisplay>();
        const auto* figure = FindItem<Picture>(*game->Running().Window().contentItem(), "figure");
        const auto isExpected = [](const SlideCharacterModel& one) {
            return one.main || one.GetBodyPartByLayerOrNull(CharacterLayerEnum::Body);
        };
        // The clock is set back as long as the slide is incomplete, shows nobody, or has its
        // picture. Only ten seconds on end of a complete slide with a missing figure fail. Stands
        // comes first because it also covers a missing display.
        if (!Stands() || !isExpected(display->Current()->character) || !figure->Image().isNull())
            lastSeen = loop.RealTime();
        ASSERT_LT(loop.RealTime() - lastSeen, 10s) << "nobody stands on slide " << Story().CurrentSlideId;
    }
    void Note()
    {
        const int chapter = Story().currentChapterId, slide = Story().CurrentSlideId;
        // Slide 203012 belongs to chapter 203. While the current chapter is already 204 and that
        // slide is still set, recording would put it under the wrong chapter.
        const bool isNextChapterComing = slide / 1000 != chapter; // a slide's number begins with its chapter's
        if (slide == -1 || isNextChapterComing || LoadingScreen::IsCreated())
            return;
        if (chapters.empty() || chapters.back().id != chapter)
            chapters.push_back({chapter, {}, {}});
        auto& [id, slides, points] = chapters.back();
        // Overwritten at each call, so what remains is the state when the chapter was last on
        // show.
        points = GetPoints(game->Running().Application());
        // The flag is cleared only once the first slide is up; the old slide may still stand for
        // some frames after the tap. Then the record of the chapter starts from nothing, and there
        // is no earlier place to go back to.
        if (slide == Story().slides->front()->id && std::exchange(isBeginningAgain, false)) {
            slides.clear();
            isBack = false;
        }
        if (std::exchange(isBack, false) && !slides.empty())
            GoBackTo(slide);
        if (!slides.empty() && slides.back().id == slide) {
            // While this slide is still incomplete, the moment at which the one before was left
            // moves along with the clock. It stays fixed from the first frame on which this one
            // stands.
            if (slides.size() > 1 && !slides.back().hasStood)
                slides.rbegin()[1].left = loop.RealTime();
            slides.back().hasStood |= Stands();
            return;
        }
        if (!slides.empty()) {
            slides.back().left = loop.RealTime();
            slides.back().choice = GetTaken(chapter, slides.back().id);
        }
        Tell() << "slide " << slide;
        slides.push_back({slide});
        // Only a new slide counts as progress here, not taps or popups; Read measures its idle
        // time from this.
        lastProgress = loop.RealTime();
    }
    // Of two that were tapped one after the other, the log knows which one counted; when the game ended at once, there
    // is no such entry.
    int GetTaken(int chapter, int slide)
    {
        const int last = std::exchange(tapped, 0);
        // Searched from the end, as a slide may have been read more than once. In an entry `Slide`
        // is the slide, and with `AllChoiceIds` set, `SlideId` is taken as the answer. Without
        // such an entry the last tapped answer serves, or 0 if there was none since the slide
        // before.
        const auto log = Get<StoryChronicleService>().GetCache(Get<ISlotsService>().GetActiveSlot(story), chapter);
        const auto found =
            std::find_if(log.rbegin(), log.rend(), [=](const auto& step) { return step.Slide == slide; });
        return found != log.rend() && found->AllChoiceIds ? found->SlideId : last;
    }
    // An answer may have counted already, together with the slide that it leads to.
    void GoBackTo(int slide)
    {
        auto& slides = chapters.back().slides;
        const auto found = std::find_if(slides.rbegin(), slides.rend(), [=](auto& one) { return one.id == slide; });
        // Either the slide is new to the record and Note appends it, or it is the last one and
        // nothing was lost. This also makes sure that found.base() below points at a slide.
        if (found == slides.rend() || found == slides.rbegin())
            return;
        // With 1, 2, 3, 4 recorded and the game back on 2, `found` is 2 and found.base() is 3.
        // Slide 2 may have been left at most five seconds before the end, unless 3 is a wardrobe.
        // Then 3 and 4 are dropped, and 2 gets its answer anew when it is left again.
        EXPECT_TRUE(broken - found->left <= Lost || AsksForClothes(found.base()->id))
            << "slide " << slide << " was left long ago";
        slides.erase(found.base(), slides.end());
    }
    // Nobody comes back into a wardrobe, but to the slide before it.
    bool AsksForClothes(int id)
    {
        const auto& slides = *Story().slides;
        const auto found = std::ranges::find_if(slides, [=](const auto& one) { return one && one->id == id; });
        // Where the slide has a character's wardrobe, that one's switch decides and the slide's
        // own isn't asked.
        return found != slides.end() &&
               ((*found)->characterWardrobe ? (*found)->characterWardrobe->wardrobe_on : (*found)->wardrobe_on);
    }
    static const QQuickItem* FindEnd(const QQuickItem& within)
    {
        if (dynamic_cast<const ILastSlideScreen*>(&within))
            return &within;
        for (const auto* child : within.childItems())
            if (const auto* found = FindEnd(*child))
                return found;
        return nullptr;
    }
    bool IsStoryOver()
    {
        if (isAllRead)
            return true;
        // The end screen alone isn't enough: the chapter must have been saved, and no next one be
        // ready. Until then Read goes on tapping.
        const auto* end = FindEnd(*game->Running().Window().contentItem());
        return end && end->property("saving").toInt() == int(ChapterEnd::Save::Done) &&
               end->property("follows").toInt() != int(ChapterEnd::Next::Ready);
    }

    // Counts the last chapter only, so a limit given to Read starts again with each chapter and
    // shrinks when GoBackTo drops slides.
    size_t CountSlides() const { return chapters.empty() ? 0 : chapters.back().slides.size(); }

    // The odds are per frame. Read's frames last 66 ms on average, so one chance in 300 comes
    // about every 20 seconds and one in 2000 about every two minutes.
    void MakeTrouble()
    {
        if (!isAway && Roll(3000) == 0)
            LookAway(true);
        if (Roll(3000) == 0)
            ChangeLanguage();
        if (Roll(800) == 0)
            ChangeRush();
        if (Roll(300) == 0 && !isServerWell)
            SpoilAnAnswer();
        if (Roll(2000) == 0)
            Break();
    }

    // To the story's end, or only the first slides of its first chapter.
    void Read(size_t slides)
    {
        constexpr Seconds untilAllIsWell = 2min, longest = 20min;
        while (!IsStoryOver() && CountSlides() < slides && !HasFailure()) {
            Settle(game->Server());
            QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete); // as between the frames of the game
            loop.Step(Seconds(0.016 + 0.05 * Roll(3)));
            Note();
            expenses->Check();
            if (isServerWell)
                ExpectNobodyVanished();
            const auto idle = loop.RealTime() - lastProgress;
            // After two minutes without a new slide the faults end and no trouble or new look
            // around is added, so the story gets a fair chance to lead on. Only if it still
            // doesn't within twenty minutes in all does the play fail.
            isStuck = idle > untilAllIsWell;
            if (isStuck)
                game->Server().EndFaults();
            ASSERT_LT(idle, longest) << "nothing leads on from slide " << Story().CurrentSlideId;
            if (isAway && Roll(40) == 0)
                LookAway(false);
            if (Roll(200) == 0) // who never pauses never pays
                pausesUntil = loop.RealTime() + 3s;
            if (!isAway && loop.RealTime() > pausesUntil && Roll(6) == 0)
                TapSomething();
            if (!isStuck)
                MakeTrouble();
            if (Get<IScenes>().CurrentPath() == MenuScene)
                Return();
        }
    }
    // The story has sent the reader back to the menu.
    void Return()
    {
        Tell() << "back in the menu";
        broken = loop.RealTime();
        // The story may open on an earlier slide than the last one recorded, just as after a
        // sudden end, so Note has to look for it among those already read.
        isBack = true;
        game->Server().EndFaults();
        Play(InMenu);
        Open();
    }

    // Without being asked to, the game shows what the server has left, once it is heard again.
    void CompareBalances()
    {
        constexpr Seconds longest = 5min;
        game->Server().EndFaults();
        const auto& shown = Get<ICurrencyService>();
        const auto isTrue = [&] {
            expenses->Check();
            const auto& [coffee, donuts, stars] = expenses->Left();
            return shown.softCurrencyProperty() == coffee && shown.hardCurrencyProperty() == donuts &&
                   shown.trophyCurrencyProperty() == stars;
        };
        // Only time passes here, with no taps. The expenses are checked anew on each pass, so the
        // comparison is with what is left at that moment.
        for (const auto end = loop.RealTime() + longest; !isTrue(); loop.Step()) {
            ASSERT_LT(loop.RealTime(), end) << "the game shows " << shown.hardCurrencyProperty().Value()
                                            << " donuts, but the player has " << expenses->Left().donuts;
            Settle(game->Server());
        }
    }

    static bool LooksAtClothes(const SlideModel& slide)
    {
        const auto looks = [](const SlideConditionModel& condition) { return !condition.Costumes.empty(); };
        return std::ranges::any_of(
            slide.childs, [&](const ChildModel& child) { return std::ranges::any_of(child.conditions, looks); });
    }
    void CompareWithReader(bool isWhole)
    {
        // Expenses hold on to the game's server, so they go first. After this the play can't be
        // continued, only begun anew.
        expenses.reset();
        game.reset();
        GameServer server({.content = qEnvironmentVariable("LAMPLIGHT_CONTENT")});
        StoryReading reading({.addresses = {server.Url(), {}, {}, {}, {server.ContentUrl()}},
            .preferences = {},
            .settings = {.ShowHiddenStories = true}});
        Await(reading.Enter(), server);
        server.Control("balance donuts 1000");
        const auto stories = reading.GetStoriesWithChapters();
        const auto model = std::ranges::find(stories, story, [](const auto& one) { return one->id; });
        auto& services = reading.Services();
        // The same chapters count as read as in the game, so both sides start at the same place.
        Await(SkipChapters(services), server);
        ASSERT_TRUE(Await(reading.Open(*model), server));
        const auto config = ConspiracyConfig::Read(AdminPanelDeploy::Prod);
        ConspiracyService cards;
        cards.Construct(config, reading.Story(), services.Get<IRelationController>(), services.Get<ISlotsService>(),
            services.Get<ChapterSteps>());
        for (const auto& chapter : chapters) {
            SCOPED_TRACE(chapter.id);
            bool dependsOnClothes = false; // those of the reader are others
            // The last slide of the record has no successor to steer by and is left out.
            for (size_t i = 0; i + 1 < chapter.slides.size(); ++i) {
                // Conditions on clothes may lead this reader elsewhere than the player. If the
                // slide after such a condition differs, the rest of the path can't be compared,
                // and the test ends here without a failure.
                if (dependsOnClothes && reading.Chapter().Slide().id != chapter.slides[i].id)
                    return;
                dependsOnClothes = LooksAtClothes(reading.Chapter().Slide());
                ASSERT_EQ(reading.Chapter().Slide().id, chapter.slides[i].id);
                Leave(reading.Chapter(), chapter.slides[i].choice, chapter.slides[i + 1].id, server);
                ASSERT_TRUE(PlayCards(cards, chapter.slides[i + 1].id));
            }
            // In a whole play the last recorded slide must also be the chapter's last: there is
            // nothing to go on to.
            if (isWhole)
                ASSERT_FALSE(Await(reading.Chapter().GoOn(), server));
            EXPECT_EQ(GetPoints(reading.Services()), chapter.points);
            if (&chapter != &chapters.back())
                ASSERT_TRUE(Await(reading.OpenNext(), server));
        }
    }
    static void Leave(ChapterReader& reader, int choice, int next, GameServer& server)
    {
        const auto slide = reader.Slide();
        // Finds the way by where it led, since the recorded answer may be 0. Things come first,
        // then the very answer that was recorded, then any answer that leads to `next`; if none
        // does, the reader simply goes on.
        for (const auto& item : slide.items_choices)
            if (item.Slide == next)
                return void(Await(reader.Choose(item), server));
        const auto choices = reader.GetChoices();
        auto made =
            std::ranges::find_if(choices, [&](const auto& one) { return one.id == choice && one.slide == next; });
        if (made == choices.end())
            made = std::ranges::find(choices, next, &ChoiceModel::slide);
        if (made != choices.end())
            Await(reader.Choose(*made), server);
        else
            Await(reader.GoOn(), server);
    }
};

} // namespace

// A few slides, or RANDOM_PLAYS whole stories.
TEST_F(RandomPlaysTest, GoAsForTheReaderWithoutAScreen)
{
    const int plays = qEnvironmentVariableIntValue("RANDOM_PLAYS");
    const int first = qEnvironmentVariableIntValue("RANDOM_SEED");
    // Without the variables both numbers are 0, which makes one play with seed 0.
    for (int seed = first; seed < first + std::max(1, plays) && !HasFailure(); ++seed) {
        SCOPED_TRACE(seed);
        // Seeds 0, 1 and 2 play stories 1, 2 and 4, then it starts over, so three seeds in a row
        // cover all three.
        Begin(seed, std::array{1, 2, 4}[size_t(seed) % 3]);
        Read(plays > 0 ? SIZE_MAX : 12);
        // A failed play isn't compared any further, as its record may break off anywhere.
        if (!HasFailure())
            CompareBalances();
        if (!HasFailure())
            CompareWithReader(plays > 0);
    }
}

// Whatever a writer forgets or overdoes. AWKWARD_PLAYS=500 AWKWARD_SEED=1 play others.
TEST_F(RandomPlaysTest, AStoryThatFollowsNoRuleLocksNobodyInAndHidesNobody)
{
    const int plays = qEnvironmentVariableIntValue("AWKWARD_PLAYS");
    const int first = qEnvironmentVariableIntValue("AWKWARD_SEED");
    // Keeps SpoilAnAnswer out of these plays, so that a missing figure can't be blamed on a fault;
    // the game still ends suddenly and the language still changes.
    isServerWell = true;
    for (int seed = first; seed < first + std::max(1, plays) && !HasFailure(); ++seed) {
        SCOPED_TRACE(seed);
        Begin(seed, Awkward);
        Read(SIZE_MAX);
        if (!HasFailure())
            CompareBalances();
        if (!HasFailure())
            CompareWithReader(true);
    }
}

// The chapter with the card game: a few slides, or as a whole CARD_PLAYS times.
TEST_F(RandomPlaysTest, TheCardsNeitherLockTheStoryNorLoseAPoint)
{
    const int plays = qEnvironmentVariableIntValue("CARD_PLAYS");
    const int first = qEnvironmentVariableIntValue("CARD_SEED");
    for (int seed = first; seed < first + std::max(1, plays) && !HasFailure(); ++seed) {
        SCOPED_TRACE(seed);
        // The chapters of story 2 before 203 are saved as read, without choices, and reading
        // starts at the card game.
        Begin(seed, 2, 203);
        Read(plays > 0 ? SIZE_MAX : 16);
        if (!HasFailure())
            CompareBalances();
        if (!HasFailure())
            CompareWithReader(plays > 0);
    }
}
