#include "menu/cards/StoryCardView.h"

#include "core/ILocalizationManager.h"

#include <QStringList>

namespace Code {

QString StoryStatusText(const StoryCardData& card, const ILocalizationManager& localization)
{
    switch (card.StoryUserStatus) {
    case StoryUserStatusEnum::Progress: return card.NextChapterSeasonAndChapterProgressText;
    case StoryUserStatusEnum::ReadExistFurther:
        return localization.GetLocalizedValueWithoutAsync("StoriesInfo.ToBeContinued");
    case StoryUserStatusEnum::ReadNoFurther: return localization.GetLocalizedValueWithoutAsync("StoriesInfo.End");
    case StoryUserStatusEnum::Soon: break;
    }
    return localization.GetLocalizedValueWithoutAsync("StoriesInfo.Soon");
}

StoryCardView::StoryCardView(std::shared_ptr<StoryCardData> card, const ILocalizationManager& localization)
    : _card(std::move(card)), _status(StoryStatusText(*_card, localization))
{
    _pictures = _card->PictureCame.Subscribe([this] { emit pictureCame(); });
}

QString StoryCardView::Tags() const
{
    return QStringList(_card->MainTags.begin(), _card->MainTags.end()).join(", ");
}

double StoryCardView::Progress() const
{
    switch (_card->StoryUserStatus) {
    case StoryUserStatusEnum::Soon: return -1;
    case StoryUserStatusEnum::Progress:
        return _card->ChaptersTotal > 0 ? double(std::max(0, _card->ChapterOrder - 1)) / _card->ChaptersTotal : 0;
    default: return 1;
    }
}

} // namespace Code
