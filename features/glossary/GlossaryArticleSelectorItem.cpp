#include "features/glossary/GlossaryArticleSelectorItem.h"

#include "content/IAssetBundleService.h"

namespace Code {

namespace {

constexpr QSize LargestRoom(480, 630);

} // namespace

GlossaryArticleSelectorItem::GlossaryArticleSelectorItem(
    GlossaryArticleDto article, IAsyncSpriteCreateService& sprites, IAssetBundleService* bundles)
    : _article(std::move(article)), _sprites(&sprites), _bundles(bundles)
{
}

void GlossaryArticleSelectorItem::LoadImage()
{
    if (_loading || _article.image.isEmpty())
        return;
    _loading = FetchImage();
    Forget(*_loading);
}

Task<> GlossaryArticleSelectorItem::FetchImage()
{
    _image = co_await (_bundles ? _bundles->GetSprite(_article.image)
                                : _sprites->CreateSpriteFromUrlAsync(
                                      _article.image, AssetsGroups::Story, Life(), {}, true, LargestRoom));
    emit imageCame();
}

} // namespace Code
