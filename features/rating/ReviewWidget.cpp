#include "features/rating/ReviewWidget.h"

#include "features/rating/RatingService.h"

namespace Code {

void ReviewWidget::send(const QString& text)
{
    Forget(_ratingService->SendReview(text));
    Close();
}

} // namespace Code
