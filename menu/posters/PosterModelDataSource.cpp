/*
 * Feeds the carousel from a list of poster models: the picture, the words from the story's card,
 * and the callback when one is chosen.
 */
#include "menu/posters/PosterModelDataSource.h"

#include "content/LoadShownPicture.h"
#include "menu/cards/StoryCardView.h"

namespace Code {

namespace {

constexpr QSize Room(936, 527);

// The address is taken by value and the story is shared, so both outlast the waits in here.
Task<QImage> LoadPoster(
    IAsyncSpriteCreateService& sprites, QString poster, Shared<StoryModel> story, std::stop_token stop)
{
    const QImage picture = co_await LoadShownPicture(sprites, poster, Room, stop);
    co_return picture.isNull() && !story->bannerPath.isEmpty()
        ? co_await LoadShownPicture(sprites, story->bannerPath, Room, stop)
        : picture;
}

} // namespace

void PosterModelDataSource::Populate(int dataIndex, PosterView& view)
{
    const auto& model = _models.at(dataIndex);
    // SetModel calls this loader at once or not at all, so it may hold the model by reference.
    view.SetModel(model, [this, &model](std::stop_token stop) {
        return LoadPoster(*_sprites, model.Data.Poster, model.CardData->StoryModel, std::move(stop));
    });
}

void PosterModelDataSource::PopulateInfo(int dataIndex, ChapterInfoView& view)
{
    const auto& card = *_models.at(dataIndex).CardData;
    // Only a story in progress counts as readable here.
    view.SetInfo(
        StoryStatusText(card, *_localization), card.StoryName, card.StoryUserStatus == StoryUserStatusEnum::Progress);
}

void PosterModelDataSource::HandleSelection(int dataIndex)
{
    OnPosterSelected(_models.at(dataIndex));
}

} // namespace Code
