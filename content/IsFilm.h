#pragma once

#include <QByteArray>

namespace Code {

// WebM or MP4. What a network sends in its place, such as a page that asks for a password, is neither; nor is a list of
// addresses, for which a player would ask wherever they lead.
inline bool IsFilm(const QByteArray& bytes)
{
    return bytes.startsWith("\x1a\x45\xdf\xa3") || bytes.mid(4, 4) == "ftyp";
}

} // namespace Code
