/*
 * Random walks through the story files in the sample data folder, to prove that no path gets stuck
 * and that no condition is idle. The constructor wires the real reading services to fakes and
 * loads stories, chapters and slides once. Each reading then resets the player's state, shuffles
 * the stories and goes through their chapters slide by slide, dressing and choosing at random. On
 * every slide the conditions in reach are evaluated against the current state and their results
 * collected. That collection outlives the single readings, so the final check for conditions with
 * only one result needs many of them.
 */
#include "characters/CharacterModel.h"
#include "characters/LookItems.h"
#include "platform/WaitUntilIdle.h"
#include "reader/ChapterReader.h"
#include "story/gameplay/ChoicesService.h"
#include "story/gameplay/LostPlace.h"
#include "story/gameplay/LostThings.h"
#include "story/gameplay/NavigationSlidesService.h"
#include "story/model/ChapterContents.h"
#include "story/model/LayerSelection.h"
#include "tests/features/conspiracy/CardsWithoutScreen.h"
#include "tests/story/FakeContent.h"
#include "tests/story/FakePurchases.h"
#include "tests/story/StoryRules.h"
#include "tests/support/FakeCurrency.h"
#include "wardrobe/items/WardrobeKinds.h"

#include <random>

using namespace Code;
using namespace testing;

namespace {

// Which outcomes of each condition have been seen.
class Outcomes
{
public:
    // The evaluation is passed as a callable because it is skipped once both outcomes are known,
    // which keeps thousands of readings affordable. It runs inside this call or not at all, so it
    // may capture locals by reference.
    template <class Evaluate>
    void Note(const QString& condition, const Evaluate& evaluate)
    {
        auto& [passed, failed] = _seen[condition];
        if (!passed || !failed)
            (evaluate() ? passed : failed) = true;
    }
    QStringList OneSided() const
    {
        QStringList conditions;
        // Note sets one of the two flags as soon as it creates an entry, so an entry without a
        // pass must have failed, and one of the two messages fits.
        for (const auto& [condition, seen] : _seen)
            if (!seen.first || !seen.second)
                conditions << condition + (seen.first ? " always passes" : " never passes");
        return conditions;
    }

private:
    std::map<QString, std::pair<bool, bool>> _seen;
};

// Reads all stories of the sample content again and again, at random: choices, clothes, the order of the stories.
struct SampleChaptersTest : StoryRulesTest, FakePurchases
{
    FakeRequests requests;
    FakeAddresses addresses;
    FakeMedia media;
    FileDeliveryAssetBundles bundles;
    StoriesDtoService storiesDto;
    SlidesModelService slidesModels;
    NavigationSlidesService navigation;
    ChoicesService choices;
    ChapterProgressTracker progress;
    // A payment ends at once with a default result, so no reading waits for one.
    struct : IPaymentService
    {
        Task<Payment> Pay(Purchase, std::stop_token) override { return Finished(Payment()); }
    } payments;
    ChapterSteps steps;
    FakeGameplay gameplay;
    FakeCurrency balances;
    LostThings lostThings;
    AppSettingsConfig settings;
    ChaptersModelsStorage chaptersStorage;
    ChapterContents contents;
    LostPlace lostPlace;
    ChapterReader reader;
    const ConspiracyConfig cardsConfig = ConspiracyConfig::Read(AdminPanelDeploy::Prod);
    ConspiracyService cards;
    // The fixed seed repeats the same sequence of numbers in each run. One more or one less draw
    // anywhere shifts all the later picks.
    std::mt19937 random{1};
    Outcomes outcomes;
    // Kept from one reading to the next: a layer found once is judged from the first slide of its
    // chapter in later readings.
    std::map<int, std::map<QString, std::vector<ConditionModel>>> layers; // by chapter
    struct Chapter
    {
        Shared<ChapterModel> model;
        std::shared_ptr<Slides> slides;
    };
    std::vector<std::pair<Shared<StoryModel>, std::vector<Chapter>>> sample;
    std::map<int, std::pair<int, int>> marks;           // which an appearance gives, and its points
    std::vector<int> costumes, hairStyles, accessories; // of the hero who can be dressed

    template <class T>
    T ReadFile(const QString& name)
    {
        QFile file(QString(SOURCE_FOLDER "/devserver/content/api/Data/") + name);
        // A fatal assertion returns nothing from its function, so it can't be used here, where a
        // value is returned.
        EXPECT_TRUE(file.open(QFile::ReadOnly)) << name.toStdString();
        return *Json::Read<T>(file.readAll());
    }

