/*
 * Opens the address that Settings gives for the network, using the system's handler.
 */
#include "menu/settings/SocialChannels.h"

#include "core/Settings.h"

#include <QDesktopServices>

namespace Code {

void OpenSocialChannel(const QString& network)
{
    QDesktopServices::openUrl(Settings::SocialChannelUrl(network));
}

} // namespace Code
