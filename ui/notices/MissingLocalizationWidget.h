#pragma once

#include "platform/Button.h"
#include "ui/screens/UIFactory.h"
#include "ui/screens/UIWidget.h"

namespace Code {

// Says that the chapter isn't translated into the player's language, so that it is told in Russian.
class MissingLocalizationWidget : public UIWidget
{
    Q_OBJECT
    QML_NAMED_ELEMENT(MissingLocalizationWidgetBehaviour)
    Q_PROPERTY(Button* _closeButton MEMBER _closeButton)
public:
    struct Factory : UIElementFactory<MissingLocalizationWidget>
    {
    };

protected:
    void Awake() override
    {
        _clicks = _closeButton->Clicked.Subscribe([this] { Close(); });
    }

private:
    Button* _closeButton = nullptr;
    Subscription _clicks;
};

} // namespace Code
