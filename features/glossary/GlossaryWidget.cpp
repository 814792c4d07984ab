#include "features/glossary/GlossaryWidget.h"

#include "content/IAssetBundleService.h"
#include "core/ILocalizationManager.h"
#include "features/glossary/IGlossaryDtoService.h"
#include "story/gameplay/OpenStory.h"
#include "story/screen/SlideTexts.h"

namespace Code {

namespace {

constexpr Seconds PauseBeforeAskingAgain = 5s;

} // namespace

void GlossaryWidget::Construct(ILocalizationManager& localization, const OpenStory& open, IGlossaryDtoService& service,
    IAssetBundleService& assetBundleService, IAsyncSpriteCreateService& sprites, SlideTexts& texts)
{
    _localization = &localization;
    _open = &open;
    _service = &service;
    _assetBundleService = &assetBundleService;
    _sprites = &sprites;
    _texts = &texts;
}

void GlossaryWidget::Start()
{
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
    Fill(*articles);
    co_await Tween(0, 1, 500ms, [this](double alpha) { _categoryCanvasGroup->SetAlpha(alpha); }).Start(Life());
}

bool GlossaryWidget::IsFromServer() const
{
    return _open->ContentDelivery == ContentDelivery::Server;
}

Task<Shared<std::vector<GlossaryArticleDto>>> GlossaryWidget::GetArticles()
{
    const int storyId = _open->currentStoryId();
    if (IsFromServer())
        return _service->GetArticlesFromCache(storyId, _localization->CurrentLocaleCode(), Life());
    return Finished(_assetBundleService->GetGlossaryArticles(storyId));
}

void GlossaryWidget::Fill(const std::vector<GlossaryArticleDto>& articles)
{
    std::map<int, GlossaryArticles> byCategory;
    for (const auto& article : articles)
        if (article.enable)
            byCategory[article.category].push_back(Translated(article));
    for (auto* category : _categories)
        category->SetArticles(byCategory[category->CategoryId()]);
}

std::shared_ptr<GlossaryArticleSelectorItem> GlossaryWidget::Translated(GlossaryArticleDto article) const
{
    article.title = _texts->FindOrOwn("glossary_article_titles_localized", article.id, article.title);
    article.text = _texts->FindOrOwn("glossary_article_texts_localized", article.id, article.text);
    return std::make_shared<GlossaryArticleSelectorItem>(
        std::move(article), *_sprites, IsFromServer() ? nullptr : _assetBundleService);
}

} // namespace Code
