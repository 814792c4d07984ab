#pragma once

#include "ui/screens/UIFactory.h"
#include "ui/screens/UIWidget.h"

namespace Code {

// Donuts that a subscription brings. Unseen until it is told how many. Only the gallery shows its two kinds.
class SubscriptionRewardWidget : public UIWidget
{
    Q_OBJECT
    Q_PROPERTY(int days MEMBER _days NOTIFY shown) // away; 0 when that doesn't matter
    Q_PROPERTY(int donuts MEMBER _donuts NOTIFY shown)
    QML_ANONYMOUS
public:
    Q_INVOKABLE virtual void OnClickOkButton() { Close(); }

signals:
    void shown();

protected:
    void ShowReward(int days, int donuts)
    {
        _days = days;
        _donuts = donuts;
        emit shown();
    }

private:
    int _days = 0, _donuts = 0;
};

// For the days on which the player wasn't here.
class GetRewardForSubscriptionWidget : public SubscriptionRewardWidget
{
    Q_OBJECT
    QML_NAMED_ELEMENT(GetRewardForSubscriptionWidgetBehaviour)
public:
    struct Factory : UIFactory<GetRewardForSubscriptionWidget>
    {
    };
    void Show(int days, int donuts) { ShowReward(days, donuts); }
};

class GetInstantlyRewardForSubscriptionWidget : public SubscriptionRewardWidget
{
    Q_OBJECT
    QML_NAMED_ELEMENT(GetInstantlyRewardForSubscriptionWidgetBehaviour)
public:
    struct Factory : OverlayUIFactory<GetInstantlyRewardForSubscriptionWidget>
    {
    };
    Event<> OnClaimed;

    void Show(int donuts) { ShowReward(0, donuts); }
    void OnClickOkButton() override
    {
        OnClaimed();
        Close();
    }
};

// Says that a subscription runs already. Only the gallery shows it: the game has a popup for that.
class AvailableLaterWidget : public UIWidget
{
    Q_OBJECT
    QML_NAMED_ELEMENT(AvailableLaterWidgetBehaviour)
public:
    struct Factory : OverlayUIFactory<AvailableLaterWidget>
    {
    };
};

} // namespace Code
