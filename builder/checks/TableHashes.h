#pragma once

#include "platform/Json.h"

#include <QCryptographicHash>

namespace Code {

// What the content server's tables were like, by their addresses there: "Slides/401?locale=ru".
using TableHashes = OrderedMap<QString, QString>;

inline QString HashOf(const QByteArray& table)
{
    return QCryptographicHash::hash(table, QCryptographicHash::Md5).toHex();
}

} // namespace Code
