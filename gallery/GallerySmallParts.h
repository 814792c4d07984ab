#pragma once

#include "core/AppSettingsConfig.h"
#include "features/in_gallery_only/SubscriptionBonusView.h"
#include "ui/loading/ScreenBlackout.h"
#include "ui/parts/BlinkView.h"
#include "ui/parts/Sparks.h"
#include "ui/screens/UIFactory.h"
#include "ui/screens/UIWidget.h"

namespace Code {

struct CallingWheel : IFortuneViewNotification
{
    bool IsNotificationEnabled() const override { return true; }
};

// What elsewhere is seen only at times: a blackout that comes and goes, sparks behind something chosen, the wheel when
// it calls, the frame rate. And what templates can do without a class of their own.
class GallerySmallParts : public UIWidget
{
    Q_OBJECT
    Q_PROPERTY(Code::ScreenBlackout* _blackout MEMBER _blackout)
    Q_PROPERTY(Code::Sparks* _sparks MEMBER _sparks)
    Q_PROPERTY(Code::SubscriptionBonusView* _bonus MEMBER _bonus)
    QML_NAMED_ELEMENT(GallerySmallPartsBehaviour)
public:
    // The settings are those of a build that shows its frame rate.
    struct Factory : UIFactory<GallerySmallParts, AppSettingsConfig>
    {
    };

protected:
    void Start() override
    {
        _bonus->SetText("+50");
        FadeInAndOut();
    }

private:
    void FadeInAndOut()
    {
        _sparks->Burst(3s);
        _blackout->ChangeVisibility(
            1, 1.2s, 1s, true, [this] { _blackout->ChangeVisibility(0, 0s, 0.5s, true, [this] { FadeInAndOut(); }); });
    }

    ScreenBlackout* _blackout = nullptr;
    Sparks* _sparks = nullptr;
    SubscriptionBonusView* _bonus = nullptr;
};

} // namespace Code
