#pragma once

#include "menu/settings/SocialChannels.h"
#include "ui/screens/UIFactory.h"
#include "ui/screens/UIWidget.h"

namespace Code {

// Invites to where the studio and its readers meet.
class SocialWidget : public UIWidget
{
    Q_OBJECT
    QML_NAMED_ELEMENT(SocialWidgetBehaviour)
public:
    struct Factory : UIFactory<SocialWidget>
    {
    };

    Q_INVOKABLE void open(const QString& network) { OpenSocialChannel(network); }
};

} // namespace Code
