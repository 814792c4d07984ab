#pragma once

#include "ui/screens/UIFactory.h"
#include "ui/screens/UIWidgetContainer.h"

namespace Code {

// Says that the chapter isn't translated into the player's language yet, and in which it is told.
class MissingLocalizationWidget : public UIWidget
{
    Q_OBJECT
    Q_PROPERTY(QString language MEMBER _language CONSTANT) // its code
    QML_NAMED_ELEMENT(MissingLocalizationWidgetBehaviour)
public:
    struct Factory : UIElementFactory<MissingLocalizationWidget, QString>
    {
    };

    ~MissingLocalizationWidget() override
    {
        if (_widgetContainer)
            std::erase(*_widgetContainer, this);
    }
    void Construct(QString language, UIWidgetContainer& widgetContainer)
    {
        _language = std::move(language);
        _widgetContainer = &widgetContainer;
    }

protected:
    void Awake() override { _widgetContainer->emplace_back(this); }

private:
    QString _language;
    UIWidgetContainer* _widgetContainer = nullptr;
};

} // namespace Code
