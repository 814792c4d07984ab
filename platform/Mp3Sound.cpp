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
qsizetype PlaceOfLength(const QByteArray& sound)
{
    const auto tag = Frame(sound).tag;
    for (const auto& [name, place, length] :
        {std::tuple("Xing", tag, tag + 8), {"Info", tag, tag + 8}, {"VBRI", 36, 50}})
        if (sound.mid(place, 4) == name && length + 4 <= sound.size())
            return length;
    return 0;
}

} // namespace

QByteArray FindMp3Sound(QByteArrayView file)
{
    QByteArray sound;
    quint32 frames = 0;
    bool isInside = false; // else another one has to follow: covers have such bytes, too
    while (!file.isEmpty()) {
        const Frame frame(file);
        const auto rest = file.sliced(std::min(frame.size, file.size()));
        isInside = frame.size > 0 && frame.size <= file.size() &&
                   (isInside || rest.isEmpty() || Frame(rest).kind == frame.kind);
        if (isInside) {
            sound.append(file.first(frame.size));
            ++frames;
        }
        file = isInside ? rest : file.sliced(1);
    }
    if (frames == 0)
        return {};
    if (PlaceOfLength(sound) > 0)
        --frames;
    else {
        auto silent = sound.first(Frame::Head);
        silent[2] = char((silent[2] & 0x0c) | 0x90); // large enough
        const Frame frame(silent);
        silent.resize(frame.size, '\0');
        sound.prepend(silent.replace(frame.tag, 4, "Info").replace(frame.tag + 7, 1, "\1"));
    }
    auto* length = sound.data() + PlaceOfLength(sound);
    if (qFromBigEndian<quint32>(length) < frames) // more when a part is missing
        qToBigEndian(frames, length);
    return sound;
}

} // namespace Code
