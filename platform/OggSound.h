#pragma once

#include <QByteArray>

namespace Code {

// The pages of the first sound. A few bytes may announce more than any sound needs, and take minutes, or end the
// program. Empty when there is no such sound, or a part of it is missing.
QByteArray FindOggSound(QByteArrayView file);

} // namespace Code
