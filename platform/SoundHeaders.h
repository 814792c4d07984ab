#pragma once

#include "platform/FileBytes.h"

#include <vector>

namespace Code {

// The parts of a file that are one sound, read as if nothing stood around them.
class SoundParts
{
public:
    SoundParts(FileBytes file = {}) : _file(std::move(file)) {}
    void Add(qint64 from, qint64 size);
    // Puts bytes before them that the file doesn't have.
    void Begin(QByteArray head) { _head = std::move(head); }

    qint64 Size() const { return _head.size() + _size; }
    qint64 SizeOfFile() const { return _file.Size(); }
    qint64 Held() const { return _file.Held() + qint64(_parts.size() * sizeof(Part)); } // in memory
    qint64 Read(qint64 at, char* to, qint64 count) const;

private:
    struct Part
    {
        qint64 at;   // behind the head
        qint64 from; // in the file
    };

    FileBytes _file;
    QByteArray _head;
    std::vector<Part> _parts;
    qint64 _size = 0; // of all parts
};

// What libraries are given of a file: one sound in MP3, WAV, FLAC, Vorbis or Opus, as encoders write it, without tags,
// covers and whatever else stands around it. Empty when there is no such sound, or a part of it is missing.
SoundParts FindSound(const FileBytes& file);

} // namespace Code
