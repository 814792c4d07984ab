/*
 * Checks the glossary from the lists the server sends up to the strip of articles on the screen.
 * The first test uses the list service alone, with scripted answers and a clock moved by hand. The
 * others play a game into a chapter, open the glossary from there, and read the strip's Qt
 * properties while scripts and loop steps let frames pass.
 */
#include "features/glossary/GlossaryArticleSelector.h"
#include "features/glossary/GlossaryDtoService.h"
#include "tests/support/FakeServer.h"
#include "tests/support/FindItem.h"
#include "tests/support/GameTest.h"
#include "tests/ui/FakeSprites.h"

using namespace testing;

namespace Code {

TEST(GlossaryDtoServiceTest, OnlyRealListsAreKept)
{
    FrameLoop loop;
    FakeRequests requests;
    FakeAddresses addresses;
    GlossaryDtoService service;
    service.Construct(addresses, requests);
    const auto get = [&](const char* locale) { return service.GetArticlesFromCache(1, locale, {}).Result(); };

    // The answers are given in turn. A failed, cut or empty one isn't kept, so each of the first
    // three looks asks again and the fourth gets the list.
    requests.Answers["GlossaryArticles/1?locale=ru"] = {
        {502}, {200, "[{\"id\": 1, "}, {200, ""}, {200, "[{\"id\": 7}]"}};
    for (int failure = 0; failure < 3; ++failure)
        EXPECT_FALSE(get("ru"));
    const auto articles = get("ru");
    ASSERT_TRUE(articles);
    EXPECT_EQ(articles->front().id, 7);
    for (int look = 0; look < 3; ++look) { // each look keeps it for another five minutes
        loop.MoveClock(4min);
        EXPECT_EQ(get("ru"), articles);
    }
    EXPECT_EQ(requests.Asked.size(), 4);
    // The three looks above span 12 minutes without a new request, as each was within five minutes
    // of the last. Six minutes without a look are too long, and the list is asked for again.
    loop.MoveClock(6min);
    get("ru");
    EXPECT_EQ(requests.Asked.size(), 5);

    requests.Answers["GlossaryArticles/1?locale=en"] = {{200, R"([{"id": 7, "title": "", "text": "fire"}])"}};
    requests.Answers["GlossaryArticles/1?locale=ru"] = {{200, R"([{"id": 7, "title": "Бал", "text": "огонь"}])"}};
    EXPECT_EQ(get("en")->front().title, "Бал") << "as it was written, where the translation is empty";
    EXPECT_EQ(get("en")->front().text, "fire");
}

struct GlossaryTest : GameTest
{
    GlossaryTest()
    {
        // EXPECT, because the fatal assertions of gtest can't be used in a constructor.
        EXPECT_TRUE(Play(ComeIn + "tap Все истории\ntap Фонарщица\ntap play\ntap beginChapter\nsee phrase\nwait 3\n"));
    }
    static inline const QString OpenIt = "tap topPanel\ntap menu\ntap Словарь\nsee GlossaryWidget\n";
};

TEST_F(GlossaryTest, TheStripFollowsTheFingerAndComesToRest)
{
    ASSERT_TRUE(Play(OpenIt + "tap Обычаи\nsee Бал Первого Огня\n"));
    auto* const strip = FindItem<GlossaryArticleSelector>(*game->Running().Window().contentItem());
    ASSERT_TRUE(strip);
    const auto current = [strip] { return strip->property("current").toInt(); };
    const auto position = [strip] { return strip->property("position").toDouble(); };
    EXPECT_EQ(strip->property("items").toList().size(), 4) << "the closed one isn't shown";

    std::vector<int> chosen;
    const auto connection =
        QObject::connect(strip, &GlossaryArticleSelector::selected, [&] { chosen.push_back(current()); });
    std::vector<double> places;
    const auto watch = loop.LateUpdating.Subscribe([&] { places.push_back(position()); });
    // An article is about 220 wide, so this drag passes one and rests on the next: 1 and then 2
    // are selected.
    ASSERT_TRUE(Play("drag articles -440 0 1.5\n"));
    EXPECT_THAT(chosen, ElementsAre(1, 2));
    // Only the frames after the finger has let go count for the way it comes to rest.
    places.clear();
    ASSERT_TRUE(Play("wait 3\n"));
    QObject::disconnect(connection);
    EXPECT_EQ(current(), 2);
    // The position is the middle of the current article as a part of the strip: (2 + 0.5) / 4 =
    // 0.625.
    EXPECT_NEAR(position(), 2.5 / 4, 1e-3);
    const auto [least, most] = std::ranges::minmax(places);
    // Coming from one side, the strip has its least or its greatest place at the goal. If it swung
    // past, both would lie away from it.
    EXPECT_LT(std::min(std::abs(least - 0.625), std::abs(most - 0.625)), 0.01) << "it doesn't swing";

    ASSERT_TRUE(Play("drag articles 220 0 1.5\n"));
    // One frame of two seconds must land on the goal, (1 + 0.5) / 4, and not be thrown beyond it.
    loop.Step(2s); // a device that is busy with something else
    EXPECT_NEAR(position(), 1.5 / 4, 1e-3);
}

TEST_F(GlossaryTest, OfManyArticlesThoseNearTheScreenHaveTheirPictures)
{
    ASSERT_TRUE(Play(OpenIt + "tap Обычаи\nsee Бал Первого Огня\n"));
    auto* const strip = FindItem<GlossaryArticleSelector>(*game->Running().Window().contentItem());
    ASSERT_TRUE(strip);
    // Static, so that it outlives the articles, which the strip may still hold when the test body
    // ends.
    static FakeSprites sprites;
    GlossaryArticles articles;
    for (int id = 0; id < 100; ++id)
        articles.push_back(std::make_shared<GlossaryArticleSelectorItem>(
            GlossaryArticleDto{.id = id, .title = "Article", .image = "/a"}, sprites));
    strip->SetArticles(articles);
    const auto pictured = [&] {
        std::vector<int> ids;
        for (const auto& article : articles)
            if (!article->property("image").value<QImage>().isNull())
                ids.push_back(article->Article().id);
        return ids;
    };
    ASSERT_TRUE(Play("wait 1\n"));
    EXPECT_THAT(pictured(), AllOf(Contains(0), Contains(3), Each(Lt(15))));
    strip->select(50);
    ASSERT_TRUE(Play("wait 3\n"));
    // The pictures around the first articles have been let go by now; only those near number 50
    // are held.
    EXPECT_THAT(pictured(), AllOf(Contains(47), Contains(50), Contains(53), Each(AllOf(Gt(35), Lt(65)))));
    ASSERT_TRUE(Play("tap wayOut\nwait 1\ntap Обычаи\nsee Бал Первого Огня\n"));
    // The vector still keeps the articles themselves, so it is their pictures that are gone.
    EXPECT_THAT(pictured(), IsEmpty());
}

TEST_F(GlossaryTest, ASilentServerIsToldAndWaitedFor)
{
    for (const QString fault : {"silence", "badjson", "500"}) {
        SCOPED_TRACE(fault.toStdString());
        // The page is left and opened again under the same fault. After that the articles must
        // come without another opening.
        ASSERT_TRUE(Play("server fault GlossaryArticles " + fault + " times 0\n" + OpenIt +
                         "see Словарь не открылся: сервер молчит. Как только он ответит, страницы появятся сами.\n"));
        ASSERT_TRUE(Play("tap wayOut\ngone GlossaryWidget\n" + OpenIt +
                         "server faults off\ntap Город\n"
                         "see Веретень\ntap wayOut\ngone Веретень\ntap wayOut\ngone GlossaryWidget\n"));
        // A list is kept for five minutes. Without this the next fault would meet the kept list
        // instead of a request.
        loop.MoveClock(6min);
    }
}

} // namespace Code
