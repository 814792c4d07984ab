#pragma once

#include "platform/Button.h"
#include "ui/screens/UIFactory.h"
#include "ui/screens/UIWidget.h"

namespace Code {

// Says that the chapter isn't translated into the player's language yet, and in which it is told.
class MissingLocalizationWidget : public UIWidget
{
    Q_OBJECT
    QML_NAMED_ELEMENT(MissingLocalizationWidgetBehaviour)
    Q_PROPERTY(Button* _closeButton MEMBER _closeButton)
    Q_PROPERTY(QString language MEMBER _language CONSTANT) // its code
public:
    struct Factory : UIElementFactory<MissingLocalizationWidget, QString>
    {
    };
    void Construct(QString language) { _language = std::move(language); }

protected:
    void Awake() override
    {
        _clicks = _closeButton->Clicked.Subscribe([this] { Close(); });
    }

private:
    Button* _closeButton = nullptr;
    QString _language;
    Subscription _clicks;
};

} // namespace Code