    // The services hold on to each other, so all are constructed before the first slides are
    // loaded. Nothing here is loaded again later; readings change only the state in the services
    // and the order of the sample.
    SampleChaptersTest()
    {
        slotsService.relations = &relations;
        storiesDto.Construct(addresses, requests);
        slidesModels.Construct(storiesDto, media, media, bundles, stories, media);
        navigation.Construct(open, slotsService, slotsService, relations, nullptr, nullptr);
        choices.Construct(open, *this, relations);
        steps.Construct(open, slotsService, relations, stats, *this, payments, nullptr);
        lostThings.Construct(open, *this, balances, stats, relations);
        contents.Construct(settings, addresses, requests, chaptersStorage, slotsService, localization, nullptr);
        lostPlace.Construct(open, slotsService, relations, navigation, steps, lostThings, contents, nullptr, nullptr);
        reader.Construct(gameplay, open, slotsService, navigation, choices, progress, steps, lostPlace, lostThings);
        cards.Construct(cardsConfig, open, relations, slotsService, steps);

        // Only looks with a stat get an entry. Look 12 with stat 7 and value 2 becomes marks[12] =
        // {7, 2}, and PutOn with id 12 then calls SetPoints(7, 2, chapter).
        for (const auto& look : ReadFile<std::vector<AppearanceDto>>("Appearance/1.json"))
            if (look.has_stat)
                marks[look.id] = {look.stat_id.value_or(0), look.stat_value};
        const auto hero = ReadFile<std::vector<CharacterDto>>("Characters/1.json").front();
        costumes = hero.costumes;
        hairStyles = hero.hairstyles;
        for (const auto& piece : ReadFile<std::vector<AccessoryDto>>("Accessories/1.json"))
            if (piece.character == hero.id)
                accessories.push_back(piece.id);
        Stories catalogue;
        for (const auto& record : ReadFile<std::vector<StoryDto>>("Stories.json")) {
            if (!record.enabled)
                continue; // it is there to break the rules
            const auto story = MakeStory(record.id);
            story->isCompositeWardrobe = record.new_wardrobe;
            // Without this the optional would stay unset for a story that has no stats; it has to
            // hold an empty list instead.
            story->stats.emplace();
            for (const auto& stat : record.stats.value_or(std::vector<StatDto>()))
                story->stats->emplace_back(stat, "");
            catalogue.push_back(story);
        }
        // Comes before the slides are loaded below, because slidesModels was constructed with
        // these stories.
        stories.SetStoriesModels(catalogue);
        const auto chapters = ReadFile<OrderedMap<int, std::vector<ChapterDto>>>("ChaptersAll.json");
        for (const auto& story : catalogue) {
            // The reference is good only until the next emplace_back, which may move the elements.
            // A story without chapters stays in the sample with an empty list.
            auto& read = sample.emplace_back(story, std::vector<Chapter>()).second;
            if (chapters.contains(story->id))
                for (const auto& record : chapters.at(story->id))
                    read.push_back({std::make_shared<ChapterModel>(record, nullptr), LoadSlides(story->id, record.id)});
        }
    }
    std::shared_ptr<Slides> LoadSlides(int storyId, int chapterId)
    {
        QFile file(QString(SOURCE_FOLDER "/devserver/content/api/Data/Slides/%1.json").arg(chapterId));
        EXPECT_TRUE(file.open(QFile::ReadOnly));
        // The answer has to be in place before the request is made, and its key must match the
        // requested address, including the locale that is passed to GetSlidesModels below.
        requests.Answers[QString("Data/Slides/%1?locale=ru").arg(chapterId)] = {{200, file.readAll()}};
        const auto task =
            slidesModels.GetSlidesModels({storyId, chapterId, ContentDelivery::Server, "ru"}, 0, -1, {}, true);
        // The task finishes on this thread's loop, so the loop has to be stepped by hand until it
        // is done.
        while (!task.IsDone()) {
            WaitUntilIdle();
            loop.Step();
        }
        return task.Result();
    }

    template <class T>
    const T& Any(const std::vector<T>& list)
    {
        // The list must not be empty, or this divides by zero.
        return list[random() % list.size()];
    }

