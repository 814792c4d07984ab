#include "builder/common/FileNames.h"

#include "core/BundleDownloaderExtensions.h"

namespace Code {

QString FileNames::SpaceToUnderscore(QString text)
{
    return text.replace(' ', '_');
}

QString FileNames::RemoveIllegalCharacters(QString text)
{
    return text.removeIf([](QChar one) { return QStringView(u"$*<>:/|?\"\\").contains(one); });
}

QString FileNames::Latinise(const QString& text)
{
    return SpaceToUnderscore(RemoveIllegalCharacters(BundleDownloaderExtensions::Translit(text))).toLower();
}

QString FileNames::Clean(const QString& address)
{
    auto name = address.section('/', -1);
    for (const char* ending : {".webp", ".png", ".jpg", ".mp3", ".wav", ".zip"})
        name.remove(ending);
    return Latinise(name);
}

} // namespace Code
