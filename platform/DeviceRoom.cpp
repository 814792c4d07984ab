#include "platform/DeviceRoom.h"

#include "platform/Files.h"
#include "platform/Log.h"

#include <QDateTime>
#include <QDir>
#include <QStandardPaths>

#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <sys/statvfs.h>
#include <unistd.h>

namespace Code {

namespace {

constexpr qint64 MostLeftFree = 200 << 20;
constexpr qint64 BesideAFile = 64 << 10; // its folder, and what else the disk notes of it
constexpr qint64 Now = INT64_MAX;
constexpr auto UntilFirstScreenIsRead = std::chrono::seconds(10);

DeviceRoom::Disk AskSystem(const QString& folder)
{
    const auto path = QFile::encodeName(folder);
    struct statvfs disk = {};
    struct stat about = {};
    if (statvfs(path, &disk) != 0 || stat(path, &about) != 0)
        return {};
    const auto block = qint64(disk.f_frsize);
    return {qint64(disk.f_blocks) * block, qint64(disk.f_bavail) * block, about.st_dev};
}

// Whether there would be more room without it: it is still there, and nobody holds it.
bool TakesRoom(const QString& path)
{
    const int handle = open(QFile::encodeName(path), O_RDONLY | O_CLOEXEC | O_NOFOLLOW);
    const bool takesRoom = handle >= 0 && flock(handle, LOCK_EX | LOCK_NB) == 0;
    if (handle >= 0)
        close(handle);
    return takesRoom;
}

void SetDate(const QString& path, qint64 time)
{
    const timespec at{time / 1000, time % 1000 * 1'000'000};
    const timespec both[]{at, at};
    utimensat(AT_FDCWD, QFile::encodeName(path), both, 0); // it may not be here yet
}

// 0 for what isn't here.
qint64 DateOf(const QString& path)
{
    const QFileInfo file(path);
    return file.exists() ? file.lastModified().toMSecsSinceEpoch() : 0;
}

qint64 SizeOf(const QFileInfo& file)
{
    if (!file.isDir())
        return file.size();
    qint64 size = 0;
    for (const auto& part : QDir(file.filePath()).entryInfoList(QDir::AllEntries | QDir::NoDotAndDotDot))
        size += SizeOf(part);
    return size;
}

} // namespace

DeviceRoom::DeviceRoom() : Ask(AskSystem) {}

DeviceRoom& DeviceRoom::Shared()
{
    static DeviceRoom room;
    return room;
}

void DeviceRoom::Hold(const QFileDevice& file)
{
    flock(file.handle(), LOCK_SH | LOCK_NB);
}

void DeviceRoom::SetDownloads(const QString& folder, std::set<QString> lists)
{
    const std::lock_guard lock(_lock);
    _folder = folder;
    _lists = std::move(lists);
    _open.clear();
    _menu.clear();
    _left.clear();
    _elders.clear();
    _oldestFirst.reset();
    _spare = 0;
}

void DeviceRoom::Write(const QString& path, const QByteArray& bytes, QFileDevice::Permissions permissions)
{
    while (true) {
        const size_t before = _countOfGivenUp;
        try {
            return WriteFile(path, bytes, permissions);
        } catch (const WriteError&) {
            if (!GiveWay(path, bytes.size()) && _countOfGivenUp == before) // another thread may have made the room
                throw;
        }
    }
}

// False when it isn't for lack of room, or when nothing is left to give up.
bool DeviceRoom::GiveWay(const QString& path, qint64 size)
{
    const std::lock_guard lock(_lock);
    const auto disk = Ask(QFileInfo(path).path());
    qint64 missing = size + BesideAFile - disk.Free;
    if (missing <= 0 || disk.Number != Ask(Folder()).Number)
        return false;
    auto things = FindOldestFirst();
    std::ranges::stable_partition(things, [this](const Thing& one) { return !_open.contains(one.Path); });
    bool hasGone = false;
    for (const auto& one : things)
        if (missing > 0 && TakesRoom(one.Path) && GiveUp(one)) {
            missing -= one.Size;
            hasGone = true;
        }
    return hasGone;
}

std::shared_ptr<const void> DeviceRoom::TakeRoom(const QString& path, qint64 size, qint64 isHereAlready)
{
    const std::lock_guard lock(_lock);
    const auto disk = Ask(Folder());
    const auto free = disk.Free + isHereAlready - _promised - std::min(disk.Size / 10, MostLeftFree);
    const auto openedAt = CountsAsOpenedAt(path);
    const bool haveOthersTakenIt = free < 0;
    auto missing = size - (haveOthersTakenIt ? _spare : free);
    for (const auto& one : ChooseFor(path, missing)) {
        if (one.Path != path) // which is about to be replaced
            GiveUp(one);
        missing -= one.Size;
    }
    _spare = haveOthersTakenIt ? -missing : 0;
    _promised += size - isHereAlready;
    return {this, [=, size = size - isHereAlready](const void* room) {
                auto& self = *static_cast<DeviceRoom*>(const_cast<void*>(room));
                const std::lock_guard lock(self._lock);
                self._promised -= size;
                if (openedAt != Now && !self._open.contains(path))
                    SetDate(path, openedAt);
            }};
}

qint64 DeviceRoom::CountsAsOpenedAt(const QString& path) const
{
    if (_open.contains(path))
        return Now;
    const auto left = _left.find(path);
    const auto elder = _elders.find(path);
    const auto date =
        std::max(left == _left.end() ? 0 : left->second, DateOf(elder == _elders.end() ? path : elder->second));
    return date == 0 ? Now : date;
}

DeviceRoom::Things DeviceRoom::ChooseFor(const QString& path, qint64 missing)
{
    if (missing <= 0)
        return {};
    if (!_oldestFirst)
        _oldestFirst = FindOldestFirst();
    auto things = *_oldestFirst;
    std::set<QString> stillRead;
    for (const auto& [newer, elder] : _elders)
        stillRead.insert(elder);
    std::ranges::stable_sort(things, {}, [&](const Thing& one) {
        return one.Path == path ? 0 : stillRead.contains(one.Path) ? 2 : 1; // this one is replaced anyway
    });
    const auto latest = CountsAsOpenedAt(path);
    Things going;
    const auto mayGo = [&](const Thing& one) {
        return one.OpenedAt < latest && !_open.contains(one.Path) && TakesRoom(one.Path);
    };
    for (const auto& one : things)
        if (missing > 0 && (one.Path == path || mayGo(one))) {
            going.push_back(one);
            missing -= one.Size;
        }
    if (missing > 0)
        throw WriteError(path, "there is no room for another download");
    return going;
}

void DeviceRoom::WriteDownload(const QString& path, const QByteArray& bytes)
{
    const auto room = TakeRoom(path, bytes.size());
    WriteFile(path, bytes);
}

void DeviceRoom::KeepDownload(const QString& arrived, const QString& path)
{
    const auto held = OpenFile(arrived);
    const auto size = QFileInfo(arrived).size();
    const auto room = TakeRoom(path, size, size);
    RenameFile(arrived, path);
}

void DeviceRoom::Expect(const QString& download, const QString& elder)
{
    const std::lock_guard lock(_lock);
    _elders.insert_or_assign(download, elder);
}

void DeviceRoom::LeaveAll()
{
    for (const auto& path : _open)
        _left[path] = _openedAt;
    _openedAt = QDateTime::currentMSecsSinceEpoch();
    _open = _menu;
    _oldestFirst.reset();
}

void DeviceRoom::OpenMenu()
{
    const std::lock_guard lock(_lock);
    _menuIsOpenUntil = std::chrono::steady_clock::now() + UntilFirstScreenIsRead;
    LeaveAll();
}

void DeviceRoom::OpenChapter(const std::vector<QString>& downloads)
{
    std::set<QString> open;
    qint64 now = 0;
    {
        const std::lock_guard lock(_lock);
        _menuIsOpenUntil = {};
        LeaveAll();
        for (const auto& path : downloads) {
            _open.insert(path);
            if (const auto elder = _elders.find(path); elder != _elders.end())
                _open.insert(elder->second);
        }
        open = _open;
        now = _openedAt;
    }
    for (const auto& path : open)
        SetDate(path, now);
}

void DeviceRoom::Open(const QString& download)
{
    {
        const std::lock_guard lock(_lock);
        if (std::chrono::steady_clock::now() < _menuIsOpenUntil)
            _menu.insert(download);
        if (!_open.insert(download).second)
            return;
    }
    SetDate(download, QDateTime::currentMSecsSinceEpoch());
}

std::vector<QString> DeviceRoom::GivenUpSince(size_t& known) const
{
    if (known == _countOfGivenUp)
        return {};
    const std::lock_guard lock(_lock);
    return {_givenUp.begin() + ptrdiff_t(std::exchange(known, _givenUp.size())), _givenUp.end()};
}

bool DeviceRoom::GiveUp(const Thing& thing)
{
    const auto gone = thing.Path + ".gone"; // whenever the game ends, a folder is there as a whole or not at all
    if (!QFile::remove(thing.Path) && !(QDir().rename(thing.Path, gone) && QDir(gone).removeRecursively()))
        return false;
    Log::Info("Made room: " + thing.Path);
    if (_oldestFirst)
        std::erase_if(*_oldestFirst, [&](const Thing& one) { return one.Path == thing.Path; });
    _givenUp.push_back(thing.Path);
    _countOfGivenUp = _givenUp.size();
    return true;
}

QString DeviceRoom::Folder() const
{
    return QStandardPaths::writableLocation(QStandardPaths::AppDataLocation) + '/' + _folder;
}

DeviceRoom::Things DeviceRoom::FindOldestFirst() const
{
    Things things;
    if (_folder.isEmpty()) // nobody has told where downloads lie
        return things;
    std::vector<QString> folders{Folder()};
    while (!folders.empty()) {
        const QDir folder(folders.back());
        folders.pop_back();
        for (const auto& file : folder.entryInfoList(QDir::AllEntries | QDir::NoDotAndDotDot | QDir::NoSymLinks))
            if (_lists.contains(file.fileName()))
                continue;
            else if (file.isDir() && !file.fileName().contains('.'))
                folders.push_back(file.filePath());
            else
                things.push_back({file.filePath(), SizeOf(file), file.lastModified().toMSecsSinceEpoch()});
    }
    std::ranges::sort(things, {}, &Thing::OpenedAt);
    return things;
}

} // namespace Code
