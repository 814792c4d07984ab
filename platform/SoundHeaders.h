#pragma once

#include <QByteArrayView>

namespace Code {

// A few bytes of an Ogg file may announce so many code words that libvorbis, which lays them on the stack, ends the
// program before the first sample. So this is asked before anything opens a sound: false when its headers announce too
// much, or are cut off. Other kinds have no such headers.
bool MayBeOpened(QByteArrayView sound);
// The same of all sounds within a film, whose players use libvorbis, too.
bool MaySoundsBeOpened(QByteArrayView film);

} // namespace Code
