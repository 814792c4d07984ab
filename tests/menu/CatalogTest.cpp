/*
 * Checks how stories are sorted under tags, how the catalogue's list follows the chosen tag and
 * the search, and when pictures are fetched. The fixture makes the screen from QML with its
 * services bound, and the tests hand it cards through Show. What is listed is read back from the
 * model that the screen offers to QML, so the tests see the rows as the interface gets them.
 */
#include "menu/catalogue/CatalogScreen.h"
#include "menu/description/StoryViewService.h"
#include "tests/support/FindItem.h"
#include "tests/ui/ScreenFixture.h"

using namespace testing;

namespace Code {

// The catalogue on its own, with cards made by hand.
struct CatalogTest : ScreenFixture
{
    CatalogService service;
    StoryViewService stories;
    CatalogScreen* screen = nullptr;

    CatalogTest()
    {
        // The tests expect the tag for all stories under its Russian name, so the language is set
        // before the service is constructed.
        localization.ChangeLocale({"ru", {}});
        service.Construct(localization);
        app->BindInstance(service);
        app->BindInstance(stories);
        Behaviour::Link<CatalogScreen>();
        screen = &dynamic_cast<CatalogScreen&>(Make("CatalogScreen { width: 1080; height: 1920 }"));
    }
    static std::shared_ptr<StoryCardData> Card(const QString& name, std::vector<QString> tags = {})
    {
        const auto story = std::make_shared<StoryModel>();
        // The id follows from the name, so a card made again with the same name stands for the
        // same story in a later Show.
        story->id = int(qHash(name) / 2);
        auto card = std::make_shared<StoryCardData>();
        card->StoryModel = story;
        card->StoryName = name;
        card->CardTags = std::move(tags);
        return card;
    }
    // Reads the names row by row through the model's default role, so their order is the order of
    // the list.
    std::vector<std::string> Listed()
    {
        const auto& list = *screen->property("stories").value<QAbstractListModel*>();
        std::vector<std::string> names;
        for (int i = 0; i < list.rowCount(); ++i)
            names.push_back(list.index(i).data().value<QObject*>()->property("name").toString().toStdString());
        return names;
    }
};

TEST_F(CatalogTest, FilesStoriesUnderTagsThatAreWorthAButton)
{
    struct Case
    {
        StoryCards cards;
        std::vector<QString> tags;
    };
    // A tag needs two different stories: y and z have one each in the first case, and x named
    // twice by one card still counts once. In the second case x with three stories precedes y with
    // two, though the first card names y first. The tag for all is there even without cards.
    const Case cases[] = {
        {{Card("a", {"x", "y"}), Card("b", {"x"}), Card("c", {"z"})}, {"Все", "x"}},
        {{Card("a", {"y", "x"}), Card("b", {"x", "y"}), Card("c", {"x"}), Card("d")}, {"Все", "x", "y"}},
        {{Card("a", {"x", "x"})}, {"Все"}},
        {{}, {"Все"}},
    };
    for (const auto& [cards, tags] : cases) {
        std::vector<QString> names;
        for (const auto& tag : service.GetStoryCardsMapped(cards))
            names.push_back(tag.Name);
        EXPECT_EQ(names, tags);
    }
}

TEST_F(CatalogTest, FindsStoriesByPartsOfTheirNames)
{
    screen->Show({Card("Фонарщица", {"x"}), Card("Письма с орбиты", {"x"}), Card("Последний трамвай")});
    // Tag 0 holds all stories, so 1 is x.
    screen->selectTag(1);
    EXPECT_THAT(Listed(), ElementsAre("Фонарщица", "Письма с орбиты"));
    screen->startSearch();
    EXPECT_THAT(Listed(), SizeIs(3)) << "whatever was looked for before";
    screen->search("ПОС");
    EXPECT_THAT(Listed(), ElementsAre("Последний трамвай"));
    // The search for "ПОС" still applies to the new cards, so two of the three are listed. Case
    // doesn't matter.
    screen->Show({Card("Последний трамвай"), Card("Посторонние"), Card("Чайный дом")});
    EXPECT_THAT(Listed(), ElementsAre("Последний трамвай", "Посторонние")) << "a story has changed meanwhile";
    localization.ChangeLocale({"en", {}});
    EXPECT_THAT(Listed(), SizeIs(3)) << "the search has ended";
    screen->startSearch();
    screen->search("ъ");
    EXPECT_THAT(Listed(), IsEmpty());
    // Hiding the screen ends the search, just as a change of language does above.
    screen->SetShown(false);
    EXPECT_THAT(Listed(), SizeIs(3));
}

TEST_F(CatalogTest, OnlyStoriesNearTheWindowHaveTheirPicturesInMemory)
{
    StoryCards cards;
    std::set<int> asked;
    for (int i = 0; i < 100; ++i) {
        cards.push_back(Card(QString::number(i)));
        // Notes which card's picture is asked for and answers at once, so asked holds the cards
        // that wanted a picture since it was last emptied.
        const auto find = [&asked, i] {
            asked.insert(i);
            return Finished(std::optional<QString>("banner"));
        };
        cards.back()->Banner->SetSource(sprites, "banner", find, {});
    }
    const auto show = [&](double place) {
        FindItem(*screen, "stories")->setProperty("contentY", place);
        StepFor(2s);
        // Hands over what was asked for and empties the set, so each call tells only of its own
        // scroll.
        return std::exchange(asked, {});
    };
    screen->Show(cards);
    EXPECT_THAT(show(0), IsEmpty()) << "it has never been opened";
    screen->SetShown(true);
    // The top is visited twice. Its pictures have to be asked for again after the way to 20'000,
    // which shows that they were let go meanwhile.
    for (const auto& [place, first, last] : {std::tuple(0, 1, 4), {20'000, 52, 56}, {0, 1, 4}}) {
        const auto shown = show(place);
        EXPECT_THAT(shown, IsSupersetOf({first, last}));
        EXPECT_LT(shown.size(), 15);
    }
    // Two seconds out of sight aren't enough to drop the pictures, so nothing is asked for on
    // return.
    screen->SetShown(false);
    StepFor(2s);
    screen->SetShown(true);
    EXPECT_THAT(show(0), IsEmpty()) << "they were there a moment ago";
    screen->Show({});
    EXPECT_THAT(show(0), IsEmpty());
}

TEST_F(CatalogTest, KeepsItsTagUnlessItIsGone)
{
    screen->Show({Card("a", {"x"}), Card("b", {"x"}), Card("c")});
    screen->selectTag(1);
    // Now y has three stories and x two. The choice has to follow the tag x itself, for c would be
    // listed too if y had taken its place.
    screen->Show({Card("a", {"y", "x"}), Card("b", {"y", "x"}), Card("c", {"y"}), Card("d")});
    EXPECT_THAT(Listed(), ElementsAre("a", "b"));
    screen->Show({Card("a"), Card("b")});
    EXPECT_THAT(Listed(), ElementsAre("a", "b"));
    // No tag is left, so the choice falls back to the one for all.
    EXPECT_EQ(screen->property("currentTag"), 0);
}

} // namespace Code
