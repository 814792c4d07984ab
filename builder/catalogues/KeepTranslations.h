#pragma once

#include "platform/JsonValue.h"

#include <QStringList>

namespace Code {

// Restores what the translations of a card, an outfit or a poster have lost since it was published, wherever the
// Russian text is still the same. Returns the restored texts.
QStringList KeepTranslations(Json::Value& record, const Json::Value& published);

} // namespace Code
