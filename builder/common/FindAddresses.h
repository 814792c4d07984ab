#pragma once

#include "platform/Bundle.h"

#include <set>

namespace Code {

// The pictures, sounds and animations that a record or a table names, as they are called in bundles:
// "assets/assetbundles/tl/tl_1/backgrounds_tl_1/canal.png".
std::set<QString> FindAddresses(const QByteArray& text);
// Goes by the ending. An animation is a folder and has none; its description is a record.
AssetKind KindOfAddress(const QString& address);

} // namespace Code
