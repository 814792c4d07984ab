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
// Limits how large the pages of one skeleton may be together. DecodeImage takes what For gives as the wanted size: a
// page keeps its own size, or is refused when there is no more room.
class PagesRoom
{
public:
    // For one page. The result mustn't outlive this object.
    WantedSize For(const QByteArray& page);

private:
    qint64 _bytes = 0, _pixels = 0;
};

// Reads a skeleton from the text of its JSON, its atlas, and the pictures by the names that the atlas gives them. Where
// a picture is missing or empty, only the shapes that show it are left out. Whatever else is wrong, or too large,
// refuses the whole. From any thread.
std::shared_ptr<const SkeletonData> ReadSkeleton(
    const QByteArray& json, const QByteArray& atlas, const std::map<QString, QImage>& pictures);

} // namespace Code
