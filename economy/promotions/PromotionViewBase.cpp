/*
 * Gives QML the words and states of one offer, found by its id. SetPromotion takes the current
 * promotion from the service, follows its clock and announces the change. The properties are
 * worked out at each read from that object, the chapters read and the language. Awake uses what
 * Construct has set.
 */
#include "economy/promotions/PromotionViewBase.h"

#include "core/ILocalizationManager.h"
#include "core/StringUtils.h"
#include "economy/promotions/PromotionFactory.h"
#include "economy/promotions/PromotionService.h"
#include "economy/promotions/TimeLeft.h"
#include "story/model/StoriesModelsStorage.h"
#include "story/model/StoryName.h"

namespace Code {

void PromotionViewBase::Construct(PromotionService& promotions, PromotionFactory& activities,
    StoriesModelsStorage& stories, ILocalizationManager& localization)
{
    _promotions = &promotions;
    _activities = &activities;
    _stories = &stories;
    _localization = &localization;
}

void PromotionViewBase::Awake()
{
    _changes += _promotions->Changed.Subscribe([this] { SetPromotion(); });
    _changes += _localization->OnLocaleChanged.Subscribe([this](const QString&) { emit changed(); });
    _changes += _stories->ChangedData.Subscribe([this] { emit changed(); }); // in another language
}

void PromotionViewBase::SetPromotionId(const QString& id)
{
    _promotionId = id;
    SetPromotion();
}

void PromotionViewBase::SetPromotion()
{
    // If it isn't found, the old promotion and its clock stay, so the view can still name what it
    // offered while IsGone turns true.
    if (const auto found = _promotions->Find(_promotionId)) {
        _promotion = found;
        // Each new list brings new promotions with timers of their own, so the watch has to move
        // along.
        _ticks = _promotion->Timer.Left().Watch([this](qint64) { emit timeChanged(); });
    }
    emit changed();
}

QString PromotionViewBase::Type() const
{
    return _promotion ? boost::describe::enum_to_string(_promotion->Type, "") : "";
}

bool PromotionViewBase::IsTooEarly() const
{
    return _promotion && _activities->GetPromotionActivity(*_promotion) == PromotionActivity::Close;
}

bool PromotionViewBase::IsSoldInStore() const
{
    return _promotion && _activities->GetPromotionActivity(*_promotion) == PromotionActivity::RedirectToStore;
}

bool PromotionViewBase::IsGone() const
{
    // False as well while no promotion was ever found: only what was there can be gone.
    return _promotion && !_promotions->Find(_promotionId);
}

int PromotionViewBase::StoryId() const
{
    return _promotion ? _promotion->StoryId.value_or(0) : 0;
}

QString PromotionViewBase::StoryName() const
{
    const auto story = _stories->GetStoryModelById(StoryId());
    // Qualified, as the member of the same name hides the free function.
    return story ? Code::StoryName(*story, _localization->CurrentLocaleCode()) : QString();
}

QString PromotionViewBase::Hint() const
{
    const auto story = StoryName();
    // The sentence names the story, so without a name there is no hint.
    if (!IsTooEarly() || story.trimmed().isEmpty())
        return {};
    return Format(_localization->GetLocalizedValueWithoutAsync("Promo.Fast.Description2"),
        {QString::number(PromotionFactory::PURCHASE_AVAILABLE_FROM_CHAPTER), story});
}

QString PromotionViewBase::Time() const
{
    return _promotion ? FormatDays(_promotion->Timer.Left()) : QString();
}

} // namespace Code
