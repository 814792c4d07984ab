#include "menu/settings/SocialChannels.h"

#include "core/Settings.h"
#include "server/AnalyticsEvent.h"

#include <QDesktopServices>

namespace Code {

void OpenSocialChannel(const QString& network)
{
    AnalyticsEvent::ClickedSocialMediaButton(network);
    QDesktopServices::openUrl(Settings::SocialChannelUrl(network));
}

} // namespace Code
