#include "platform/Mp3Sound.h"

#include <QtEndian>

namespace Code {

namespace {

// Its first four bytes tell how it is packed.
struct Frame
{
    static constexpr qsizetype Head = 4;

    explicit Frame(QByteArrayView bytes);

    quint32 kind = 0;   // the same in all of a sound
    qsizetype size = 0; // 0 when none begins there
    qsizetype tag = 0;  // where the first one may tell how many follow
};

Frame::Frame(QByteArrayView bytes)
{
    if (bytes.size() < Head || bytes[0] != '\xff')
        return;
    const auto head = qFromBigEndian<quint32>(bytes.data());
    constexpr int rates[][3] = {{11025, 12000, 8000}, {}, {22050, 24000, 16000}, {44100, 48000, 32000}};
    constexpr int kbits[][16] = {{0, 8, 16, 24, 32, 40, 48, 56, 64, 80, 96, 112, 128, 144, 160},
        {0, 32, 40, 48, 56, 64, 80, 96, 112, 128, 160, 192, 224, 256, 320}};
    constexpr quint32 mark = 0x7ff, noVersion = 1, first = 3, layer3 = 1, noRate = 3, mono = 3;
    const quint32 version = head >> 19 & 3, layer = head >> 17 & 3, rate = head >> 10 & 3;
    const bool isFirst = version == first, isMono = (head >> 6 & 3) == mono;
    const int bits = kbits[isFirst][head >> 12 & 15] * 1000;
    if (head >> 21 != mark || version == noVersion || layer != layer3 || rate == noRate || bits == 0)
        return;
    kind = (head & 0xfffe0c00) | isMono; // with version, layer and rate
    size = (isFirst ? 144 : 72) * bits / rates[version][rate] + (head >> 9 & 1);
    tag = Head + (isFirst ? (isMono ? 17 : 32) : (isMono ? 9 : 17));
}

// Where the first frame tells how many follow; 0 when it has sound instead.
qsizetype PlaceOfLength(const QByteArray& frame)
{
    const auto tag = Frame(frame).tag;
    constexpr char tellsLength = 1;
    for (const auto* name : {"Xing", "Info"})
        if (frame.mid(tag, 4) == name && tag + 12 <= frame.size() && frame[tag + 7] & tellsLength)
            return tag + 8;
    return frame.mid(36, 4) == "VBRI" && frame.size() >= 54 ? 50 : 0;
}

// One that has nothing but room for the length.
QByteArray SilentFrame(QByteArray like)
{
    like.truncate(Frame::Head);
    like[2] = char((like[2] & 0x0c) | 0x90); // large enough
    const Frame frame(like);
    like.resize(frame.size, '\0');
    return like.replace(frame.tag, 4, "Info").replace(frame.tag + 7, 1, "\1");
}

} // namespace

SoundParts FindMp3Sound(const FileBytes& file, qint64 from)
{
    const auto bytes = file.Read(from, file.Size() - from);
    SoundParts sound(file);
    QByteArray first;
    quint32 frames = 0;    // behind it
    bool isInside = false; // else another one has to follow: covers have such bytes, too
    for (qsizetype at = 0; at < bytes.size();) {
        const auto rest = QByteArrayView(bytes).sliced(at);
        const Frame frame(rest);
        isInside = frame.size > 0 && frame.size <= rest.size() &&
                   (isInside || frame.size == rest.size() || Frame(rest.sliced(frame.size)).kind == frame.kind);
        const auto size = isInside ? frame.size : 1;
        const bool isFirst = isInside && first.isEmpty();
        if (isFirst)
            first = bytes.mid(at, size);
        if (isInside && !(isFirst && PlaceOfLength(first) > 0)) {
            sound.Add(from + at, size);
            ++frames;
        }
        at += size;
    }
    if (first.isEmpty())
        return sound;
    if (PlaceOfLength(first) == 0)
        first = SilentFrame(first);
    auto* length = first.data() + PlaceOfLength(first);
    const auto told = qFromBigEndian<quint32>(length);
    if (frames < 0.99 * told)
        return {};
    if (told < frames)
        qToBigEndian(frames, length);
    sound.Begin(first);
    return sound;
}

} // namespace Code
