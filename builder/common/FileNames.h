#pragma once

#include <QString>

namespace Code::FileNames {

QString SpaceToUnderscore(QString text);
// Without $ * < > : / | ? " and backslashes.
QString RemoveIllegalCharacters(QString text);
// In Latin letters and lower case, fit for a file, and short enough for one.
QString Latinise(const QString& text);
// The last part of an address, without its ending: "/img/Лампа 1.webp" gives "lampa_1".
QString Clean(const QString& address);
// With a short hash of the whole address: a name stands for one picture, also when only a part of a story is made anew.
QString Unique(const QString& address);

} // namespace Code::FileNames
