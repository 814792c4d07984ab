#pragma once

#include "story/screen/IStoryScreen.h"
#include "ui/screens/UIFactory.h"
#include "ui/screens/UIWidget.h"

namespace Code {

class IMainMenuScreensManager;
class Scenes;
class SignalBus;

// Offers one promotion. A story beneath it rests.
class PromotionWidget : public UIWidget
{
    Q_OBJECT
    Q_PROPERTY(QString promotionId READ PromotionId CONSTANT)
    QML_NAMED_ELEMENT(PromotionWidgetBehaviour)
public:
    struct Factory : OverlayUIFactory<PromotionWidget, QString>
    {
    };

    void Construct(
        QString promotionId, IMainMenuScreensManager& mainMenuScreensManager, SignalBus& signalBus, Scenes& scenes);

    const QString& PromotionId() const { return _promotionId; }
    Q_INVOKABLE void OpenStore();
    // Leads to the story. Over a story it only closes: then it is the one beneath.
    Q_INVOKABLE void ReadOn(int storyId);

private:
    QString _promotionId;
    IMainMenuScreensManager* _mainMenuScreensManager = nullptr;
    SignalBus* _signalBus = nullptr;
    StoryHold _hold;
};

} // namespace Code
