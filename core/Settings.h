#pragma once

#include <QString>

// Where the stores show the game.
namespace Code::Settings {

QString GooglePlayUrl();
QString AppStoreUrl();
QString RuStoreUrl();

} // namespace Code::Settings
