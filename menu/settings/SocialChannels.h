#pragma once

#include <QString>

namespace Code {

// The studio's channel in a network: "VK", "Telegram", "TikTok".
void OpenSocialChannel(const QString& network);

} // namespace Code
