/*
 * Opens a file first, then asks /proc where its descriptor lies, so the check concerns the very
 * file that was opened.
 */
#include "platform/OpenInside.h"

#include "platform/Files.h"

#include <QFileInfo>

namespace Code {

QString PlaceOf(const QFile& entry)
{
    return QFileInfo(QString("/proc/self/fd/%1").arg(entry.handle())).symLinkTarget();
}

std::unique_ptr<QFile> OpenInside(const QString& root, const QString& path)
{
    auto file = OpenFile(root + '/' + path);
    // The slash keeps /a/bc from counting as inside /a/b.
    const bool isInside = file && PlaceOf(*file).startsWith(QFileInfo(root).canonicalFilePath() + '/');
    return isInside ? std::move(file) : nullptr;
}

} // namespace Code
