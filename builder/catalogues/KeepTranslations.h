#pragma once

#include "builder/catalogues/CatalogueItem.h"
#include "platform/JsonValue.h"

#include <QStringList>

namespace Code {

using LostTexts = OrderedMap<QString, QStringList>; // by table: "Stories (en)"

// Restores what the translations of a card, an outfit or a poster have lost since it was published, wherever the
// Russian text is still the same. Returns the restored texts.
LostTexts KeepTranslations(CatalogueItem& item, const Json::Value& published);

} // namespace Code
