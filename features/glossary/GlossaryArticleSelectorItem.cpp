/*
 * Loads an article's picture when the article comes near and drops it when it moves away; an
 * article without a picture's address gets an empty image.
 */
#include "features/glossary/GlossaryArticleSelectorItem.h"

namespace Code {

namespace {

constexpr QSize LargestRoom(480, 630);

} // namespace

GlossaryArticleSelectorItem::GlossaryArticleSelectorItem(GlossaryArticleDto article, IAsyncSpriteCreateService& sprites)
    : _article(std::move(article)), _sprites(&sprites)
{
}

Task<QImage> GlossaryArticleSelectorItem::FetchImage(std::stop_token stop) const
{
    return _article.image.isEmpty() ? Finished(QImage())
                                    : _sprites->CreateSpriteFromUrlAsync(
                                          _article.image, AssetsGroups::Story, std::move(stop), {}, true, LargestRoom);
}

void GlossaryArticleSelectorItem::SetNear(bool isNear)
{
    if (isNear == _isNear)
        return;
    _isNear = isNear;
    emit isNearChanged();
    // Ends a load still under way and leaves a fresh source, since a stopped one would stop the
    // next load too.
    std::exchange(_nearness, {}).request_stop();
    if (isNear)
        return Forget(ShowImage(_nearness.get_token()));
    _image = {};
    emit imageChanged();
}

Task<> GlossaryArticleSelectorItem::ShowImage(std::stop_token stop)
{
    const auto image = co_await FetchImage(stop);
    // A picture that comes too late must not fill the image that SetNear has already cleared.
    ThrowIfStopped(stop);
    _image = image;
    emit imageChanged();
}

} // namespace Code
