/*
 * Declares the popup that takes a player's written review and hands it to the rating service.
 */
#pragma once

#include "ui/popups/PopupWidget.h"
#include "ui/screens/UIFactory.h"

namespace Code {

class Interruptions;
class RatingService;

// What the player would have liked better.
class ReviewWidget : public PopupWidget
{
    Q_OBJECT
    QML_NAMED_ELEMENT(ReviewWidgetBehaviour)
public:
    struct Factory : OverlayUIFactory<ReviewWidget>
    {
    };

    void Construct(RatingService& ratingService, Interruptions& interruptions);

    Q_INVOKABLE void send(const QString& text);

private:
    RatingService* _ratingService = nullptr;
    // Held from Construct until the widget is destroyed.
    std::shared_ptr<const void> _keepsAway; // other popups
};

} // namespace Code
