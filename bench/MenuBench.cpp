/*
 * Measures how long the catalogue takes to answer a letter typed in its search, with few stories
 * and with many. Catalogue builds the real screen on the tests' fixture and fills it with made-up
 * cards; the benchmark then changes the query and lays the screen out again.
 */
#include "menu/catalogue/CatalogScreen.h"
#include "menu/description/StoryViewService.h"
#include "platform/Layout.h"
#include "tests/ui/ScreenFixture.h"

#include <benchmark/benchmark.h>

using namespace Code;

namespace {

struct Catalogue : ScreenFixture
{
    CatalogService service;
    StoryViewService stories;
    CatalogScreen* screen = nullptr;

    explicit Catalogue(int count)
    {
        service.Construct(localization);
        app->BindInstance(service);
        app->BindInstance(stories);
        Behaviour::Link<CatalogScreen>();
        screen = &dynamic_cast<CatalogScreen&>(Make("CatalogScreen { width: 1080; height: 1920 }"));
        StoryCards cards;
        for (int i = 0; i < count; ++i) {
            auto& card = *cards.emplace_back(std::make_shared<StoryCardData>());
            // Three titles take turns and the number keeps them apart: card 4 gets the second
            // title, as 4 % 3 is 1.
            card.StoryName =
                QStringList{"Фонарщица", "Письма с орбиты", "Чайный дом у перевала"}[i % 3] + QString(" %1").arg(i);
            card.Description =
                "Станция «Сорока» висит над бурей, которая ворует письма и возвращает их через двадцать лет.";
            card.MainTags = {"Мистика", "Романтика"};
        }
        screen->Show(cards);
        screen->SetShown(true);
        screen->startSearch();
        // The first layout is done here, outside the measured loop.
        LayoutNow(*screen);
    }
    void TestBody() override {}
};

// Under 8 ms with 300 stories.
void ALetterInTheSearch(benchmark::State& state)
{
    Catalogue catalogue(int(state.range(0)));
    // Neighbours differ, also from the last back to the first, so each search has a changed query
    // to work on.
    const QStringList typed{"п", "пи", "п", "", "ч", ""};
    int letter = 0;
    for (auto _ : state) {
        catalogue.screen->search(typed[letter++ % typed.size()]);
        LayoutNow(*catalogue.screen);
    }
}
BENCHMARK(ALetterInTheSearch)->Arg(4)->Arg(300)->Unit(benchmark::kMillisecond);

} // namespace
