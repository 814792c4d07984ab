#pragma once

#include <QStorageInfo>

namespace Code {

class DiskSpaceChecker
{
public:
    // What the game may still use of the folder's disk.
    static double GetFreeDiskSpaceInMb(const QString& folderPath)
    {
        const QStorageInfo disk(folderPath);
        if (!disk.isValid())
            throw std::runtime_error("no disk holds " + folderPath.toStdString());
        return disk.bytesAvailable() / double(1 << 20);
    }
};

} // namespace Code
