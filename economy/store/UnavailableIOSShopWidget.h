#pragma once

#include "core/Settings.h"
#include "ui/screens/UIFactory.h"
#include "ui/screens/UIWidget.h"

#include <QDesktopServices>
#include <QUrl>

namespace Code {

// The store is closed on this kind of phone; the studio's channels tell where to buy instead.
// Only the gallery shows it.
class UnavailableIOSShopWidget : public UIWidget
{
    Q_OBJECT
    QML_NAMED_ELEMENT(UnavailableIOSShopWidgetBehaviour)
public:
    struct Factory : UIFactory<UnavailableIOSShopWidget>
    {
        bool IsSingle() const override { return false; }
    };

    Q_INVOKABLE void OpenVKGroup() { QDesktopServices::openUrl(Settings::SocialChannelUrl("VK")); }
    Q_INVOKABLE void OpenTelegramGroup() { QDesktopServices::openUrl(Settings::SocialChannelUrl("Telegram")); }
};

} // namespace Code
