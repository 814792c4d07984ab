/*
 * Passes the written text to the rating service and closes at once, without waiting for the
 * server's answer.
 */
#include "features/rating/ReviewWidget.h"

#include "features/rating/RatingService.h"
#include "ui/popups/Interruptions.h"

namespace Code {

void ReviewWidget::Construct(RatingService& ratingService, Interruptions& interruptions)
{
    _ratingService = &ratingService;
    _keepsAway = interruptions.KeepAway();
}

void ReviewWidget::send(const QString& text)
{
    Forget(_ratingService->SendReview(text));
    Close();
}

} // namespace Code
