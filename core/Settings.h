#pragma once

#include <QString>

// The studio's pages (the game in the stores, help for players) and others' servers.
namespace Code::Settings {

// By which the stores know the game.
QString ApplicationId();
QString GooglePlayUrl();
QString AppStoreUrl();
QString RuStoreUrl();
// The game in the store, for a browser.
QString StorePageUrl();
QString SupportUrl();
QString PrivacyPolicyUrl();
QString TermsUrl();
// Speaks the daytime protocol.
QString NetworkTimeHost();
// "VK", "Telegram", "TikTok"
QString SocialChannelUrl(const QString& network);

} // namespace Code::Settings
