/*
 * Turns cards into what QML templates read, and lets the views stay while the cards are replaced.
 * ViewsOf makes one view for each card; later ShowNewer hands newer cards to the same views, whose
 * signal has the properties read again. A view needs a card at all times, as its getters don't
 * check for null.
 */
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
    : _localization(&localization)
{
    Show(std::move(card));
}

void StoryCardView::Show(std::shared_ptr<StoryCardData> card)
{
    // The status text is stored, so it follows a change of language only with the next Show. Card
    // and status are set before the signal, as bindings may read them at once.
    _card = std::move(card);
    _status = StoryStatusText(*_card, *_localization);
    emit changed();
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
        // The next chapter isn't read yet, so chapter 3 of 12 gives 2 / 12, about 0.17. The first
        // gives 0, and so does a total of 0.
        return _card->ChaptersTotal > 0 ? double(std::max(0, _card->ChapterOrder - 1)) / _card->ChaptersTotal : 0;
    default: return 1;
    }
}

bool ShowNewer(const StoryCardViews& views, const StoryCards& cards)
{
    const auto isSame = [](const auto& view, const auto& card) {
        return view->Card()->StoryModel->id == card->StoryModel->id;
    };
    // Ids are compared place by place, so another order or number of stories gives false, too. No
    // view has been touched then.
    if (!std::ranges::equal(views, cards, isSame))
        return false;
    for (size_t i = 0; i < cards.size(); ++i)
        views[i]->Show(cards[i]);
    return true;
}

StoryCardViews ViewsOf(const StoryCards& cards, const ILocalizationManager& localization)
{
    StoryCardViews views;
    for (const auto& card : cards)
        views.push_back(std::make_unique<StoryCardView>(card, localization));
    return views;
}

} // namespace Code
