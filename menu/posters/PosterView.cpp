/*
 * Keeps the place and image of one view in the carousel. A new poster starts with the story's
 * banner, which gives way once a picture has loaded.
 */
#include "menu/posters/PosterView.h"

namespace Code {

void PosterView::SetX(double x)
{
    if (x == _x)
        return;
    _x = x;
    emit moved();
}

void PosterView::SetSprite(QImage sprite)
{
    _sprite = std::move(sprite);
    if (!_sprite.isNull())
        _banner.LetGo();
    emit imageChanged();
}

void PosterView::SetModel(const PosterModel& model, const Load& load)
{
    // Only the picture's address is compared, so a view refilled with the same one keeps its
    // image.
    if (std::exchange(_poster, model.Data.Poster) == _poster)
        return;
    _banner.LetGo();
    _banner.Show(*model.CardData->Banner, [this] { emit imageChanged(); });
    SetSprite({});
    const auto stop = _coming.Restart();
    Forget(Await(load(stop), stop));
}

Task<> PosterView::Await(Task<QImage> picture, std::stop_token stop)
{
    const QImage sprite = co_await Within(picture, stop);
    SetSprite(sprite);
}

} // namespace Code
