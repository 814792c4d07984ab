/*
 * Declares the screen that advertises subscriptions and the small class that creates it on
 * request. The screen gets its texts from the settings and its picture from a task, and watches
 * the service to know when it is no longer needed. Others can open it through ISubscriptionsOffer
 * without knowing its type.
 */
#pragma once

#include "economy/subscriptions/ISubscriptionsOffer.h"
#include "ui/screens/UIFactory.h"
#include "ui/screens/UIWidget.h"

#include <QImage>

namespace Code {

class IMainMenuScreensManager;
class ISubscriptionsService;
struct SubscriptionsSettings;

// What a subscription brings, with the way to its plans.
class SubscriptionsWidget : public UIWidget
{
    Q_OBJECT
    QML_NAMED_ELEMENT(SubscriptionsWidgetBehaviour)
    Q_PROPERTY(QStringList advantages READ Advantages CONSTANT)
    Q_PROPERTY(QImage art MEMBER _art NOTIFY artChanged)
public:
    struct Factory : UIFactory<SubscriptionsWidget>
    {
    };
    void Construct(IMainMenuScreensManager& mainMenuScreensManager, const SubscriptionsSettings& settings,
        ISubscriptionsService& subscriptionsService);

    Q_INVOKABLE void OnClickTryItButton();

signals:
    void artChanged();

protected:
    void Start() override;

private:
    QStringList Advantages() const;
    Task<> ShowArt();

    IMainMenuScreensManager* _mainMenuScreensManager = nullptr;
    const SubscriptionsSettings* _settings = nullptr;
    ISubscriptionsService* _subscriptionsService = nullptr;
    // Holds the watch that Start sets up.
    Subscription _begins;
    // Null until ShowArt has decoded it.
    QImage _art;
};

class SubscriptionsOffer : public ISubscriptionsOffer
{
public:
    // Has to run before Create, which uses the factory untested.
    void Construct(SubscriptionsWidget::Factory& factory) { _factory = &factory; }
    UIWidget& Create() override { return _factory->Create(); }

private:
    SubscriptionsWidget::Factory* _factory = nullptr;
};

} // namespace Code
