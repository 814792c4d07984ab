/*
 * Picks bundle addresses out of raw text by pattern, without parsing it, and tells their kind by
 * the ending.
 */
#include "builder/common/FindAddresses.h"

#include <QRegularExpression>

namespace Code {

std::set<QString> FindAddresses(const QByteArray& text)
{
    // The mark before an address must be there but isn't captured, so attribute values and element
    // texts both match.
    static const QRegularExpression address(
        "[\">](assets/assetbundles/[^\"<]+)", QRegularExpression::CaseInsensitiveOption);
    std::set<QString> addresses;
    for (auto found = address.globalMatch(QString::fromUtf8(text)); found.hasNext();)
        addresses.insert(found.next().captured(1).replace("&amp;", "&"));
    return addresses;
}

AssetKind KindOfAddress(const QString& address)
{
    return address.endsWith(".png")   ? AssetKind::Picture
           : address.endsWith(".mp3") ? AssetKind::Sound
                                      : AssetKind::Record;
}

} // namespace Code