    // Tests each condition of an edge by itself: a probe slide gets a single child with a single
    // condition, and navigation either finds a way on or returns null. Judged together, one
    // failing condition would hide the results of the others. The key names the edge, so the first
    // listed condition from slide 101 to slide 205 is "101 to 205 0".
    void NoteConditions(const SlideModel& slide)
    {
        const auto name = QString::number(slide.id);
        const auto noteEdge = [&](const QString& what, const ChildModel& child) {
            outcomes.Note(name + what, [&] {
                SlideModel probe;
                probe.childs = {child};
                return navigation.CalcNextSlide(probe) != nullptr;
            });
        };
        for (const auto& child : slide.childs) {
            const auto to = QString(" to %1 ").arg(child.id);
            ChildModel single;
            // The single condition is noted only where the list is empty. The comma keeps both
            // expressions under the if.
            if (child.condition && child.conditions.empty())
                single.condition = child.condition, noteEdge(to, single);
            // The reset matters, since a condition left over from the step before would be judged
            // along with this one.
            for (size_t i = 0; i < child.conditions.size(); ++i)
                single = {}, single.conditions = {child.conditions[i]}, noteEdge(to + QString::number(i), single);
            for (const auto& condition : child.twoRelationsConditions)
                single = {}, single.twoRelationsConditions = {condition}, noteEdge(to + "two", single);
            for (const auto& condition : child.otherStoriesConditions)
                single = {}, single.otherStoriesConditions = {condition}, noteEdge(to + "other story", single);
        }
        for (const auto& choice : slide.choices) {
            // A choice without conditions would always pass and end up among the one-sided ones.
            if (choice.conditions.empty() && choice.characterConditions.empty())
                continue;
            // Unlike those of an edge, the conditions of a choice are judged together: the probe
            // offers this choice alone, and it is either valid or not.
            outcomes.Note(QString("%1 choice %2").arg(name).arg(choice.id), [&] {
                SlideModel probe;
                probe.choices = {choice};
                return !choices.GetValidChoices(probe)->empty();
            });
        }
    }

    // A layer is drawn the same way on many slides of a chapter. What is only seen close is there on its own slides
    // alone, and its condition fails on the others.
    void NoteLayers()
    {
        for (const auto& [name, conditions] : layers[open.currentChapterId])
            outcomes.Note(QString("chapter %1, layer %2").arg(open.currentChapterId).arg(name), [&] {
                return SlideGroupModelExtensions::AreConditionsPassed(conditions, relations, open.currentChapterId);
            });
    }
    // Groups and layers can both carry conditions, and groups nest, hence the recursion. A node
    // found later under the same name in a chapter replaces the conditions kept for it.
    void FindLayers(const std::vector<SlideGroupModel>& groups)
    {
        const auto note = [this](const ISlideNode& node) {
            if (!node.Conditions.empty())
                layers[open.currentChapterId][node.Name] = node.Conditions;
        };
        for (const auto& group : groups) {
            note(group);
            for (const auto& layer : group.Layers)
                note(*layer);
            FindLayers(group.Subgroups);
        }
    }

    // Clothes can carry points, so storing the id is only half of it: later conditions may depend
    // on the points too.
    void PutOn(const WardrobeKind& kind, int person, int id)
    {
        kind.Store(slotsService, open.Slot(), person, {.CurrentId = id});
        if (const auto given = marks.find(id); given != marks.end())
            SetPoints(given->second.first, given->second.second, open.currentChapterId);
    }
    void PutOnSomething(const SlideModel& slide)
    {
        const auto& asked = slide.characterWardrobe;
        // A slide is a wardrobe offer itself, for person 0, unless it asks to dress another
        // character. The cast gives both branches a common base type, so this refers to the model
        // and copies nothing.
        const auto& offer = asked ? static_cast<const WardrobeChoiceModel&>(*asked) : slide;
        // Covers the tabs numbered from 0 up to and including Makeup. A tab added after it would
        // not be dressed here.
        for (int tab = 0; tab <= int(WardrobeButtonType::Makeup); ++tab) {
            const auto& kind = WardrobeKind::Get(WardrobeButtonType(tab), open.currentStoryModel->isCompositeWardrobe);
            // Offered is a pointer to the member that lists the ids of this kind. An empty list
            // leaves what is worn as it is, and keeps Any from getting nothing to pick from.
            if (const auto& ids = offer.*kind.Offered; !ids.empty())
                PutOn(kind, asked ? asked->id : 0, Any(ids));
        }
    }

    // It was bought, in the shop or in an earlier reading.
    void ComeInSomethingElse()
    {
        if (random() % 2)
            PutOn(WardrobeKind::Get(WardrobeButtonType::Costumes, true), 0, Any(costumes));
        if (random() % 2)
            PutOn(WardrobeKind::Get(WardrobeButtonType::Hairs, true), 0, Any(hairStyles));
        if (random() % 2)
            PutOn(WardrobeKind::Get(WardrobeButtonType::Accessories, true), 0, Any(accessories));
    }

