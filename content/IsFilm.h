#pragma once

#include <QByteArray>

namespace Code {

// A picture, a sound or a film, as far as its first bytes tell.
bool BeginsLikeMedia(const QByteArray& bytes);
// WebM or MP4. What a network sends in its place, such as a page that asks for a password, is neither; nor is a list of
// addresses, for which a player would ask wherever they lead.
bool IsFilm(const QByteArray& bytes);
// By what the film says of its picture: a player needs memory for a dozen of them.
bool IsTooLargeFilm(const QByteArray& bytes);

} // namespace Code
