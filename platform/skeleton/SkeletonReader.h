#pragma once

#include "platform/Images.h"
#include "platform/skeleton/SkeletonData.h"

#include <QByteArray>

#include <map>
#include <memory>
#include <set>
#include <stdexcept>

namespace Code {

// Says where in its files a skeleton is wrong.
struct SkeletonError : std::runtime_error
{
    using std::runtime_error::runtime_error;
};

// The pictures that an atlas names, at most as many as one may have. What else lies beside them needn't be decoded.
std::set<QString> PagesOf(const QByteArray& atlas);
// With it DecodeImage leaves the pages of one skeleton as they are, and refuses what would be too much together.
class PagesRoom
{
public:
    // For that page, while the room is there.
    WantedSize For(const QByteArray& page);

private:
    qint64 _bytes = 0, _pixels = 0;
};

// From the text of its JSON and its atlas, and the pictures by the names that the atlas gives them; one that is missing
// or empty takes only its regions along. Whatever else is wrong, or too large, refuses the whole. From any thread.
std::shared_ptr<const SkeletonData> ReadSkeleton(
    const QByteArray& json, const QByteArray& atlas, const std::map<QString, QImage>& pictures);

} // namespace Code
