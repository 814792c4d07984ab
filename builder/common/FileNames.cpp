#include "builder/common/FileNames.h"

#include "core/BundleDownloaderExtensions.h"

#include <QCryptographicHash>

namespace Code {

namespace {

QString SpaceToUnderscore(QString text)
{
    return text.replace(' ', '_');
}

// Removes what file systems forbid, and "#", "?" and "%", which have a meaning of their own in an address.
QString RemoveIllegalCharacters(QString text)
{
    return text.removeIf([](QChar one) { return QStringView(u"$*<>:/|?\"\\#%").contains(one) || one < u' '; });
}

} // namespace

QString FileNames::Latinise(const QString& text)
{
    constexpr int longest = 60; // characters: file systems limit the bytes, and a prefix and an ending are added
    auto latin = RemoveIllegalCharacters(BundleDownloaderExtensions::Translit(text)).left(longest);
    if (!latin.isEmpty() && latin.back().isHighSurrogate()) // half a character
        latin.chop(1);
    return SpaceToUnderscore(latin).toLower();
}

QString FileNames::Unique(const QString& address)
{
    auto name = address.section('/', -1);
    for (const char* ending : {".webp", ".png", ".jpg", ".mp3", ".wav", ".zip"})
        name.remove(ending);
    return Latinise(name) + '_' + QCryptographicHash::hash(address.toUtf8(), QCryptographicHash::Md5).toHex().left(8);
}

} // namespace Code
