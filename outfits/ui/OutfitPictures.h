#pragma once

#include "platform/Task.h"
#include "story/model/OrderedImagePath.h"

#include <QColor>
#include <QImage>

namespace Code {

class IAsyncSpriteCreateService;
class OutfitModelService;

// How a picture lies in its place on the screen.
struct OutfitFrame
{
    QSize Size{}; // of the place, in pixels of the screen
    // The picture's lower and upper edge, as parts of the place's height, counted from below. What stands out is cut
    // off.
    double LowerBound = 0, UpperBound = 1;
    // On a card corners are round, lamplight falls behind whoever stands there, and the picture fades below.
    double CornerRadius = 0;
    QColor Light{};

    friend bool operator==(const OutfitFrame&, const OutfitFrame&) = default;
};

// Makes one picture of an outfit's layers, on a worker and no larger than it is shown.
class OutfitPictures
{
public:
    void Construct(IAsyncSpriteCreateService& sprites, OutfitModelService* outfits)
    {
        _sprites = &sprites;
        _outfits = outfits;
    }

    // Draw and Load wait as long as the server is silent.

    // A layer that can't be had is left out; null when there is none at all.
    Task<QImage> Draw(std::vector<OrderedImagePath> layers, OutfitFrame frame, std::stop_token stop);
    // A single picture, no larger than it takes to fill the room, if one is given. Null when it can't be had.
    Task<QImage> Load(QString path, QSize room, std::stop_token stop);
    // As long as anybody holds this, the last pictures are kept: about sixty cards.
    std::shared_ptr<const void> Keep();

private:
    struct Kept;

    IAsyncSpriteCreateService* _sprites = nullptr;
    OutfitModelService* _outfits = nullptr;
    std::weak_ptr<Kept> _kept;
};

} // namespace Code
