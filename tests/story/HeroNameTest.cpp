/*
 * These scripts play the running game to find out where a typed hero name turns up: in an answer,
 * in a meter and in the save. The first two tests write content of their own with "&&" where the
 * name belongs, and hand its path to the game through LAMPLIGHT_CONTENT, which has to be set
 * before BeginAnew(). The last one compares what the field holds with what OpenStory keeps after
 * saving.
 */
#include "story/gameplay/OpenStory.h"
#include "story/widgets/choices/ChooseWidget.h"
#include "tests/builder/BuilderFixture.h"
#include "tests/support/FindItem.h"
#include "tests/support/GameTest.h"

namespace Code {

using HeroNameTest = GameTest;

// Also who comes back to it, and who reads on in another language meanwhile.
TEST_F(HeroNameTest, ASlidesAnswersWaitUntilItIsSavedThenSayItAndTheirClockBegins)
{
    const OwnContent content;
    content.Change("Slides/101", [](Json::Value& slide) {
        // The other slides stay as they are. This one gets a clock of 4, short enough for the
        // waits below to outlast it.
        if (slide["id"].Int() == 101007)
            slide.Set("can_rename", true).Set("timer", 4).Edit("choices").EditItems()[0].Set("text", "&&, by the book");
    });
    qputenv("LAMPLIGHT_CONTENT", content.Path().toUtf8());
    BeginAnew();
    // Unset at once, so that a game begun later in this process doesn't inherit the path.
    qunsetenv("LAMPLIGHT_CONTENT");
    ASSERT_TRUE(Play(ComeIn + "tap Все истории\ntap Фонарщица\ntap play\ntap beginChapter\nsee phrase\nslide 101007"));
    const auto answer = [this] { return FindItem<ChooseWidget>(*game->Running().Window().contentItem()); };
    const std::pair<const char*, const char*> evenings[] = {{"ru", "Anna"}, {"en", "Maria"}};
    for (const auto& [language, name] : evenings) {
        // A wait of 6 is longer than the slide's 4. If the clock ran while the name is asked for,
        // the slide would have moved on and heroName would be gone.
        ASSERT_TRUE(Play(QString("see heroName\nlanguage %1\nwait 6\nsee heroName").arg(language)));
        EXPECT_FALSE(answer());
        ASSERT_TRUE(Play(QString("type %1\ntap saveHeroName\ngone heroName\nsee %1, by the book").arg(name)));
        EXPECT_EQ(Get<OpenStory>().CurrentSlideId, 101007);
        Wait(WaitUntil([&] { return Get<OpenStory>().CurrentSlideId != 101007; }, {})); // its time is up
        // Back to the same slide, so that the second round asks again, now in English and with a
        // name already saved.
        ASSERT_TRUE(Play("wait 3\nslide 101007"));
    }
}

// On the story's page it is that of its own save, whoever was read about since.
TEST_F(HeroNameTest, AMeterThatIsCalledAfterHerHasIt)
{
    const OwnContent content;
    content.Change("Stories", [](Json::Value& story) {
        for (auto& stat : story.Edit("stats").EditItems())
            stat.Set("name", "Отвага &&");
    });
    qputenv("LAMPLIGHT_CONTENT", content.Path().toUtf8());
    BeginAnew();
    qunsetenv("LAMPLIGHT_CONTENT");
    // The meter is read before and after the rename, first with the name that the story begins
    // with. Another story is opened in between, so a page that took the name from the story played
    // last would fail at the end.
    ASSERT_TRUE(Play(ComeIn +
                     "tap Все истории\ntap Фонарщица\nsee Отвага Вера\ntap play\ntap beginChapter\n"
                     "see phrase\nslide 101036\nsee heroName\ntype Анна\ntap saveHeroName\n"
                     "gone heroName\nwait 3\nslide 101007\ntap Коснуться стекла\nsee Отвага Анна\n"
                     "tap topPanel\ntap exit\n" +
                     InMenu + "tap Письма с орбиты\ntap play\ntap beginChapter\nsee phrase\nwait 3\n" +
                     "tap topPanel\ntap exit\n" + InMenu + "tap Фонарщица\nsee Отвага Анна\n"));
}

// A phone's keyboard keeps each word apart while it is typed.
TEST_F(HeroNameTest, WhatIsTypedIsSavedAsItIsSeenAlsoInAnotherLanguage)
{
    ASSERT_TRUE(Play(ComeIn + "tap Все истории\ntap Фонарщица\ntap play\ntap beginChapter\nsee phrase\n"
                              "slide 101036\nsee heroName\ntype O'Константинополь-Севастополь\n"));
    const auto seen = [this] {
        return FindItem(*game->Running().Window().contentItem(), "heroName")->property("typed").toString();
    };
    // The apostrophe is dropped and the rest is cut to 20 characters: 1 for the O, 15 for the
    // first word, 1 for the hyphen and 3 of the second word.
    EXPECT_EQ(seen(), "OКонстантинополь-Сев");
    ASSERT_TRUE(Play("language en\nwait 6\nsee heroName\n"));
    EXPECT_EQ(seen(), "OКонстантинополь-Сев");
    ASSERT_TRUE(Play("tap saveHeroName\ngone heroName\n"));
    EXPECT_EQ(Get<OpenStory>().HeroName, "OКонстантинополь-Сев");
}

} // namespace Code
