/*
 * Encodes small pictures made in memory as PNG, JPEG and WebP, partly with hand-built chunks, and
 * checks what DecodeImage makes of them: size, pixels, turn and colours, or the kind of error. The
 * helpers build on one another: Plain gives the pixels, Webp and Packed encode them, PartOfPng and
 * PartOfWebp make chunks that tests splice into the bytes. The rest draws a Picture in a window,
 * grabs it and compares single pixels. Tests that decode or compose in the background must wait
 * for the thread pool and then step a FrameLoop before they read a Result.
 */
#include "platform/Picture.h"
#include "platform/FrameLoop.h"
#include "platform/Images.h"
#include "platform/ThreadTime.h"

#include <QBuffer>
#include <QColorSpace>
#include <QImageWriter>
#include <QQuickWindow>
#include <QtEndian>

#include <gmock/gmock.h>

#include <webp/encode.h>
#include <zlib.h>

using namespace Code;
using namespace testing;

namespace {

QByteArray Webp(const QImage& image)
{
    // The encoder reads red, green, blue, alpha in byte order; RGB32 would swap red and blue on a
    // little-endian machine.
    const auto rgba = image.convertToFormat(QImage::Format_RGBA8888);
    uint8_t* made = nullptr;
    const auto size = WebPEncodeLosslessRGBA(rgba.bits(), rgba.width(), rgba.height(), rgba.bytesPerLine(), &made);
    const QByteArray bytes(reinterpret_cast<char*>(made), size);
    // The QByteArray above has its own copy, so the encoder's buffer can go back to libwebp.
    WebPFree(made);
    return bytes;
}

QByteArray Packed(const QImage& image, const char* format)
{
    QBuffer buffer;
    image.save(&buffer, format);
    return buffer.data();
}

QByteArray Png(const QImage& image)
{
    return Packed(image, "png");
}

// A PNG chunk is length, name, content and checksum. The length counts the content alone, while
// the checksum covers the name too: an empty IDAT has length 0 and still a sum over its four
// letters.
QByteArray PartOfPng(const QByteArray& name, const QByteArray& content)
{
    const auto number = [](size_t value) {
        const auto bytes = qToBigEndian(quint32(value));
        return QByteArray(reinterpret_cast<const char*>(&bytes), sizeof bytes);
    };
    const auto named = name + content;
    const auto sum = crc32(0, reinterpret_cast<const Bytef*>(named.data()), uInt(named.size()));
    return number(size_t(content.size())) + named + number(sum);
}

QImage Plain(int width, int height, QColor colour)
{
    // Without transparency the format has no alpha channel, so a test can tell whether decoding
    // adds or loses one. The pixels of a new QImage are undefined until it is filled.
    QImage image(width, height, colour.alpha() < 255 ? QImage::Format_RGBA8888 : QImage::Format_RGB32);
    image.fill(colour);
    return image;
}

TEST(ImagesTest, DecodesWhatTheServerSendsAndReportsWhatIsBroken)
{
    const auto seeThrough = Plain(30, 20, QColor(200, 100, 50, 128)), opaque = Plain(30, 20, Qt::red);
    for (const auto& image : {seeThrough, opaque})
        for (const auto& bytes : {Webp(image), Png(image)}) {
            const auto decoded = DecodeImage(bytes);
            EXPECT_EQ(decoded.size(), QSize(30, 20));
            EXPECT_EQ(decoded.hasAlphaChannel(), image.pixelColor(0, 0).alpha() < 255);
            EXPECT_NEAR(decoded.pixelColor(3, 3).green(), image.pixelColor(3, 3).green(), 1);
        }
    // Noise hardly shrinks, so the cuts below fall into the picture's data and not behind its end.
    // The fixed seed gives the same bytes in each run.
    QImage noise(64, 64, QImage::Format_RGB32);
    QRandomGenerator(1).fillRange(reinterpret_cast<quint32*>(noise.bits()), 64 * 64);
    const auto jpeg = Packed(noise, "jpg");
    // Sixty bytes of the PNG hold its signature (8), its header chunk (25) and little more; three
    // bytes of the JPEG end in the middle of its second marker.
    for (const auto& broken : {QByteArray(), QByteArray("<html>404</html>"), Webp(noise).left(4000),
             Png(noise).left(60), jpeg.left(2000), jpeg.left(3)})
        EXPECT_THROW(DecodeImage(broken), ImageError) << broken.size();
}

TEST(ImagesTest, WhatTakesFarMoreTimeThanItsSizeTellsIsRefused)
{
    const auto small = Plain(30, 20, Qt::red);
    auto arithmetic = Packed(small, "jpg"), endless = Png(small);
    // Changes the frame marker from baseline to arithmetic coding. The rest of the file stays as
    // it was.
    arithmetic.replace("\xff\xc0", "\xff\xc9");
    // The name stands four bytes into its chunk, behind the length, hence the - 4. In go an empty
    // chunk and one that unpacks to 1 MiB, while 30 x 20 pixels of three bytes need less than 2
    // kB. sliced(4) drops the length that qCompress puts before the zlib data.
    endless.insert(endless.indexOf("IDAT") - 4,
        PartOfPng("IDAT", "") + PartOfPng("IDAT", qCompress(QByteArray(1 << 20, '\0')).sliced(4)));
    EXPECT_THROW(DecodeImage(arithmetic), ImageError);
    EXPECT_THROW(DecodeImage(endless), ImageError);
}

// A RIFF chunk is name, little-endian length and content, filled up to an even size. The length
// leaves out the filling: three bytes of content are told as 3 and followed by one zero, 12 bytes
// in all.
QByteArray PartOfWebp(const QByteArray& name, const QByteArray& content)
{
    const auto length = qToLittleEndian(quint32(content.size()));
    return name + QByteArray(reinterpret_cast<const char*>(&length), sizeof length) + content +
           QByteArray(content.size() % 2, '\0');
}

QByteArray WithProfile(const QByteArray& webp, const QByteArray& profile)
{
    // sliced(12) takes off the old RIFF header and "WEBP", so that the picture's own chunk can
    // follow the profile. 0x30 is 0x20 for a colour profile and 0x10 for alpha. The lengths are
    // given because the literals hold zero bytes, at which they would otherwise end.
    return PartOfWebp("RIFF", "WEBP" + PartOfWebp("VP8X", QByteArray("\x30\0\0\0", 4) + QByteArray(6, '\0')) +
                                  PartOfWebp("ICCP", profile) + webp.sliced(12));
}

// Phones and drawing programs save other colours than the screen's, and tell which.
TEST(ImagesTest, ColoursAreThoseThatTheirMakerSaw)
{
    // The largest difference in one channel: (230, 60, 40) and (228, 61, 40) are 2 apart. Alpha is
    // left out, as a JPEG can't keep it.
    const auto distance = [](const QColor& one, const QColor& other) {
        return std::max({std::abs(one.red() - other.red()), std::abs(one.green() - other.green()),
            std::abs(one.blue() - other.blue())});
    };
    for (const auto space : {QColorSpace::SRgb, QColorSpace::DisplayP3, QColorSpace::AdobeRgb})
        for (const auto& colour :
            {QColor(230, 60, 40), QColor(222, 184, 160), QColor(20, 40, 90), QColor(230, 60, 40, 128)})
        {
            auto image = Plain(32, 32, colour);
            // This only labels the pixels as sRGB; the next line then changes their numbers so
            // that they mean the same colour in the other space. Without the label there would be
            // nothing to convert from.
            image.setColorSpace(QColorSpace::SRgb);
            image.convertToColorSpace(space);
            // Qt writes the profile into PNG and JPEG by itself. Webp() passes on bare pixels, so
            // there it is added by hand.
            for (const auto& file :
                {Png(image), Packed(image, "jpg"), WithProfile(Webp(image), QColorSpace(space).iccProfile())})
                for (const int shrink : {1, 2}) {
                    // DecodeImage hands the function the whole size and decodes to what it
                    // returns, here 32 x 32 or 16 x 16. Pixel (5, 5) lies within both.
                    const auto seen = DecodeImage(file, [=](QSize whole) { return whole / shrink; }).pixelColor(5, 5);
                    EXPECT_LE(distance(seen, colour), 3)
                        << seen.name().toStdString() << ' ' << file.left(4).toStdString();
                }
        }
}

// Twice as much light is twice the number there.
TEST(ImagesTest, AGreyOneIsAsBrightAsItsMakerSawIt)
{
    // An ICC profile built by hand: a header of 128 bytes, a table of two entries and their
    // values. The table takes 4 + 2 * 12 bytes, so the white point starts at 156 (0x9c), and with
    // its 20 bytes the curve starts at 176 (0xb0). Whoever changes a part must move these offsets
    // along.
    QByteArray profile(128, '\0');
    profile.replace(8, 1, "\4").replace(12, 12, "mntrGRAYXYZ ").replace(36, 4, "acsp");
    // The curve has one entry, 0x0100, which is an exponent of 1.0 in 8.8 fixed point; the last
    // two bytes fill it up to a multiple of four.
    const QByteArray white = "0000f6d6000100000000d32d", curve = "0000000101000000";
    profile.replace(68, 12, QByteArray::fromHex(white));
    profile += QByteArray::fromHex("00000002") + "wtpt" + QByteArray::fromHex("0000009c00000014") + "kTRC" +
               QByteArray::fromHex("000000b000000010") + "XYZ " + QByteArray::fromHex("00000000" + white) + "curv" +
               QByteArray::fromHex("00000000" + curve);
    // The size is a big-endian number in the first four bytes. It is 192 here, so the last of them
    // is enough.
    profile[3] = char(profile.size());
    const auto grey = Plain(32, 32, QColor(55, 55, 55)).convertToFormat(QImage::Format_Grayscale8);
    // The two ones say that this is part 1 of 1.
    const auto part = QByteArray("ICC_PROFILE\0\1\1", 14) + profile;
    // Goes in right behind the two bytes that start a JPEG. A segment's length counts its own two
    // bytes: 14 + 192 + 2 = 208, which still fits into the low byte.
    const auto jpeg = Packed(grey, "jpg").insert(2, QByteArray("\xff\xe2\0", 3) + char(part.size() + 2) + part);
    // 55 of 255 is 0.216 of full light, and sRGB writes that much light as 0.502, which is 128.
    for (const auto& file : {jpeg, WithProfile(Webp(grey), profile)})
        EXPECT_NEAR(DecodeImage(file).pixelColor(5, 5).green(), 128, 2) << file.left(4).toStdString();
}

TEST(ImagesTest, AProfileThatCantBeReadSpoilsNothing)
{
    const auto image = Plain(30, 20, QColor(230, 60, 40));
    const auto profile = QColorSpace(QColorSpace::DisplayP3).iccProfile();
    // The type of a colour value and its four reserved bytes; the twelve bytes of the value itself
    // follow and are set to zero below.
    const QByteArray value("XYZ \0\0\0\0", 8);
    auto black = profile, forPrint = profile;
    for (auto at = black.indexOf(value); at >= 0; at = black.indexOf(value, at + 8))
        black.replace(at + 8, 12, QByteArray(12, '\0'));
    // Byte 16 of the header names the colours that the profile is for; these pixels have no inks.
    forPrint.replace(16, 4, "CMYK");
    // Cut short, shifted by four bytes, all values black, for other colours, and no profile at
    // all. The WebP is lossless, so the pixels must come back exactly.
    for (const auto& damaged : {profile.left(300), profile.sliced(4), black, forPrint, QByteArray("?")}) {
        const auto seen = DecodeImage(WithProfile(Webp(image), damaged)).pixelColor(3, 3);
        EXPECT_EQ(seen, image.pixelColor(3, 3)) << damaged.size() << ' ' << seen.name().toStdString();
    }
}

// Phones write pictures as they were held, and note down how to turn them.
TEST(ImagesTest, StandsAsItWasTaken)
{
    // Red at the top left, blue at the top right and black below: no two of the eight ways to turn
    // or mirror it look alike.
    auto lying = Plain(40, 20, Qt::black);
    for (int y = 0; y < 10; ++y)
        for (int x = 0; x < 40; ++x)
            lying.setPixelColor(x, y, x < 20 ? Qt::red : Qt::blue);
    const auto png = Png(lying), jpeg = Packed(lying, "jpg"), webp = Webp(lying);
    const auto describe = [](const QByteArray& bytes) {
        QSize told;
        // The function takes the size as offered and notes it. For a picture that is turned by a
        // quarter this must already be the turned size, as the result is compared with it.
        const auto image = DecodeImage(bytes, [&](QSize size) { return told = size; });
        EXPECT_EQ(image.size(), told);
        QByteArray corners = image.width() < image.height() ? "upright:" : "broad:";
        // Top left, top right, bottom left, bottom right, a few pixels inside, where the blur of a
        // JPEG doesn't reach the other colours' halves.
        for (const auto& at : {QPoint(3, 3), QPoint(image.width() - 4, 3), QPoint(3, image.height() - 4),
                 QPoint(image.width() - 4, image.height() - 4)})
        {
            const auto colour = image.pixelColor(at);
            corners += colour.red() > 128 ? " red" : colour.blue() > 128 ? " blue" : " -";
        }
        return corners;
    };
    // By the Exif orientation, which counts from 1. With 6, for example, the picture is turned
    // clockwise by a quarter: red goes from the top left to the top right and blue to the bottom
    // right.
    const char* expected[] = {"broad: red blue - -", "broad: blue red - -", "broad: - - blue red",
        "broad: - - red blue", "upright: red - blue -", "upright: - red - blue", "upright: - blue - red",
        "upright: blue - red -"};
    for (char turn = 1; turn <= 8; ++turn) {
        // The same note in both byte orders: one entry, the orientation, as a 16-bit number.
        // Big-endian its zero byte comes before the turn, little-endian behind it, hence six and
        // seven zeros at the end.
        const auto note = QByteArray::fromHex("4d4d002a000000080001011200030000000100") + turn + QByteArray(6, '\0'),
                   littleFirst =
                       QByteArray::fromHex("49492a000800000001001201030001000000") + turn + QByteArray(7, '\0');
        // Only the JPEG segment has this prefix; the chunks of PNG and WebP hold the bare note.
        const auto exif = QByteArray("Exif\0\0", 6) + note;
        const QByteArray all[] = {QByteArray(png).insert(png.indexOf("IEND") - 4, PartOfPng("eXIf", note)),
            QByteArray(jpeg).insert(2, QByteArray("\xff\xe1\0", 3) + char(exif.size() + 2) + exif),
            webp + PartOfWebp("EXIF", littleFirst)};
        for (const auto& bytes : all)
            EXPECT_EQ(describe(bytes), expected[turn - 1]) << int(turn) << bytes.left(12).toStdString();
    }
}

// Some encoders write a single picture as if it moved, and without what is transparent around it.
TEST(ImagesTest, OneMovingPictureStandsStill)
{
    // Three bytes, little-endian, for values below 256.
    const auto number = [](int value) { return QByteArray(1, char(value)) + QByteArray(2, '\0'); };
    // The format stores half of each offset and sizes less one: a frame of 20 x 10 at (10, 4).
    // Four bytes for duration and flags follow, then the picture without its RIFF header.
    const auto frame =
        PartOfWebp("ANMF", number(10 / 2) + number(4 / 2) + number(19) + number(9) + QByteArray(4, '\0') +
                               Webp(Plain(20, 10, QColor(0, 0, 255, 128))).sliced(12));
    const auto file = [&](int frames) {
        // 0x12 is 0x10 for alpha and 0x02 for animation; the canvas is 40 x 20, again less one.
        return PartOfWebp("RIFF", "WEBP" + PartOfWebp("VP8X", QByteArray("\x12\0\0\0", 4) + number(39) + number(19)) +
                                      PartOfWebp("ANIM", QByteArray(6, '\0')) + frame.repeated(frames));
    };
    for (const int shrink : {1, 2}) {
        const auto image = DecodeImage(file(1), [=](QSize whole) { return whole / shrink; });
        // The loops below run over this size, so a wrong one ends the test here.
        ASSERT_EQ(image.size(), QSize(40, 20) / shrink);
        int seen = 0;
        for (int y = 0; y < image.height(); ++y)
            for (int x = 0; x < image.width(); ++x)
                if (image.pixelColor(x, y).alpha() > 0) {
                    ++seen;
                    EXPECT_TRUE(QRect(10 / shrink, 4 / shrink, 20 / shrink, 10 / shrink).contains(x, y))
                        << x << ' ' << y;
                }
        // The frame's 20 x 10 pixels, or 10 x 5 at half size. Together with the check of their
        // place it shows that the frame is neither moved nor cut nor spread over the canvas.
        EXPECT_EQ(seen, 200 / shrink / shrink);
    }
    EXPECT_THROW(DecodeImage(file(2)), MovingPictureError);
}

QByteArray ThatComesEverFiner(const QImage& image)
{
    QBuffer jpeg;
    QImageWriter writer(&jpeg, "jpg");
    writer.setProgressiveScanWrite(true);
    writer.write(image);
    return jpeg.data();
}

// Hundreds of megabytes out of a few bytes.
TEST(ImagesTest, HugeOnesAreRefusedBeforeTheyTakeTheirRoom)
{
    for (const auto* size : {"\xff\xff\xff\x0f", "\xfe\xff\xff\x01"}) { // 16384 x 16384, 16383 x 2048
        // The four bytes hold width and height less one in 14 bits each, lowest bits first. In the
        // second, 0x01fffffe has 0x3ffe at the bottom, so 16383, and 0x7ff above, so 2048.
        const auto bytes = QByteArray("RIFF\x1a\0\0\0WEBPVP8L\x0d\0\0\0\x2f", 21) + size + QByteArray(9, '\0');
        try {
            DecodeImage(bytes);
            ADD_FAILURE();
        } catch (const ImageError& error) {
            // Nine zero bytes are no picture either, so only the text shows that the size was
            // judged before the data.
            EXPECT_STREQ(error.what(), "the picture is too large");
        }
    }
}

// Such a JPEG needs room for all colours beside the picture, if they aren't coarser than its brightness.
TEST(ImagesTest, AJpegThatComesEverFinerMayBeSmallerThanOthers)
{
    auto bytes = ThatComesEverFiner(Plain(4000, 4000, Qt::red));
    // The brightness is component 1 with two by two samples for one of each colour. Changed to one
    // by one, the colours are just as fine: 16 million samples each instead of 4 million, so 48
    // million in all instead of 24 million.
    const auto brightness = bytes.indexOf("\x01\x22", bytes.indexOf("\xff\xc2"));
    // Must come before the next line, which changes the bytes in place.
    EXPECT_EQ(DecodeImage(bytes).width(), 4000);
    EXPECT_THROW(DecodeImage(bytes.replace(brightness, 2, "\x01\x11")), TooLargeError);
}

// It would take its room twice.
TEST(ImagesTest, AHugeOneIsNotTurned)
{
    // A lossy frame header for 5700 x 5700 (0x1644, little-endian) with nearly nothing behind it.
    const auto plain = PartOfWebp("VP8 ", QByteArray::fromHex("100000"
                                                              "9d012a"
                                                              "44164416") +
                                              QByteArray(9, '\0'));
    // Orientation 6, a quarter turn.
    const auto turned = PartOfWebp("EXIF", QByteArray::fromHex("49492a0008000000010012010300010000000600000000000000"));
    const auto decode = [](const QByteArray& parts) { DecodeImage(PartOfWebp("RIFF", "WEBP" + parts)); };
    EXPECT_THROW(decode(plain + turned), TooLargeError);
    try {
        decode(plain);
    } catch (const ImageError& error) {
        // Complaining about the data means that the size alone was accepted.
        EXPECT_STREQ(error.what(), "the WebP picture is damaged (3)");
    }
}

// Each costs as much time as a whole picture, and nothing stops it.
TEST(ImagesTest, APictureThatRepeatsItsScansIsNone)
{
    auto bytes = ThatComesEverFiner(Plain(64, 64, Qt::red));
    EXPECT_EQ(DecodeImage(bytes).width(), 64);
    // From the last start of a scan up to the end marker: one complete scan, which is put in a
    // hundred times more before the end.
    const auto last = bytes.lastIndexOf("\xff\xda"), end = bytes.lastIndexOf("\xff\xd9");
    bytes.insert(end, bytes.sliced(last, end - last).repeated(100));
    EXPECT_THROW(DecodeImage(bytes), ImageError);
}

// Nobody sees them, and they may cost far more than the picture.
TEST(ImagesTest, WhatStandsAroundAPictureCostsNothing)
{
    // Nearly all zeros, so it packs into some kilobytes; unpacking a hundred of them would yield
    // 790 MB.
    QByteArray profile(7'900'000, '\0');
    qToBigEndian(quint32(profile.size()), profile.data());
    profile.replace(8, 1, "\4").replace(12, 12, "mntrRGB XYZ ").replace(36, 4, "acsp");
    // Keyword "a", its closing zero and the compression method. Chunks of both names, zTXt and
    // iCCP, begin this way.
    const auto packed = QByteArray("a\0\0", 3) + qCompress(profile, 9).mid(4);
    const auto image = Plain(30, 20, QColor(200, 100, 50, 128));
    const auto png = Png(image), jpeg = Packed(image, "jpg");
    const auto inPng = [&](const char* name) {
        return QByteArray(png).insert(png.indexOf("IDAT") - 4, PartOfPng(name, packed).repeated(100));
    };
    const std::pair<const char*, QByteArray> cases[] = {{"texts", inPng("zTXt")}, {"profiles", inPng("iCCP")},
        {"remarks", QByteArray(jpeg).insert(2, QByteArray("\xff\xfe\0\2", 4).repeated(100'000))},
        {"a phone's film", jpeg + QByteArray("\xff\xda").repeated(100)}};
    for (const auto& [what, bytes] : cases) {
        const auto before = ThreadTime();
        EXPECT_EQ(DecodeImage(bytes).size(), QSize(30, 20)) << what;
        EXPECT_LT(ThreadTime() - before, 0.5s) << what;
    }
}

// A few kilobytes may hold a picture that nobody can see whole.
TEST(ImagesTest, PicturesAreAsLargeAsTheyCanBeSeen)
{
    FrameLoop loop;
    const auto seen = AsLargeAsSeen();
    for (const QSize usual : {QSize(1440, 1920), QSize(900, 1600), QSize(1, 1), QSize(2800, 1900)})
        EXPECT_EQ(seen(usual), usual);
    // The narrow ones would shrink to nothing in one direction if both sides were only scaled and
    // rounded.
    for (const QSize huge :
        {QSize(5700, 5700), QSize(16383, 2048), QSize(2048, 16383), QSize(16383, 1), QSize(1, 16383)})
    {
        const auto size = seen(huge);
        EXPECT_FALSE(size.isEmpty());
        EXPECT_LE(size.width() * size.height(), 8'000'000) << huge.width();
        // The height counts only where there is enough of it. 16383 x 2048 scaled down to 8
        // million pixels is about 8000 x 1000, so 950 leaves little to spare.
        EXPECT_TRUE(huge.height() < 1920 || size.height() > 950) << "sharp on the screen";
    }
    const auto picture = Webp(Plain(4096, 4096, Qt::red));
    const auto decoding = {
        DecodeImageAsync(picture), DecodeImageAsync(picture), DecodeImageAsync(Png(Plain(3500, 3500, Qt::red)))};
    // First the decoding must end in the pool, then one step of the loop brings the results to
    // this thread.
    QThreadPool::globalInstance()->waitForDone();
    loop.Step();
    for (const auto& one : decoding)
        EXPECT_EQ(one.Result().size(), QSize(1920, 1920));
    EXPECT_EQ(DecodeImage(picture).size(), QSize(4096, 4096)) << "whoever packs it needs it whole";
}

TEST(ImagesTest, LaterLayersLieOnTop)
{
    FrameLoop loop;
    auto task = ComposeImages({40, 40}, {Plain(40, 40, Qt::red), Plain(20, 20, QColor(0, 0, 255, 128))});
    QThreadPool::globalInstance()->waitForDone();
    loop.Step();
    // Outside the first 20 x 20 pixels, so the small layer must have been stretched over the
    // whole. Blue at 128 of 255 leaves 127 of the red.
    const auto mixed = task.Result().pixelColor(35, 35);
    EXPECT_NEAR(mixed.red(), 127, 2);
    EXPECT_NEAR(mixed.blue(), 128, 2);
}

// A picture of 2:1, red left and blue right, in a square of 100.
TEST(PictureTest, FillsItsPlaceAsTold)
{
    auto image = Plain(40, 20, Qt::red);
    for (int y = 0; y < 20; ++y)
        for (int x = 20; x < 40; ++x)
            image.setPixelColor(x, y, Qt::blue);
    QQuickWindow window;
    window.setColor(Qt::black);
    window.resize(100, 100);
    Picture picture(window.contentItem());
    picture.SetImage(image);
    EXPECT_EQ(picture.implicitWidth(), 40);
    picture.setSize({100, 100});

    // Points are in hundredths of the window, as a grab may have more pixels: in one 200 wide,
    // (20, 50) becomes (40, 100). At (5, 5) Fit leaves the background, since the picture then
    // covers only the rows from 25 to 75.
    const auto colours = [&](Picture::FillMode mode) {
        picture.SetFill(mode);
        const auto seen = window.grabWindow();
        QStringList names;
        for (const auto& at : {QPoint(5, 5), QPoint(20, 50), QPoint(80, 50)})
            names << seen.pixelColor(at * seen.width() / 100).name();
        return names.join(' ');
    };
    EXPECT_EQ(colours(Picture::Stretch), "#ff0000 #ff0000 #0000ff");
    EXPECT_EQ(colours(Picture::Fit), "#000000 #ff0000 #0000ff");
    EXPECT_EQ(colours(Picture::Crop), "#ff0000 #ff0000 #0000ff");
    // At 0 the crop keeps the top. The upright picture is drawn 100 x 200, and row 50 lies in its
    // red half; cropped around the middle, that row would be where blue begins.
    picture.setProperty("cropHeight", 0);
    picture.SetImage(image.transformed(QTransform().rotate(90))); // red above blue
    EXPECT_EQ(colours(Picture::Crop), "#ff0000 #ff0000 #ff0000");
    picture.SetImage({});
    EXPECT_EQ(colours(Picture::Stretch), "#000000 #000000 #000000");
}

TEST(PictureTest, OneOfManyIsInMemoryOnlyUntilItIsDrawn)
{
    // Counts how often it is asked and answers at once, within Show. Unless kept is set, the
    // picture it hands over has no other owner.
    struct : PictureSource
    {
        int asked = 0;
        std::shared_ptr<const QImage> kept; // by somebody else
        Shown Show(Came came) override
        {
            ++asked;
            came(kept ? kept : std::make_shared<const QImage>(Plain(40, 40, Qt::red)));
            return {};
        }
    } source;
    // What the one has on its graphics card the other doesn't know.
    QQuickWindow window, other, third;
    Picture picture(window.contentItem());
    picture.setSize({100, 100});
    picture.SetSource(&source);
    const auto colour = [](QQuickWindow& in) {
        in.setColor(Qt::black);
        in.resize(100, 100);
        return in.grabWindow().pixelColor(50, 50).name();
    };
    // The second round must draw what the window already has: the picture has let go of the image,
    // and the source isn't asked again.
    for (int i = 0; i < 2; ++i) {
        EXPECT_EQ(colour(window), "#ff0000");
        EXPECT_TRUE(picture.Image().isNull());
        picture.update();
    }
    EXPECT_EQ(source.asked, 1);

    // The first drawing finds nothing for this window, the event loop then lets the picture ask
    // its source, and the second drawing shows the answer.
    const auto colourOnceAsked = [&](QQuickWindow& in) {
        colour(in);
        QCoreApplication::processEvents();
        return colour(in);
    };
    // A dot of 2 x 2 pixels in the middle, right where colour() looks. It stays pure blue only if
    // the image isn't made smaller first.
    auto withADot = Plain(40, 40, Qt::red);
    for (const auto& at : {QPoint(19, 19), {20, 19}, {19, 20}, {20, 20}})
        withADot.setPixelColor(at, Qt::blue);
    source.kept = std::make_shared<const QImage>(withADot);
    for (auto* next : {&other, &third}) {
        picture.setParentItem(next->contentItem());
        EXPECT_EQ(colourOnceAsked(*next), "#0000ff");
    }
    // Once for the first window and once for each of the two new ones.
    EXPECT_EQ(source.asked, 3);
    picture.setProperty("fitsWindow", true);
    // Drawn this small, the picture may be taken in small too; grown again, it mustn't stay
    // coarse.
    picture.setSize({5, 5});
    picture.setParentItem(window.contentItem());
    colourOnceAsked(window);
    picture.setSize({100, 100});
    EXPECT_EQ(colourOnceAsked(window), "#0000ff") << "as sharp as before";

    picture.setParentItem(other.contentItem());
    colour(other);
    // The drawing above has found nothing to show, but the question waits for the event loop. It
    // must not reach the source that has been taken away.
    picture.SetSource(nullptr); // before it could ask
    QCoreApplication::processEvents();
    EXPECT_EQ(colour(other), "#000000");
}

// Black and white stripes, each a pixel wide.
TEST(PictureTest, ALargeOneIsSmoothInASmallWindow)
{
    auto image = Plain(101, 100, Qt::black).convertToFormat(QImage::Format_RGBX8888);
    for (int y = 0; y < 100; ++y)
        for (int x = 0; x < 101; x += 2)
            image.setPixelColor(x, y, Qt::white);
    const auto contrast = [&](int width) {
        QQuickWindow window;
        window.resize(width, width);
        Picture picture(window.contentItem());
        picture.setProperty("fitsWindow", true);
        picture.SetImage(image);
        // The item keeps its full size and is shrunk by its scale alone, so smoothing has to heed
        // the scale and not just width and height.
        picture.setSize(image.size());
        picture.setTransformOrigin(QQuickItem::TopLeft);
        picture.setScale(width / 101.0);
        const auto seen = window.grabWindow();
        // Neighbouring pixels differ by 255 when stripes are drawn one to one. At half size each
        // pixel covers about two stripes, and only an even grey gives 0.
        return std::abs(seen.pixelColor(20, 20).red() - seen.pixelColor(21, 20).red());
    };
    EXPECT_EQ(contrast(50), 0);
    EXPECT_EQ(contrast(101), 255);
}

} // namespace
