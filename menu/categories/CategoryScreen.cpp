/*
 * Shows stories in rows by category, and posters that each lead to a story. Show keeps the cards
 * and starts both halves: ShowRows reuses the rows that are there, and ShowPosters waits for the
 * posters of the current language if need be. A change in the poster storage runs only the second
 * half. FillScroller joins the posters and cards held at that moment, so it can run again whenever
 * either has changed.
 */
#include "menu/categories/CategoryScreen.h"

#include "core/ILocalizationManager.h"
#include "menu/description/StoryViewService.h"
#include "menu/posters/PosterModelStorage.h"
#include "platform/Log.h"

#include <QQmlPropertyMap>
#include <QRandomGenerator>

namespace Code {

void CategoryView::Show(const StoryCards& cards, const ILocalizationManager& localization)
{
    if (ShowNewer(_stories, cards))
        return;
    // The former views live until the signal has been sent, since Stories() gave out plain
    // pointers to them.
    const auto last = std::exchange(_stories, ViewsOf(cards, localization));
    emit storiesChanged();
}

QList<QObject*> CategoryView::Stories() const
{
    QList<QObject*> stories;
    for (const auto& story : _stories)
        stories << story.get();
    return stories;
}

// Drawn once for the screen, so that ordering the posters again starts from the same number.
CategoryScreen::CategoryScreen() : _lot(QRandomGenerator::global()->generate()) {}

void CategoryScreen::Construct(CategoryService& categoryService, StoryViewService& storyViewService,
    PosterModelStorage& posterModelStorage, IAsyncSpriteCreateService& sprites,
    ILocalizationManager& localizationManager)
{
    _categoryService = &categoryService;
    _storyViewService = &storyViewService;
    _posterModelStorage = &posterModelStorage;
    _localizationManager = &localizationManager;
    _dataSource.Construct(sprites, localizationManager);
}

void CategoryScreen::Awake()
{
    _dataSource.OnPosterSelected = [this](const PosterModel& poster) {
        _storyViewService->ShowStoryView(poster.CardData);
    };
    _subscriptions += _posterModelStorage->Changed.Subscribe([this] { Forget(ShowPosters()); });
    _subscriptions += _storyViewService->IsStoryOpen.Watch(
        [this](bool isOpen) { _posterScroller->SetScrollAndInteractivity(!isOpen); });
}

void CategoryScreen::Show(const StoryCards& cards)
{
    // Both halves read `_cards`, so it is set first.
    _cards = cards;
    ShowRows();
    Forget(ShowPosters());
}

std::vector<Category> CategoryScreen::SortIntoRows(const StoryCards& cards) const
{
    auto categories = _categoryService->GetCategories(cards);
    std::ranges::sort(categories, {}, [this](const Category& category) { return SortingOrder(category.Name); });
    return categories;
}

std::set<std::shared_ptr<StoryCardData>> CategoryScreen::SeenFirst(const StoryCards& cards) const
{
    // At most 2 rows of 4, which makes 8 cards; one that is in both rows counts once. The rows on
    // the screen aren't touched.
    constexpr int rows = 2, inRow = 4;
    std::set<std::shared_ptr<StoryCardData>> seen;
    for (const auto& category : SortIntoRows(cards) | std::views::take(rows))
        std::ranges::copy(category.Cards | std::views::take(inRow), std::inserter(seen, seen.end()));
    return seen;
}

void CategoryScreen::ShowRows()
{
    // The old rows are held until the signal has been sent. A row of a known name is reused and
    // tells of its own changes, so rowsChanged is only for another set or order of rows.
    const auto last = std::exchange(_rows, {});
    for (const auto& category : SortIntoRows(_cards)) {
        const auto known = std::ranges::find(last, category.Name, [](const auto& row) { return row->Name; });
        _rows.push_back(known == last.end() ? std::make_shared<CategoryView>(category.Name) : *known);
        _rows.back()->Show(category.Cards, *_localizationManager);
    }
    if (_rows != last)
        emit rowsChanged();
}

int CategoryScreen::SortingOrder(const QString& category) const
{
    // Each category needs a map of its own in the config. Without an "order" in that map the
    // result is 0.
    const auto* config = static_cast<QQmlPropertyMap*>(_categoryConfig);
    return config->value(category).value<QQmlPropertyMap*>()->value("order").toInt();
}

QList<QObject*> CategoryScreen::Rows() const
{
    QList<QObject*> rows;
    for (const auto& row : _rows)
        rows << row.get();
    return rows;
}

// Posters in another language stay until the new ones have come, or are known to be missing.
Task<> CategoryScreen::ShowPosters()
{
    const auto locale = _localizationManager->CurrentLocaleCode();
    if (!_posterModelStorage->Get(locale)) {
        // While the new posters load, the former ones are matched with the present cards.
        FillScroller();
        co_await OrLogged(_posterModelStorage->LoadAsync(locale));
    }
    // The language has changed during the wait, and posters of the former one mustn't replace what
    // is shown.
    if (locale != _localizationManager->CurrentLocaleCode())
        co_return;
    const auto* posters = _posterModelStorage->Get(locale);
    if (!posters)
        Log::Error("Banners not found, locale: " + locale);
    _posters = posters ? ApplyDisplayOrder(*posters, _lot) : Posters();
    FillScroller();
}

void CategoryScreen::FillScroller()
{
    // The order of the posters is kept, and a poster whose story has no card is left out.
    std::vector<PosterModel> models;
    for (const auto& poster : _posters)
        for (const auto& card : _cards)
            if (card->StoryModel->id == poster.Story)
                models.push_back({poster, card});
    // Read before the models are moved away.
    const bool hasPosters = !models.empty();
    _dataSource.SetModels(std::move(models));
    if (hasPosters)
        _posterScroller->Initialize(_dataSource);
    _posterScroller->SetActive(hasPosters);
}

void CategoryScreen::open(int row, int place)
{
    // Both places must be valid, as at() throws on others.
    _storyViewService->ShowStoryView(_rows.at(row)->Story(place).Card());
}

} // namespace Code
