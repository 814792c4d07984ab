#include "platform/Images.h"

#include "platform/FrameLoop.h"
#include "platform/OnlyPicture.h"
#include "platform/WebpTables.h"

#include <QBuffer>
#include <QGuiApplication>
#include <QImageReader>
#include <QPainter>
#include <QQuickWindow>
#include <QScreen>
#include <QSemaphore>

#include <webp/decode.h>
#include <webp/encode.h>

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

// A picture that lies on its side changes its width for its height when it is turned.
QSize Turned(QSize size, int turn)
{
    return turn > 4 ? size.transposed() : size;
}

QImage Turned(QImage image, int turn)
{
    constexpr int mirrored = 1, upsideDown = 2, turns[]{0, 0, 1, 3, 2, 2, 0, 1, 3};
    if (const int change = turns[turn])
        image.mirror(change & mirrored, change & upsideDown);
    if (turn > 4)
        image = image.transformed(QTransform().rotate(90));
    return image; // the only one: whoever asks for the bytes of a shared picture has them copied
}

// The same part of a sheet that is shown in another size.
QRect Scaled(QRect part, QSize from, QSize to)
{
    const auto scale = [](int begin, int length, qint64 whole, qint64 wanted) {
        const auto at = begin * wanted / whole;
        return std::pair(int(at), int(((begin + length) * wanted + whole - 1) / whole - at));
    };
    const auto [x, width] = scale(part.x(), part.width(), from.width(), to.width());
    const auto [y, height] = scale(part.y(), part.height(), from.height(), to.height());
    return {x, y, width, height};
}

bool IsDrawnByCard()
{
    static const bool isIt = !qobject_cast<QGuiApplication*>(QCoreApplication::instance()) ||
                             QQuickWindow::sceneGraphBackend() != "software";
    return isIt;
}

// Into QuickestToDraw, in the colours of the screen.
void Finish(QImage& image, const QByteArray& profile)
{
    const bool alpha = image.hasAlphaChannel();
    if (const auto toScreen = ToScreen(profile).value_or(QColorTransform()); !toScreen.isIdentity()) {
        // Converted in place first: for others Qt would make a second picture.
        image.convertTo(alpha ? QImage::Format_ARGB32_Premultiplied : QImage::Format_RGB32);
        image.applyColorTransform(toScreen);
    }
    image.convertTo(QuickestToDraw(alpha));
}

// libwebp makes a picture smaller while it decodes, so the result never exists in its full size.
QImage DecodeWebp(const OnlyPicture& picture, const WantedSize& wantedSize, MemoryBudget& memory)
{
    const auto* data = reinterpret_cast<const uint8_t*>(picture.bytes.constData());
    WebPDecoderConfig config;
    WebPInitDecoderConfig(&config);
    Check(WebPGetFeatures(data, picture.bytes.size(), &config.input));
    const QRect drawn(0, 0, config.input.width, config.input.height);
    const auto place = picture.place.isNull() ? drawn : picture.place;
    const QSize sheet = picture.place.isNull() ? drawn.size() : picture.sheet;
    if (place.size() != drawn.size() || !QRect({}, sheet).contains(place))
        Fail("the WebP picture is damaged");
    const bool alpha = config.input.has_alpha || place.size() != sheet;
    constexpr int lossy = 1, lying = 5; // which takes as much again to be turned
    const bool isPlain = config.input.format == lossy && !alpha && picture.turn < lying;
    CheckSize(sheet, isPlain ? ContentBudget::Pixels : ContentBudget::WebpPixelsIn(picture.bytes.size()));
    const QSize size = Turned(wantedSize(Turned(sheet, picture.turn)), picture.turn);
    const int codeTables = CountCodeTables(picture.bytes, drawn.size());
    if (codeTables > ContentBudget::CodeTables)
        Fail("the WebP picture has too many code tables");
    const RoomToDecode room(sheet, codeTables);
    auto taken = TakeMemory(size, memory);
    QImage image(size, QuickestToDraw(alpha));
    if (image.isNull())
        Fail("there is no memory for the picture");
    if (place.size() != sheet)
        image.fill(Qt::transparent);
    const auto part = Scaled(place, sheet, size);
    const auto before = part.y() * image.bytesPerLine() + 4 * part.x();
    config.options.use_scaling = part.size() != drawn.size();
    config.options.scaled_width = part.width();
    config.options.scaled_height = part.height();
    config.output.colorspace = IsDrawnByCard() ? (alpha ? MODE_rgbA : MODE_RGBA) : (alpha ? MODE_bgrA : MODE_BGRA);
    config.output.is_external_memory = 1;
    config.output.u.RGBA = {image.bits() + before, int(image.bytesPerLine()), size_t(image.sizeInBytes() - before)};
    Check(WebPDecode(data, picture.bytes.size(), &config));
    Finish(image, picture.profile);
    return Counted(Turned(std::move(image), picture.turn), std::move(taken));
}

QImage DecodeWithQt(const OnlyPicture& picture, const WantedSize& wantedSize, MemoryBudget& memory)
{
    QBuffer buffer;
    buffer.setData(picture.bytes);
    QImageReader reader(&buffer, picture.format);
    const QSize whole = reader.size();
    if (whole.isEmpty())
        Fail("the picture is unreadable: " + reader.errorString());
    // With 16 bits for each colour it is twice as large at first, and Qt's readers keep to the same memory.
    const bool isDeep = QImage::toPixelFormat(reader.imageFormat()).bitsPerPixel() > 32;
    const int most = ContentBudget::PixelsIn(picture.bytes.size(), isDeep ? 12 : picture.bytesOfPixel);
    CheckSize(whole, isDeep ? std::min(most, ContentBudget::Pixels / 2) : most);
    const QSize size = Turned(wantedSize(Turned(whole, picture.turn)), picture.turn);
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
    Finish(image, picture.profile);
    return Counted(Turned(std::move(image), picture.turn), std::move(taken));
}

} // namespace

QImage::Format QuickestToDraw(bool hasAlpha)
{
    if (IsDrawnByCard())
        return hasAlpha ? QImage::Format_RGBA8888_Premultiplied : QImage::Format_RGBX8888;
    return hasAlpha ? QImage::Format_ARGB32_Premultiplied : QImage::Format_RGB32;
}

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
    const auto picture = OnlyPictureOf(bytes);
    const auto decode = picture.format == QByteArrayView("webp") ? DecodeWebp : DecodeWithQt;
    return decode(picture, wantedSize, memory);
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
    const bool isPlain = image.format() == QuickestToDraw(true) || image.format() == QuickestToDraw(false);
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
            QImage whole(size, QuickestToDraw(true));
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
