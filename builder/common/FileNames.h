#pragma once

#include <QString>

namespace Code::FileNames {

// In Latin letters and lower case, fit for a file, and short enough for one.
QString Latinise(const QString& text);
// Of an address: "/img/Лампа 1.webp" gives "lampa_1_" and a short hash of all of it. A name stands for one picture,
// also when only a part of a story is made anew.
QString Unique(const QString& address);

} // namespace Code::FileNames
