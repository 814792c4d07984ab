#pragma once

#include "content/FilmPictures.h"

#include <map>

namespace Code {

// What a film says of its pictures, in the words of Matroska.
struct FilmKind
{
    QByteArray name, head = {};
    std::map<int, qint64> shape = {}, colours = {};
};

// A film as players get it: written anew in Matroska, with one track of pictures and nothing else. So no library reads
// what else a file may hold.
class PlainFilm
{
public:
    // No more comes of a film than it has bytes.
    explicit PlainFilm(qint64 bytes);

    // False for all but VP8, VP9 and H.264.
    bool Begin(const FilmKind& kind);
    bool HasBegun() const { return bool(_read); }
    // In the order in which they are decoded, which may not be that of their times; those are in milliseconds. What
    // comes before 0 isn't seen, but the others may need it.
    void Add(QByteArrayView picture, double time);
    QByteArray Finish();

private:
    void WriteNext(qint64 timeOfFollowing);
    void BeginCluster(qint64 time);
    void EndCluster();
    QByteArray Index(qsizetype moved) const;
    void Correct(qsizetype end, const QByteArray& number); // known only now

    std::function<FilmPicture(QByteArrayView)> _read;
    QByteArray _film; // as far as it is written
    qint64 _bytes, _bytesLeft, _picturesLeft, _count = 0, _hidden = 0, _lost = 0, _pixels = 0;
    double _begin = 0;
    qint64 _last = 0, _time = 0; // after the beginning: of the last picture, and of the cluster
    FilmPicture _next;           // isn't written yet
    qint64 _timeOfNext = 0;
    std::map<qint64, qsizetype> _wholeOnes; // where these clusters begin, by their times
    // Where these numbers end. The last one ends the film's head.
    qsizetype _segment = 0, _length = 0, _cluster = 0, _unseen = 0, _lengthOfPicture = 0;
};

} // namespace Code
