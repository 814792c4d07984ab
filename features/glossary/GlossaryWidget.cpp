/*
 * Loads the open story's glossary and hands each category its articles. Start finds the category
 * items among the children of the QML root and connects their clicks to the category view, then
 * LoadGlossary runs on its own. It asks until articles arrive, fills the categories and fades them
 * in.
 */
#include "features/glossary/GlossaryWidget.h"

#include "content/IAssetBundleService.h"
#include "core/ILocalizationManager.h"
#include "features/glossary/IGlossaryDtoService.h"
#include "story/gameplay/OpenStory.h"

namespace Code {

namespace {

constexpr Seconds PauseBeforeAskingAgain = 5s;

} // namespace

void GlossaryWidget::Construct(ILocalizationManager& localization, const OpenStory& open, IGlossaryDtoService& service,
    IAssetBundleService& assetBundleService, IAsyncSpriteCreateService& sprites)
{
    _localization = &localization;
    _open = &open;
    _service = &service;
    _assetBundleService = &assetBundleService;
    _sprites = &sprites;
}

void GlossaryWidget::Start()
{
    // Hidden until the articles are there, as the categories would all look closed before.
    _categoryCanvasGroup->SetAlpha(0);
    for (auto* item : _itemsRoot->childItems())
        if (auto* const category = qobject_cast<GlossaryCategoryItem*>(item)) {
            _categories.push_back(category);
            _subscriptions += category->OnClick.Subscribe(
                [this](GlossaryCategoryItem& chosen) { _categoryView->OpenCategory(chosen); });
        }
    Forget(LoadGlossary());
}

Task<> GlossaryWidget::LoadGlossary()
{
    // Optional, so that it can be lifted before the coroutine ends: it covers the first try only,
    // and during later ones the player sees that the glossary is unavailable.
    std::optional<LoadingCover> cover(std::in_place, *_loadingScreen);
    auto articles = co_await GetArticles();
    cover.reset();
    while (!articles) {
        _isUnavailable = true;
        emit changed();
        co_await Delay(PauseBeforeAskingAgain);
        articles = co_await GetArticles();
    }
    _isUnavailable = false;
    emit changed();
    // Filled while still transparent, so the fade shows the categories already open or closed.
    Fill(*articles);
    co_await Tween(0, 1, 500ms, [this](double alpha) { _categoryCanvasGroup->SetAlpha(alpha); }).Start(Life());
}

Task<Shared<std::vector<GlossaryArticleDto>>> GlossaryWidget::GetArticles()
{
    const int storyId = _open->currentStoryId();
    // Either source may answer with null, which makes LoadGlossary ask again.
    if (_open->ContentDelivery == ContentDelivery::Server)
        return _service->GetArticlesFromCache(storyId, _localization->CurrentLocaleCode(), Life());
    return Finished(_assetBundleService->GetGlossaryArticles(storyId));
}

void GlossaryWidget::Fill(const std::vector<GlossaryArticleDto>& articles)
{
    std::map<int, GlossaryArticles> byCategory;
    for (const auto& article : articles)
        if (article.enable)
            byCategory[article.category].push_back(std::make_shared<GlossaryArticleSelectorItem>(article, *_sprites));
    for (auto* category : _categories)
        category->SetArticles(byCategory[category->CategoryId()]);
}

} // namespace Code
