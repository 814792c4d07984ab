#pragma once

#include <QString>

// The studio's pages (the game in the stores, help for players) and others' servers.
namespace Code::Settings {

// By which the stores know the game.
QString ApplicationId();
// The game there: in the store's own application where the system has it, else in a browser.
QString GooglePlayUrl();
QString AppStoreUrl();
QString RuStoreUrl();
// The same in the store for which this build is made, or where its settings name another page (`StorePageUrl`).
QString StorePageUrl();
QString SupportUrl();
QString PrivacyPolicyUrl();
QString TermsUrl();
// Speaks the daytime protocol.
QString NetworkTimeHost();
// "VK", "Telegram", "TikTok"
QString SocialChannelUrl(const QString& network);

} // namespace Code::Settings
