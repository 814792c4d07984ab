#pragma once

#include "platform/DeviceRoom.h"
#include "tests/support/FullDisk.h"

#include <QDirIterator>

namespace Code {

// A disk of so many bytes, as DeviceRoom sees it, with all that lies in a folder.
class SmallDevice
{
public:
    SmallDevice(const QString& folder, qint64 size) : _folder(folder), _size(size)
    {
        DeviceRoom::Shared().Ask = [this](const QString&) { return Ask(); };
    }
    SmallDevice(const SmallDevice&) = delete;
    ~SmallDevice() { DeviceRoom::Shared().Ask = _before; }

    qint64 Free() const { return std::max<qint64>(0, _size - _others - Used()); }
    void LetOthersTake(qint64 bytes) { _others = bytes; }
    // Others take the rest: nothing can be written any more, until somebody has looked for room.
    void Fill()
    {
        _others = _size - Used();
        _full.emplace();
    }

private:
    DeviceRoom::Disk Ask()
    {
        _full.reset();
        return {_size, Free(), 1};
    }
    qint64 Used() const
    {
        qint64 used = 0;
        for (QDirIterator files(_folder, QDir::Files, QDirIterator::Subdirectories); files.hasNext();)
            used += files.nextFileInfo().size();
        return used;
    }

    const QString _folder;
    const qint64 _size;
    qint64 _others = 0;
    std::optional<FullDisk> _full;
    const std::function<DeviceRoom::Disk(const QString&)> _before = DeviceRoom::Shared().Ask;
};

} // namespace Code
