#pragma once

#include <QString>

namespace Code::FileNames {

// In Latin letters and lower case, fit for a file, and short enough for one.
QString Latinise(const QString& text);
// Makes a file name of an address: "/img/Лампа 1.webp" becomes "lampa_1_" and a short hash of the whole address. So a
// name always means the same picture, also when only a part of a story is built again.
QString Unique(const QString& address);

} // namespace Code::FileNames
