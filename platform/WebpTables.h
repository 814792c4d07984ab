#pragma once

#include <QByteArrayView>
#include <QSize>

namespace Code {

// How many groups of code tables a WebP picture of that size has (as OnlyPictureOf gives it), or its transparency. Only
// what is packed without loss has them, and a few bytes may announce thousands. From any thread; throws ImageError for
// what no decoder would read.
int CountCodeTables(QByteArrayView webp, QSize size);

} // namespace Code