    // One step as a player would do it at random.
    bool Step()
    {
        const auto& slide = reader.Slide();
        // Sometimes the player closes the wardrobe as she opened it.
        if (slide.AsksForClothes() && random() % 3)
            PutOnSomething(slide);
        // After dressing, so that conditions see the new clothes and points, and before the step,
        // which moves the reader on. Layers must be found before they are noted.
        NoteConditions(slide);
        FindLayers(slide.backgroundGroups);
        NoteLayers();
        if (slide.HasItemsChoices()) {
            // Picks anew after each attempt that doesn't end as owned, so the step is finished
            // only with a choice that was really made.
            while (reader.Choose(Any(slide.items_choices)).Result().Result != PaymentResult::Owned) {
            }
            return true;
        }
        if (const auto offered = reader.GetChoices(); !offered.empty()) {
            while (reader.Choose(Any(offered)).Result().Result != PaymentResult::Owned) {
            }
            return true;
        }
        return reader.GoOn().Result();
    }

    void ReadChapter(int storyId, const Chapter& chapter)
    {
        SCOPED_TRACE("chapter " + std::to_string(chapter.model->id));
        SetChapter(open, chapter.model);
        open.slides = chapter.slides;
        slotsService.savedSlide = -1;
        reader.Begin().Result();
        for (size_t steps = 0;; ++steps) {
            // A path that visits no slide twice can't be longer than the chapter. With 10 slides,
            // steps 0 to 10 are let through and step 11 fails.
            ASSERT_LE(steps, chapter.slides->size()) << "goes in circles";
            if (!PlayCards(cards, reader.Slide().id))
                return; // the chapter is lost
            // Taken before the step, which changes the reader's slide. Staying on the same slide
            // is accepted only if the slide lists its own id among its children.
            const int before = reader.Slide().id;
            const bool isSaidSo =
                std::ranges::find(reader.Slide().childs, before, &ChildModel::id) != reader.Slide().childs.end();
            if (!Step())
                break;
            ASSERT_TRUE(reader.Slide().id != before || isSaidSo) << "slide " << before << " comes twice";
        }
        // The reader refused to go on, which is right only on a last slide; anywhere else it is a
        // dead end.
        ASSERT_TRUE(reader.Slide().IsLastSlide());
        // Reached only by a chapter read to its end. A lost one is not entered, yet the next
        // chapter is still read.
        slotsService.chapters[storyId].push_back(chapter.model->id);
    }

    void ReadEverything()
    {
        // The services are shared by all readings, so what one reading left behind must go. The
        // outcomes and the layers are kept on purpose, as they add up over the readings.
        slotsService.chapters.clear();
        slotsService.costumes.reset();
        slotsService.hairStyles.reset();
        slotsService.appearances.reset();
        slotsService.accessories.reset();
        slotsService.friendsCostumes.reset();
        slotsService.friendsAccessories.reset();
        relations.LoadRelationProgress(std::vector<StoryProgressModel>(), {}, {}).Result();
        // Conditions on other stories depend on what was read before, so a fixed order would show
        // only one of their outcomes.
        std::ranges::shuffle(sample, random);
        for (const auto& [story, chapters] : sample) {
            open.currentStoryModel = story;
            for (size_t i = 0; i < chapters.size(); ++i) {
                // The first chapter of a story has no predecessor to take its progress from.
                if (i > 0)
                    relations.CopyRelationProgress(open.Slot(), chapters[i].model, chapters[i - 1].model);
                if (story->isCompositeWardrobe)
                    ComeInSomethingElse();
                ReadChapter(story->id, chapters[i]);
                // A fatal assertion leaves only ReadChapter, so each caller has to check for it
                // and stop as well.
                if (HasFatalFailure())
                    return;
            }
        }
    }
};

// The full number of readings takes a while: SAMPLE_READINGS=2000.
TEST_F(SampleChaptersTest, EveryWayLeadsToTheEndAndEveryConditionMatters)
{
    // An unset variable counts as 0, so 100 is the least: 50 still gives 100 readings, 2000 gives
    // 2000.
    const int readings = std::max(100, qEnvironmentVariableIntValue("SAMPLE_READINGS"));
    for (int i = 0; i < readings && !HasFatalFailure(); ++i)
        ReadEverything();
    // Rare outcomes need many readings. If a fatal failure ended the loop early, conditions may be
    // listed here merely because too little was read, so look at that failure first.
    EXPECT_EQ(outcomes.OneSided(), QStringList());
    EXPECT_THAT(errors, IsEmpty());
}

} // namespace
