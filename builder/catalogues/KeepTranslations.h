#pragma once

#include "platform/JsonValue.h"

#include <QStringList>

namespace Code {

// What the translations of a card, an outfit or a poster have lost since that was published is taken from there, as
// long as the Russian is the same. Gives the texts.
QStringList KeepTranslations(Json::Value& record, const Json::Value& published);

} // namespace Code
