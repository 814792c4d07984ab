/*
 * Gives the QML disk cache a folder named after the program file's time of change and size, once
 * all else beside it is deleted.
 */
#include "platform/TemplateCache.h"

#include <QDateTime>
#include <QDir>
#include <QStandardPaths>

namespace Code {

void KeepTemplatesOfBuild(const QString& program)
{
    const QFileInfo file(program);
    // A file of 5000 bytes, changed at millisecond 1700000000000, gives "1700000000000-5000".
    const auto build = QString("%1-%2").arg(file.lastModified().toMSecsSinceEpoch()).arg(file.size());
    const QDir all(QStandardPaths::writableLocation(QStandardPaths::CacheLocation) + "/qmlcache");
    for (const auto& old : all.entryInfoList(QDir::AllEntries | QDir::NoDotAndDotDot))
        if (old.fileName() != build)
            old.isDir() ? QDir(old.filePath()).removeRecursively() : QFile::remove(old.filePath());
    qputenv("QML_DISK_CACHE_PATH", QFile::encodeName(all.filePath(build)));
}

} // namespace Code
