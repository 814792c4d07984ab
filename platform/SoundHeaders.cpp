/*
 * Finds the bytes of a file that are sound and lets them be read as one run. FindSound skips
 * leading tags, then hands Ogg and MP3 to their own searches or takes the rest of the file as one
 * part. SoundParts maps a position in that run to the head or to a place in the file.
 */
#include "platform/SoundHeaders.h"

#include "platform/ContentBudget.h"
#include "platform/Mp3Sound.h"
#include "platform/OggSound.h"

#include <QtEndian>

#include <algorithm>

namespace Code {

namespace {

// Names and covers may stand before the sound.
qint64 SkipTags(const FileBytes& file)
{
    constexpr qint64 head = 10;
    qint64 at = 0;
    for (auto tag = file.Read(at, head); tag.startsWith("ID3"); tag = file.Read(at, head)) {
        qint64 size = 0;
        // Seven bits from each byte, the highest first: 0, 0, 2, 1 means 2 * 128 + 1 = 257 bytes
        // behind the head.
        for (qsizetype i = head - 4; i < head; ++i)
            size = size << 7 | (i < tag.size() ? tag[i] & 0x7f : 0);
        at = std::min(at + head + size, file.Size());
    }
    return at;
}

// It tells its size. Whoever writes it into a pipe doesn't know that, and tells far too much.
bool IsWhole(const QByteArray& wav, qint64 size)
{
    const auto told = wav.size() < 8 ? 0 : qFromLittleEndian<quint32>(wav.constData() + 4);
    return told + 8 <= size || told > ContentBudget::Media;
}

} // namespace

void SoundParts::Add(qint64 from, qint64 size)
{
    // A part that goes on where the last one ended needs no entry: after 50 bytes from 100, a part
    // from 150 only adds to the size.
    if (_parts.empty() || from - _parts.back().from != _size - _parts.back().at)
        _parts.push_back({_size, from});
    _size += size;
}

qint64 SoundParts::Read(qint64 at, char* to, qint64 count) const
{
    qint64 read = std::clamp<qint64>(_head.size() - at, 0, count);
    std::copy_n(_head.constData() + std::min(at, qint64(_head.size())), read, to);
    while (read < count) {
        const auto place = at + read - _head.size();
        const auto next = std::ranges::upper_bound(_parts, place, {}, &Part::at);
        const auto end = next == _parts.end() ? _size : next->at;
        // Also keeps std::prev from an empty list, where the end is 0.
        if (place >= end)
            break;
        const auto& part = *std::prev(next);
        const auto found = _file.Read(part.from + place - part.at, to + read, std::min(count - read, end - place));
        if (found == 0)
            break;
        read += found;
    }
    return read;
}

SoundParts FindSound(const FileBytes& file)
{
    const auto from = SkipTags(file), size = file.Size() - from;
    const auto head = file.Read(from, 8);
    if (head.startsWith("OggS"))
        return FindOggSound(file, from);
    if (head.startsWith('\xff'))
        return FindMp3Sound(file, from);
    SoundParts sound(file);
    if (head.startsWith("fLaC") || (head.startsWith("RIFF") && IsWhole(head, size)))
        sound.Add(from, size);
    return sound;
}

} // namespace Code
