#include "features/rating/RatingWidget.h"

#include "features/rating/RatingService.h"

namespace Code {

void RatingWidget::Construct(ReviewWidget::Factory& reviewWidgetFactory, RatingService& ratingService)
{
    _reviewWidgetFactory = &reviewWidgetFactory;
    _ratingService = &ratingService;
}

void RatingWidget::choose(int stars)
{
    _stars = stars;
    emit chosen();
}

void RatingWidget::rate()
{
    _ratingService->SaveSetRating();
    if (_stars == MaxMark)
        Forget(_ratingService->RateAndReview());
    else
        _reviewWidgetFactory->Create();
    Close();
}

} // namespace Code
