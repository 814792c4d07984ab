#pragma once

#include "platform/CanvasGroup.h"
#include "ui/screens/UIElement.h"

namespace Code {

class IFortuneViewNotification;
class IMailService;

// The bar with the menu's places, at the lower edge of every screen that one of them opens.
class BottomBarView : public UIElement
{
    Q_OBJECT
    QML_NAMED_ELEMENT(BottomBarViewBehaviour)
    Q_PROPERTY(CanvasGroup* _canvasGroup MEMBER _canvasGroup)
    Q_PROPERTY(int current MEMBER _current NOTIFY placesChanged)
    Q_PROPERTY(QList<int> openPlaces MEMBER _openPlaces NOTIFY placesChanged)
    Q_PROPERTY(bool hasMail READ HasMail NOTIFY mailChanged)
    Q_PROPERTY(bool wheelCalls READ DoesWheelCall NOTIFY wheelChanged)
public:
    enum Place
    {
        Home,
        Store,
        Wheel,
        Mail,
        Profile
    };
    Q_ENUM(Place)

    Event<Place> Clicked;

    void Construct(IMailService* mailService, IFortuneViewNotification* wheel)
    {
        _mailService = mailService;
        _wheel = wheel;
    }

    void SetVisibility(bool isVisible) { _canvasGroup->SetShown(isVisible); }
    // Where the player is, and where they can go; all other places are closed.
    void SetPlaces(Place current, QList<int> open);
    // To be called when it may have changed whether a letter waits.
    void UpdateMailStatus() { emit mailChanged(); }
    Q_INVOKABLE void choose(int place) { Clicked(Place(place)); }

signals:
    void placesChanged();
    void mailChanged();
    void wheelChanged();

protected:
    void Start() override;

private:
    bool HasMail() const;
    bool DoesWheelCall() const;

    IMailService* _mailService = nullptr;
    IFortuneViewNotification* _wheel = nullptr;
    CanvasGroup* _canvasGroup = nullptr;
    int _current = Home;
    QList<int> _openPlaces;
    Subscriptions _subscriptions;
};

} // namespace Code
