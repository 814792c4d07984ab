#pragma once

#include "features/rating/ReviewWidget.h"

namespace Code {

// Five stars. All of them lead to the store's page, fewer to the question what is wrong.
class RatingWidget : public PopupWidget
{
    Q_OBJECT
    Q_PROPERTY(int stars MEMBER _stars NOTIFY chosen) // 0 until some are chosen
    QML_NAMED_ELEMENT(RatingWidgetBehaviour)
public:
    static constexpr int MaxMark = 5;

    struct Factory : OverlayUIFactory<RatingWidget>
    {
    };

    void Construct(
        ReviewWidget::Factory& reviewWidgetFactory, RatingService& ratingService, Interruptions& interruptions);

    Q_INVOKABLE void choose(int stars);
    Q_INVOKABLE void rate();

signals:
    void chosen();

private:
    ReviewWidget::Factory* _reviewWidgetFactory = nullptr;
    RatingService* _ratingService = nullptr;
    std::shared_ptr<const void> _keepsAway; // other popups
    int _stars = 0;
};

} // namespace Code
