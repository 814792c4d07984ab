#include "menu/posters/PosterModelDataSource.h"

#include "content/IAsyncSpriteCreateService.h"
#include "menu/cards/StoryCardView.h"
#include "platform/Log.h"

namespace Code {

namespace {

constexpr QSize Room(936, 527);

// Loads a poster's picture, which isn't kept: only the few that are in view take memory.
Task<QImage> Load(IAsyncSpriteCreateService& sprites, QString url, std::stop_token stop)
{
    try {
        co_return co_await sprites.CreateSpriteFromUrlAsync(url, AssetsGroups::None, stop, {}, true, Room);
    } catch (const Cancelled&) {
        throw;
    } catch (const std::exception& error) {
        Log::Error(url + ": " + error.what());
    }
    co_return QImage();
}

Task<QImage> LoadPoster(
    IAsyncSpriteCreateService& sprites, QString poster, Shared<StoryModel> story, std::stop_token stop)
{
    const QImage picture = co_await Load(sprites, poster, stop);
    ThrowIfStopped(stop);
    co_return picture.isNull() && !story->bannerPath.isEmpty() ? co_await Load(sprites, story->bannerPath, stop)
                                                               : picture;
}

} // namespace

void PosterModelDataSource::Populate(int dataIndex, PosterView& view)
{
    const auto& model = _models.at(dataIndex);
    view.SetModel(model, [this, &model](std::stop_token stop) {
        return LoadPoster(*_sprites, model.Data.Poster, model.CardData->StoryModel, std::move(stop));
    });
}

void PosterModelDataSource::PopulateInfo(int dataIndex, ChapterInfoView& view)
{
    const auto& card = *_models.at(dataIndex).CardData;
    view.SetInfo(
        StoryStatusText(card, *_localization), card.StoryName, card.StoryUserStatus == StoryUserStatusEnum::Progress);
}

void PosterModelDataSource::HandleSelection(int dataIndex)
{
    OnPosterSelected(_models.at(dataIndex));
}

} // namespace Code
