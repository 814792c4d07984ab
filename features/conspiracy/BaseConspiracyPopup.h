#pragma once

#include "story/screen/StoryWidgetFactory.h"
#include "ui/popups/PopupWidget.h"

namespace Code {

// The card game's popups come and go quickly.
class BaseConspiracyPopup : public PopupWidget
{
    Q_OBJECT
    QML_ANONYMOUS
protected:
    BaseConspiracyPopup() : PopupWidget({0.15s, 0.1s, 0.8, 0.9}) {}
};

// Tells of the first card, how the game goes, or that four are won over.
class ConspiracyInfoPopup : public BaseConspiracyPopup
{
    Q_OBJECT
    Q_PROPERTY(TextType textType MEMBER _textType CONSTANT)
    QML_NAMED_ELEMENT(ConspiracyInfoPopupBehaviour)
public:
    enum TextType
    {
        TutorText = 0,
        ConspiracyHappenedText = 1,
        FirstPointsReceivedText = 2 // it leads nowhere but to the cards
    };
    Q_ENUM(TextType)
    using Factory = StoryWidgetFactory<ConspiracyInfoPopup, TextType>;

    void Construct(TextType textType) { _textType = textType; }

private:
    TextType _textType = TutorText;
};

} // namespace Code
