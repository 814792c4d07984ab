#include "platform/Images.h"

#include "platform/FrameLoop.h"
#include "platform/WebpTables.h"

#include <QBuffer>
#include <QGuiApplication>
#include <QImageReader>
#include <QPainter>
#include <QScopeGuard>
#include <QScreen>
#include <QSemaphore>
#include <QtEndian>

#include <webp/decode.h>
#include <webp/encode.h>
#include <zlib.h>

namespace Code {

namespace {

[[noreturn]] void Fail(const QString& why)
{
    throw ImageError(why.toStdString());
}

std::shared_ptr<const void> TakeMemory(QSize size, MemoryBudget& memory)
{
    auto taken = memory.Take(4LL * size.width() * size.height());
    if (!taken)
        throw NoRoomError("there are too many large pictures");
    return taken;
}

void CheckSize(QSize whole, int most)
{
    if (qint64(whole.width()) * whole.height() > most)
        throw TooLargeError("the picture is too large");
}

// Room for decoding one picture. All that are being decoded take no more of it together than the largest may alone.
class RoomToDecode
{
public:
    explicit RoomToDecode(QSize whole, int codeTables = 0)
    {
        constexpr int pixelsOfTables = ContentBudget::CodeTable / 4;
        const int pixels =
            std::min(whole.width() * whole.height() + codeTables * pixelsOfTables, ContentBudget::Pixels);
        _room.acquire(pixels);
        _taken = QSemaphoreReleaser(_room, pixels);
        _memory = TakeMemory(whole, ContentBudget::Memory);
    }

private:
    static inline QSemaphore _room{ContentBudget::Pixels};
    QSemaphoreReleaser _taken;
    std::shared_ptr<const void> _memory;
};

// Ties the memory that was taken for a picture to it: the last copy of the picture gives it back.
QImage Counted(QImage image, std::shared_ptr<const void> memory)
{
    struct Kept
    {
        QImage image;
        std::shared_ptr<const void> memory;
    };
    auto* kept = new Kept{std::move(image), std::move(memory)};
    auto& whole = kept->image;
    return QImage(
        whole.bits(), whole.width(), whole.height(), whole.bytesPerLine(), whole.format(),
        [](void* it) { delete static_cast<Kept*>(it); }, kept);
}

const char* Name(VP8StatusCode status)
{
    switch (status) {
    case VP8_STATUS_OUT_OF_MEMORY: return "out of memory";
    case VP8_STATUS_BITSTREAM_ERROR: return "damaged";
    case VP8_STATUS_UNSUPPORTED_FEATURE: return "of an unsupported kind";
    case VP8_STATUS_NOT_ENOUGH_DATA: return "cut off";
    default: return "unreadable";
    }
}

void Check(VP8StatusCode status)
{
    if (status != VP8_STATUS_OK)
        Fail(QString("the WebP picture is %1 (%2)").arg(Name(status)).arg(status));
}

// libwebp makes a picture smaller while it decodes, so the result never exists in its full size.
QImage DecodeWebp(const QByteArray& bytes, const WantedSize& wantedSize, MemoryBudget& memory)
{
    const auto* data = reinterpret_cast<const uint8_t*>(bytes.constData());
    WebPDecoderConfig config;
    WebPInitDecoderConfig(&config);
    Check(WebPGetFeatures(data, bytes.size(), &config.input));
    const bool alpha = config.input.has_alpha;
    const QSize whole(config.input.width, config.input.height);
    constexpr int lossy = 1;
    const bool isPlain = config.input.format == lossy && !alpha;
    CheckSize(whole, isPlain ? ContentBudget::Pixels : ContentBudget::WebpPixelsIn(bytes.size()));
    const QSize size = wantedSize(whole);
    const int codeTables = CountCodeTables(bytes, whole);
    if (codeTables > ContentBudget::CodeTables)
        Fail("the WebP picture has too many code tables");
    const RoomToDecode room(whole, codeTables);
    auto taken = TakeMemory(size, memory);
    QImage image(size, alpha ? QImage::Format_RGBA8888_Premultiplied : QImage::Format_RGBX8888);
    if (image.isNull())
        Fail("there is no memory for the picture");
    config.options.use_scaling = size != whole;
    config.options.scaled_width = size.width();
    config.options.scaled_height = size.height();
    config.output.colorspace = alpha ? MODE_rgbA : MODE_RGBA;
    config.output.is_external_memory = 1;
    config.output.u.RGBA = {image.bits(), int(image.bytesPerLine()), size_t(image.sizeInBytes())};
    Check(WebPDecode(data, bytes.size(), &config));
    return Counted(std::move(image), std::move(taken));
}

// What is left of a PNG or a JPEG for its decoder, which would unpack or compare whatever else stands there.
struct OnlyPicture
{
    const char* format;
    QByteArray bytes;
    bool isDeep = false; // takes more memory and time than others, as PixelsIn says
};

// Each part has its length before its name, and a checksum at its end.
std::vector<QByteArrayView> PartsOfPng(QByteArrayView png)
{
    constexpr qsizetype signature = 8, around = 12;
    std::vector<QByteArrayView> parts;
    for (auto rest = png.sliced(std::min(signature, png.size())); rest.size() >= around;) {
        parts.push_back(rest.first(std::min(rest.size(), around + qsizetype(qFromBigEndian<quint32>(rest.data())))));
        rest = rest.sliced(parts.back().size());
    }
    return parts;
}

// Without texts and profiles: nobody sees them, and a few kilobytes of them may unpack to gigabytes.
OnlyPicture OnlyPictureOfPng(const QByteArray& png)
{
    OnlyPicture picture{"png", png.left(8)};
    for (const auto part : PartsOfPng(png)) {
        const auto name = part.sliced(4, 4);
        const bool isNeeded = name.front() >= 'A' && name.front() <= 'Z'; // PNG marks needed parts by a capital
        if (isNeeded || name == "tRNS")
            picture.bytes += part;
        if (name == "IHDR")
            picture.isDeep = part.size() > 16 && part[16] == 16; // bits of each colour
    }
    return picture;
}

// Behind its last row a PNG may go on for a gigabyte, which would be unpacked, too.
void CheckRows(QByteArrayView png, QSize whole)
{
    const auto most = 8 * (qint64(whole.width()) + 1) * whole.height(); // no pixel takes more than eight bytes
    z_stream unpacking{};
    inflateInit(&unpacking);
    const auto end = qScopeGuard([&] { inflateEnd(&unpacking); });
    std::array<Bytef, 1 << 16> rows;
    for (const auto part : PartsOfPng(png)) {
        if (part.sliced(4, 4) != "IDAT")
            continue;
        unpacking.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(part.data() + 8));
        unpacking.avail_in = uInt(part.size() - 12);
        do {
            unpacking.next_out = rows.data();
            unpacking.avail_out = uInt(rows.size());
            const int result = inflate(&unpacking, Z_NO_FLUSH);
            if (result != Z_OK && result != Z_BUF_ERROR) // that only wants the next part
                return;
            if (qint64(unpacking.total_out) > most)
                Fail("the picture has more rows than it says");
        } while (unpacking.avail_out == 0);
    }
}

// Where a JPEG's next part begins: with 0xff and its name. Among pixels, too, there is 0xff, before a zero or a mark
// from which they can be read anew.
qsizetype FindPartOfJpeg(const QByteArray& jpeg, qsizetype from)
{
    for (auto at = jpeg.indexOf('\xff', from); at >= 0 && at + 1 < jpeg.size(); at = jpeg.indexOf('\xff', at + 1))
        if (const auto name = uchar(jpeg[at + 1]); name >= 0xc0 && name < 0xff && (name < 0xd0 || name > 0xd7))
            return at;
    Fail("the picture is cut off");
}

// Without remarks, each of which costs more time than the last, and without the film that phones put behind a picture.
// One with arithmetic coding, which takes a hundred times as long, is left without its frame: nothing decodes it.
OnlyPicture OnlyPictureOfJpeg(const QByteArray& jpeg)
{
    constexpr char scan = '\xda', exif = '\xe1', end = '\xd9';
    constexpr QByteArrayView frames = "\xc0\xc1\xc2", others = "\xc4\xdb\xdd\xe0\xee"; // tables, kinds of colours
    OnlyPicture picture{"jpg", jpeg.left(2)};
    int scans = 0;
    bool hasExif = false;
    for (qsizetype at = FindPartOfJpeg(jpeg, 2), next = 0; jpeg[at + 1] != end; at = next) {
        const char name = jpeg[at + 1];
        // Where no length follows, no part does, either.
        const auto length = qFromBigEndian<quint16>(jpeg.data() + std::min(at + 2, jpeg.size() - 2));
        const auto pixels = at + 2 + std::max<qsizetype>(2, length);
        next = FindPartOfJpeg(jpeg, pixels);
        const auto part = jpeg.sliced(at, (name == scan ? next : pixels) - at);
        const bool isFrame = frames.contains(name), isFirstExif = name == exif && !hasExif && part.mid(4, 4) == "Exif";
        if (name == scan && ++scans > ContentBudget::Scans) // nothing stops Qt while it decodes
            Fail("the picture has too many scans");
        if (isFrame || name == scan || isFirstExif || others.contains(name))
            picture.bytes += part;
        picture.isDeep |= isFrame && part.mid(9, 1) == "\4"; // colours
        hasExif |= isFirstExif;
    }
    picture.bytes += "\xff\xd9";
    return picture;
}

QImage DecodeWithQt(const OnlyPicture& picture, const WantedSize& wantedSize, MemoryBudget& memory)
{
    QBuffer buffer;
    buffer.setData(picture.bytes);
    QImageReader reader(&buffer, picture.format);
    reader.setAutoTransform(true); // a phone's picture lies as the phone was held, and says how to turn it
    QSize whole = reader.size();
    if (reader.transformation() & QImageIOHandler::TransformationRotate90)
        whole.transpose();
    if (whole.isEmpty())
        Fail("the picture is unreadable: " + reader.errorString());
    CheckSize(whole, ContentBudget::PixelsIn(picture.bytes.size(), picture.isDeep));
    const QSize size = wantedSize(whole);
    if (picture.format == QByteArrayView("png"))
        CheckRows(picture.bytes, whole);
    const RoomToDecode room(whole);
    auto taken = TakeMemory(size, memory);
    auto image = reader.read();
    if (image.isNull())
        Fail("the picture is unreadable: " + reader.errorString());
    if (size != image.size()) {
        // Converted in place first: scaling would begin by making a second whole picture.
        image.convertTo(image.hasAlphaChannel() ? QImage::Format_ARGB32_Premultiplied : QImage::Format_RGB32);
        image = image.scaled(size, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
    }
    image.convertTo(image.hasAlphaChannel() ? QImage::Format_RGBA8888_Premultiplied : QImage::Format_RGBX8888);
    return Counted(std::move(image), std::move(taken));
}

} // namespace

QByteArray EncodeWebp(const QImage& image)
{
    const auto pixels = image.convertToFormat(QImage::Format_RGBA8888);
    uint8_t* packed = nullptr;
    const auto size =
        WebPEncodeRGBA(pixels.constBits(), pixels.width(), pixels.height(), int(pixels.bytesPerLine()), 90, &packed);
    const std::unique_ptr<uint8_t, decltype(&WebPFree)> owner(packed, &WebPFree);
    if (size == 0)
        Fail("the picture can't be packed as WebP");
    return QByteArray(reinterpret_cast<const char*>(packed), qsizetype(size));
}

QImage DecodeImage(const QByteArray& bytes, const WantedSize& wantedSize, MemoryBudget& memory)
{
    if (bytes.startsWith("RIFF") && bytes.mid(8, 7) == "WEBPVP8")
        return DecodeWebp(bytes, wantedSize, memory);
    if (bytes.startsWith("\x89PNG"))
        return DecodeWithQt(OnlyPictureOfPng(bytes), wantedSize, memory);
    if (bytes.startsWith("\xff\xd8"))
        return DecodeWithQt(OnlyPictureOfJpeg(bytes), wantedSize, memory);
    Fail("this is no picture");
}

WantedSize AsLargeAsSeen()
{
    constexpr double strongestZoom = 1.5;
    // The game's pictures are drawn for a window of this size. On a smaller screen they aren't made smaller.
    QSize window(1080, 1920);
    for (const auto* screen : QGuiApplication::screens()) {
        const QSizeF pixels = QSizeF(screen->size()) * screen->devicePixelRatio();
        window = window.expandedTo(QSizeF(pixels.width(), strongestZoom * pixels.height()).toSize());
    }
    return [window](QSize whole) {
        // A wide picture fills the window's height and is seen part by part, as it moves along. An endlessly wide one
        // is made smaller still.
        const double side = std::max(window.width(), window.height()), most = 2 * side * side;
        QSizeF size = QSizeF(whole).scaled(window, Qt::KeepAspectRatioByExpanding);
        if (const double pixels = size.width() * size.height(); pixels > most)
            size *= std::sqrt(most / pixels);
        return size.width() < whole.width() ? size.toSize().expandedTo({1, 1}) : whole;
    };
}

Task<QImage> DecodeImageAsync(QByteArray bytes, std::stop_token stop)
{
    return OnWorker(
        [bytes = std::move(bytes), size = AsLargeAsSeen()] { return DecodeImage(bytes, size); }, std::move(stop));
}

QImage CopyPart(const QImage& image, QRect part)
{
    auto taken = ContentBudget::Pictures.Take(4LL * part.width() * part.height());
    return taken ? Counted(image.copy(part), std::move(taken)) : QImage();
}

// Four pixels become one. Twice as quick as scaling, and the compiler does several at a time.
QImage Halve(const QImage& image)
{
    const bool isPlain =
        image.format() == QImage::Format_RGBA8888_Premultiplied || image.format() == QImage::Format_RGBX8888;
    if (!isPlain || image.width() < 2 || image.height() < 2)
        return image.scaled(image.size() / 2, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
    QImage half(image.width() / 2, image.height() / 2, image.format());
    for (int y = 0; y < half.height(); ++y) {
        const uchar *upper = image.constScanLine(2 * y), *lower = image.constScanLine(2 * y + 1);
        uchar* line = half.scanLine(y);
        for (int x = 0; x < half.width(); ++x)
            for (int i = 0; i < 4; ++i)
                line[4 * x + i] =
                    uchar((upper[8 * x + i] + upper[8 * x + 4 + i] + lower[8 * x + i] + lower[8 * x + 4 + i] + 2) / 4);
    }
    return half;
}

Task<QImage> ComposeImages(QSize size, std::vector<QImage> layers, std::stop_token stop)
{
    return OnWorker(
        [size, layers = std::move(layers)] {
            QImage whole(size, QImage::Format_RGBA8888_Premultiplied);
            whole.fill(Qt::transparent);
            QPainter painter(&whole);
            painter.setRenderHint(QPainter::SmoothPixmapTransform);
            for (const auto& layer : layers)
                painter.drawImage(whole.rect(), layer);
            return whole;
        },
        std::move(stop));
}

} // namespace Code
