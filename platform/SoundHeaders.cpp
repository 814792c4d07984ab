#include "platform/SoundHeaders.h"

#include "platform/Mp3Sound.h"
#include "platform/OggSound.h"

namespace Code {

namespace {

// It would bring its tags along.
bool HasMp3(QByteArrayView wav)
{
    constexpr QByteArrayView format = "fmt ", mp3("\x55\0", 2);
    for (auto at = wav.indexOf(format); at >= 0; at = wav.indexOf(format, at + 1))
        if (wav.size() >= at + 10 && wav.sliced(at + 8, 2) == mp3)
            return true;
    return false;
}

} // namespace

QByteArray FindSound(const QByteArray& file)
{
    QByteArrayView sound = file;
    while (sound.startsWith("ID3")) { // names and covers
        constexpr qsizetype head = 10;
        qsizetype size = 0;
        for (qsizetype at = head - 4; at < head; ++at)
            size = size << 7 | (at < sound.size() ? sound[at] & 0x7f : 0);
        sound = sound.sliced(std::min(head + size, sound.size()));
    }
    if (sound.startsWith("OggS"))
        return FindOggSound(sound);
    if (sound.startsWith('\xff'))
        return FindMp3Sound(sound);
    const bool isWav = sound.startsWith("RIFF") && !HasMp3(sound);
    return isWav || sound.startsWith("fLaC") ? file.right(sound.size()) : QByteArray();
}

} // namespace Code
