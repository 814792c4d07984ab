#pragma once

#include <QByteArray>
#include <QString>

#include <stdexcept>

namespace Code {

// A picture, a sound or a film, as far as its first bytes tell.
bool BeginsLikeMedia(const QByteArray& bytes);

struct FilmError : std::runtime_error
{
    using std::runtime_error::runtime_error;
};

// Its pictures are of a kind that the game doesn't show, such as HEVC or AV1.
struct FilmKindError : FilmError
{
    using FilmError::FilmError;
};

// The pictures are so large that a player, which keeps about a dozen of them, would need too much memory.
struct TooLargeFilmError : FilmError
{
    using FilmError::FilmError;
};

// There is less than a picture a second, and they don't come in the order in which they are seen: players lose them.
struct SlowFilmError : FilmError
{
    using FilmError::FilmError;
};

// Makes of a WebM or MP4 film what a player needs to show it: one track of pictures in VP8, VP9 or H.264. All else
// stays out, so that no library reads it: sound, which films have none of here, subtitles, covers, and whatever else a
// file may hold. Throws FilmError for what is no film, such as a network's page that asks for a password, or a list of
// addresses, for which a player would ask wherever they lead.
QByteArray OnlyPictures(const QByteArray& film);
// Its maker put an MP4 film together out of parts without packing it anew: players also see what lies between them.
// Throws as OnlyPictures does.
bool IsSpliced(const QByteArray& film);

// How the pictures of what came out are to be seen, as far as players don't go by it.
struct FilmLook
{
    int turn = 0;      // in degrees, such as those of a phone that was held upright
    double aspect = 0; // their width where their height is 1; 0 where it is as each pixel is a square
    qint64 begin = 0;  // in milliseconds: what comes before that was cut off, but players need it for the rest
};
FilmLook ReadLook(const QString& path);

} // namespace Code
