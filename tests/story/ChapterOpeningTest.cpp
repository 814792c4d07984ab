/*
 * Plays into the second chapter with a fake ISubscriptionsService and expects a popup about hints
 * to choices before the first line.
 */
#include "tests/support/FakeSubscriptions.h"
#include "tests/support/GameTest.h"

using namespace Code;

// The first chapter had them for everybody.
TEST_F(GameTest, TheSecondChapterTellsWhereTheHintsHaveGone)
{
    FakeSubscriptions none;
    game->Bindings = [&](Container& app) { app.BindInstance<FakeSubscriptions, ISubscriptionsService>(none); };
    EXPECT_TRUE(Play("restart\nenter\ntap Все\ntap Фонарщица\ntap play\ntap beginChapter\nsee phrase\n"
                     "slide 101087\nwait 6\ntap story\nsee LastSlideScreen\ntap Забрать\ntap continue\n"
                     "see PreviousInfoWidget\ngone LoadingScreen\ntap beginChapter\nsee Подсказки к выборам\n"
                     "picture hints_offered\ntap close\ngone Подсказки к выборам\nsee phrase"));
    // The binding refers to the local none, so the game has to go before none does.
    game.reset();
}
