/*
 * Finds the picture for an offer and publishes it as its image. Kinds in the table have a picture
 * of their own among the game's resources; other kinds show a part of their story's banner, or the
 * general picture when there is no story or no banner. Each change of kind or story starts a new
 * load with a stop token.
 */
#include "economy/promotions/OfferArt.h"

#include "platform/Files.h"
#include "platform/FrameLoop.h"
#include "platform/Images.h"
#include "story/gameplay/StoryBanners.h"
#include "story/model/StoriesModelsStorage.h"

#include <QPainter>

namespace Code {

namespace {

constexpr const char* AnyDonuts = "lacking"; // for a story without a banner
const std::map<QString, QString> Pictures = {
    {"Newbie", "newcomer"},
    {"NewbieRepeat", "newcomer"},
    {"Santa", "santa"},
    {"Lacking", AnyDonuts},
    {"PostSubscription", "subscription"},
};

// What a panel shows of a story's banner; below its middle it fades away like the other pictures.
constexpr double BannerWidth = 1080;
// Measured on a banner 1080 wide. One of 540 gives a scale of 0.5, so its 492 by 390 pixels from
// (24, 30) are stretched to 984 by 780.
constexpr QRect Part(48, 60, 984, 780);
constexpr double FadeFrom = 430, FadeTo = 778;

Task<QImage> ReadPicture(const QString& name, std::stop_token stop)
{
    return DecodeImageAsync(ReadFile(":/Game/offer_" + name + ".webp"), stop);
}

QImage CutOut(const QImage& banner)
{
    const double scale = banner.width() / BannerWidth;
    QImage part(Part.size(), QImage::Format_ARGB32_Premultiplied);
    part.fill(Qt::transparent);
    QPainter painter(&part);
    painter.setRenderHint(QPainter::SmoothPixmapTransform);
    painter.drawImage(part.rect(), banner, QRectF(QPointF(Part.topLeft()) * scale, QSizeF(Part.size()) * scale));
    QLinearGradient fade(0, FadeFrom, 0, FadeTo);
    // The stops follow a curve that is flat at both ends: a fifth of the way down about 0.1 is
    // gone, halfway 0.5.
    for (int step = 0; step <= 10; ++step) {
        const double at = step / 10., gone = at * at * (3 - 2 * at);
        fade.setColorAt(at, QColor::fromRgbF(0, 0, 0, float(1 - gone)));
    }
    // DestinationIn keeps the banner's colours and multiplies them by the gradient's alpha, so the
    // gradient's black doesn't show.
    painter.setCompositionMode(QPainter::CompositionMode_DestinationIn);
    painter.fillRect(part.rect(), fade);
    return part;
}

} // namespace

void OfferArt::Construct(StoriesModelsStorage& stories, StoryBanners& banners)
{
    _stories = &stories;
    _banners = &banners;
}

void OfferArt::Awake()
{
    connect(this, &OfferArt::kindChanged, this, &OfferArt::Load);
    // Properties set before the connection was made don't trigger a load, hence one at the start.
    Load();
}

void OfferArt::Load()
{
    const auto stop = _loading.Restart();
    if (const auto picture = Pictures.find(_kind); picture != Pictures.end())
        Forget(Show(ReadPicture(picture->second, stop), stop));
    else
        Forget(Show(LoadStory(stop), stop));
}

Task<> OfferArt::Show(Task<QImage> picture, std::stop_token stop)
{
    const auto image = co_await picture;
    // The kind may have changed while the picture was loading; a stopped load must not replace the
    // newer image.
    ThrowIfStopped(stop);
    _image = image;
    emit imageChanged();
}

Task<QImage> OfferArt::LoadStory(std::stop_token stop) const
{
    const auto story = _stories->GetStoryModelById(_storyId);
    const auto banner = story ? co_await _banners->LoadStoryBanner(story, stop) : QImage();
    if (banner.isNull())
        co_return co_await ReadPicture(AnyDonuts, stop);
    co_return co_await OnWorker([banner] { return CutOut(banner); }, stop);
}

} // namespace Code
