/*
 * Turns a story's model into the texts, flags and card view that its tile shows. The card data
 * comes in two ways: Init has the factory build it, at the start and after a change of language,
 * and the view service sends it when a slot of this story changes. Both end in Refresh, which
 * derives everything from that one card and then emits refreshed.
 */
#include "menu/widgets/StoryWidget.h"

#include "core/ILocalizationManager.h"
#include "menu/cards/StoryCardDataFactory.h"
#include "menu/description/StoryViewService.h"

namespace Code {

void StoryWidget::Construct(Shared<StoryModel> model, bool isShortView, StoryCardDataFactory& storyCardDataFactory,
    StoryViewService* storyViewService, ILocalizationManager& localizationManager)
{
    _model = std::move(model);
    _isShortView = isShortView;
    _storyCardDataFactory = &storyCardDataFactory;
    _storyViewService = storyViewService;
    _localizationManager = &localizationManager;
}

void StoryWidget::Awake()
{
    const auto build = [this] { Forget(Init(_build.Restart())); };
    _subscriptions += _localizationManager->OnLocaleChanged.Subscribe([build](const QString&) { build(); });
    if (_storyViewService)
        _subscriptions += _storyViewService->OnSlotChangedEvent.Subscribe([this](std::shared_ptr<StoryCardData> card) {
            if (card->StoryModel->id == _model->id)
                Refresh(std::move(card));
        });
    if (_model)
        build();
}

Task<> StoryWidget::Init(std::stop_token stop)
{
    Refresh(co_await Within(_storyCardDataFactory->CreateStoryViewModel(_model, false), stop));
}

void StoryWidget::Refresh(std::shared_ptr<StoryCardData> card)
{
    _isNew = card->StoryModel->status == StoryStatusEnum::New;
    _isSoon = card->StoryUserStatus == StoryUserStatusEnum::Soon;
    _state = StateText(*card);
    _badge = _isSoon ? "" : BadgeText(*card);
    // The card is moved away here, so whatever reads it has to stand above. The old view lives on
    // in last until the function returns, so bindings can go over to the new one while refreshed
    // is handled, before the old one is destroyed.
    const auto last = std::exchange(_story, std::make_unique<StoryCardView>(std::move(card), *_localizationManager));
    emit refreshed();
}

QString StoryWidget::StateText(const StoryCardData& card) const
{
    // A story in progress names its next chapter on two lines; the other states share the common
    // status text.
    if (card.StoryUserStatus == StoryUserStatusEnum::Progress)
        return card.NextChapterSeasonAndChapterText + "\n" + card.NextChapterNameText;
    return StoryStatusText(card, *_localizationManager);
}

QString StoryWidget::BadgeText(const StoryCardData& card) const
{
    // A missing status counts as None and gives an empty badge. Of the rest only Finish and Soon
    // have their own text: New, for one, falls through to "StatusNovel.StoryInProgress".
    const auto status = card.StoryModel->status.value_or(StoryStatusEnum::None);
    if (status == StoryStatusEnum::None)
        return {};
    return _localizationManager->GetLocalizedValueWithoutAsync(
        status == StoryStatusEnum::Finish ? "StatusNovel.StoryFinish"
        : status == StoryStatusEnum::Soon ? "StatusNovel.StorySoon"
                                          : "StatusNovel.StoryInProgress");
}

void StoryWidget::ToggleHighlight(bool isShowHighlight)
{
    _isHighlighted = isShowHighlight;
    emit refreshed();
}

void StoryWidget::open()
{
    // Until the first card has arrived there is nothing to open, and the call does nothing.
    if (_storyViewService && _story)
        _storyViewService->ShowStoryView(_story->Card());
}

} // namespace Code
