/*
 * Holds the chosen stars until rate() settles where they lead, then closes.
 */
#include "features/rating/RatingWidget.h"

#include "features/rating/RatingService.h"
#include "ui/popups/Interruptions.h"

namespace Code {

void RatingWidget::Construct(
    ReviewWidget::Factory& reviewWidgetFactory, RatingService& ratingService, Interruptions& interruptions)
{
    _reviewWidgetFactory = &reviewWidgetFactory;
    _ratingService = &ratingService;
    _keepsAway = interruptions.KeepAway();
}

void RatingWidget::choose(int stars)
{
    _stars = stars;
    emit chosen();
}

void RatingWidget::rate()
{
    // Saved before the branch, so both ways count as asked.
    _ratingService->SaveSetRating();
    // 5 goes to the store; 4 or less, and 0 too, opens the review.
    if (_stars == MaxMark)
        Forget(_ratingService->RateAndReview());
    else
        _reviewWidgetFactory->Create();
    Close();
}

} // namespace Code
