#pragma once

#include <QString>

// The studio's pages: the game in the stores, and help for players.
namespace Code::Settings {

QString GooglePlayUrl();
QString AppStoreUrl();
QString RuStoreUrl();
QString SupportUrl();
QString PrivacyPolicyUrl();
QString TermsUrl();

} // namespace Code::Settings
