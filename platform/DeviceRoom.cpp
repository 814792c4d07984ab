/*
 * Makes room on the disk by deleting the downloads that were opened longest ago. Write tries first
 * and gives something up only when that fails; TakeRoom reckons beforehand, deletes what it must
 * and promises the room until its result is released. A file's modification time serves as the
 * date of its last opening, so the order outlasts the game. `_open`, `_menu` and `_elders` tell
 * what should stay, and `_oldestFirst` keeps the sorted list between calls; they are used under
 * `_lock`. SetDownloads has to come first, as no downloads are found without a folder.
 */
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
    // `f_bavail` leaves out the blocks that are reserved for the system, and `st_dev` tells one
    // disk from another.
    return {qint64(disk.f_blocks) * block, qint64(disk.f_bavail) * block, about.st_dev};
}

// Whether there would be more room without it: it is still there, and nobody holds it.
bool TakesRoom(const QString& path)
{
    const int handle = open(QFile::encodeName(path), O_RDONLY | O_CLOEXEC | O_NOFOLLOW);
    // Only a trial: the exclusive lock is refused while a reader has the shared one from Hold, and
    // closing the handle gives it back at once.
    const bool takesRoom = handle >= 0 && flock(handle, LOCK_EX | LOCK_NB) == 0;
    if (handle >= 0)
        close(handle);
    return takesRoom;
}

void SetDate(const QString& path, qint64 time)
{
    // 1234 ms become 1 s and 234,000,000 ns.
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

// It may have come a moment ago, and not be in its place yet. An old one was left by a game that was killed.
bool IsArriving(const QFileInfo& file)
{
    return file.suffix() == "part" && file.lastModified().secsTo(QDateTime::currentDateTime()) < 60;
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
    // The lock lasts as long as the file stays open, and several readers can share it.
    flock(file.handle(), LOCK_SH | LOCK_NB);
}

void DeviceRoom::SetDownloads(const QString& folder, std::set<QString> lists)
{
    // `_promised` isn't reset, because rooms that are still held subtract their share when they
    // are released.
    const std::lock_guard lock(_lock);
    _folder = folder;
    _lists = std::move(lists);
    _open.clear();
    _menu.clear();
    _dates.clear();
    _elders.clear();
    _oldestFirst.reset();
    _spare = 0;
}

void DeviceRoom::Write(const QString& path, const QByteArray& bytes, QFileDevice::Permissions permissions)
{
    while (true) {
        // Read before the attempt, so that a deletion by another thread in the meantime leads to
        // another try. Each new try needs something to have been given up, so the loop ends when
        // nothing more goes.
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
    // With 4 MB free, a file of 10 MB lacks 6 MB and 64 KB. If nothing is lacking, the write
    // failed for another reason, and if the downloads lie on another disk, deleting them wouldn't
    // help.
    qint64 missing = size + BesideAFile - disk.Free;
    if (missing <= 0 || disk.Number != Ask(Folder()).Number)
        return false;
    auto things = FindOldestFirst();
    // What is open now goes last, but it may go; within both groups the oldest stays first.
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
    // A tenth of the disk stays free, at most 200 MB. With 500 MB free on a large disk and 100 MB
    // promised, 200 MB are left to take. What has arrived already is missing from `Free`, so it is
    // added back.
    const auto free = disk.Free + isHereAlready - _promised - std::min(disk.Size / 10, MostLeftFree);
    const auto openedAt = FindDate(path);
    const bool haveOthersTakenIt = free < 0;
    // If the reserve itself is used up, a download makes room only for its own size, not for the
    // whole shortage. Say 30 MB are wanted and an old download of 40 MB goes: the 10 MB left over
    // become `_spare`, and the next one of 12 MB has to find only 2 MB.
    auto missing = size - (haveOthersTakenIt ? _spare : free);
    // ChooseFor throws if there isn't enough, before anything is deleted or promised.
    for (const auto& one : ChooseFor(path, missing)) {
        if (one.Path != path) // which is about to be replaced
            GiveUp(one);
        missing -= one.Size;
    }
    _spare = haveOthersTakenIt ? -missing : 0;
    _promised += size - isHereAlready;
    // The pointer owns no memory; its deleter takes back the promise. A download that replaces an
    // older one gets the former date again, or it would seem to have been opened just now.
    return {this, [=, came = Thing{path, size, openedAt}](const void* room) {
                auto& self = *static_cast<DeviceRoom*>(const_cast<void*>(room));
                const std::lock_guard lock(self._lock);
                self._promised -= size - isHereAlready;
                if (openedAt != 0)
                    self.PutInOrder(came);
            }};
}

void DeviceRoom::PutInOrder(const Thing& came)
{
    SetDate(came.Path, came.OpenedAt);
    if (!_oldestFirst)
        return;
    std::erase_if(*_oldestFirst, [&](const Thing& one) { return one.Path == came.Path; });
    // Inserted at its place by date, which spares another search through the folders.
    _oldestFirst->insert(std::ranges::upper_bound(*_oldestFirst, came.OpenedAt, {}, &Thing::OpenedAt), came);
}

qint64 DeviceRoom::FindDate(const QString& path) const
{
    const auto known = _dates.find(path);
    const auto elder = _elders.find(path);
    // A download that is to replace an elder goes by the elder's date on disk. 0 means that
    // neither a date nor a file is known.
    return std::max(known == _dates.end() ? 0 : known->second, DateOf(elder == _elders.end() ? path : elder->second));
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
    // The file that is being replaced comes first, elders that are still needed come last, and
    // within each rank the oldest stays first.
    std::ranges::stable_sort(things, {}, [&](const Thing& one) {
        return one.Path == path ? 0 : stillRead.contains(one.Path) ? 2 : 1; // this one is replaced anyway
    });
    // A download may push out only what was opened before it: with a date of 500, a thing from 400
    // may go, one from 600 stays. One that is open or has no date yet ranks above all dates.
    const auto date = FindDate(path), latest = date == 0 || _open.contains(path) ? Now : date;
    Things going;
    const auto mayGo = [&, isNewer = _elders.contains(path)](const Thing& one) {
        // Open things stay, except that a download with an elder of its own may push out elders.
        const bool isKept = _open.contains(one.Path) && !(isNewer && stillRead.contains(one.Path));
        return one.OpenedAt < latest && !isKept && TakesRoom(one.Path);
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
    // Held until the file is written, so that no other download reckons with the same bytes.
    const auto room = TakeRoom(path, bytes.size());
    WriteFile(path, bytes);
}

void DeviceRoom::KeepDownload(const QString& arrived, const QString& path)
{
    const auto held = OpenFile(arrived);
    const auto size = QFileInfo(arrived).size();
    // The bytes are on the disk already, so the size is given twice and the promise grows by
    // nothing.
    const auto room = TakeRoom(path, size, size);
    RenameFile(arrived, path);
}

void DeviceRoom::Expect(const QString& download, const QString& elder)
{
    const std::lock_guard lock(_lock);
    // Until the new one is here, its rank depends on this link.
    _elders.insert_or_assign(download, elder);
}

void DeviceRoom::LeaveAll()
{
    // The caller must hold `_lock`. What the menu uses stays open in every chapter.
    _open = _menu;
    _oldestFirst.reset();
}

void DeviceRoom::OpenMenu()
{
    const std::lock_guard lock(_lock);
    // What is opened within these ten seconds counts as part of the menu.
    _menuIsOpenUntil = std::chrono::steady_clock::now() + UntilFirstScreenIsRead;
    LeaveAll();
}

void DeviceRoom::OpenChapter(const std::vector<QString>& downloads)
{
    const std::lock_guard lock(_lock);
    // Ends the menu's ten seconds early, or the chapter's first files would be taken for the
    // menu's.
    _menuIsOpenUntil = {};
    LeaveAll();
    const auto dated = SetDates(downloads);
    _open.insert(dated.begin(), dated.end());
}

void DeviceRoom::KeepLongest(const std::vector<QString>& downloads)
{
    const std::lock_guard lock(_lock);
    SetDates(downloads);
}

std::set<QString> DeviceRoom::SetDates(const std::vector<QString>& downloads)
{
    std::set<QString> dated;
    // The caller must hold `_lock`. Each download gets a date one millisecond before the last, so
    // the first in the list is given up last: A, B and C get 1000, 999 and 998. An elder shares
    // the date of its successor, and a repeated path keeps its first date.
    auto date = QDateTime::currentMSecsSinceEpoch();
    const auto set = [&](const QString& path) {
        SetDate(path, date);
        // Remembered here too, since a file that hasn't arrived can't carry a date.
        _dates[path] = date;
    };
    for (const auto& path : _menu) // seen at each start
        SetDate(path, date);
    for (const auto& path : downloads)
        if (dated.insert(path).second) {
            set(path);
            if (const auto elder = _elders.find(path); elder != _elders.end() && dated.insert(elder->second).second)
                set(elder->second);
            --date;
        }
    _oldestFirst.reset();
    return dated;
}

void DeviceRoom::Open(const QString& download)
{
    {
        const std::lock_guard lock(_lock);
        if (std::chrono::steady_clock::now() < _menuIsOpenUntil)
            _menu.insert(download);
        // Further openings end here, so the file's date is written once for as long as it stays in
        // `_open`.
        if (!_open.insert(download).second)
            return;
    }
    SetDate(download, QDateTime::currentMSecsSinceEpoch());
}

std::vector<QString> DeviceRoom::GivenUpSince(size_t& known) const
{
    // Compared without the lock, so a call with no news doesn't wait. If the caller knows 3 of 5,
    // it gets the last two, and `known` becomes 5.
    if (known == _countOfGivenUp)
        return {};
    const std::lock_guard lock(_lock);
    return {_givenUp.begin() + ptrdiff_t(std::exchange(known, _givenUp.size())), _givenUp.end()};
}

bool DeviceRoom::GiveUp(const Thing& thing)
{
    const auto gone = thing.Path + ".gone"; // whenever the game ends, a folder is there as a whole or not at all
    // QFile::remove fails for a folder, which is then renamed and emptied. The callers hold
    // `_lock`.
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
    // An empty name would make Folder() the game's whole data folder, and everything in it a
    // candidate for deletion.
    if (_folder.isEmpty()) // nobody has told where downloads lie
        return things;
    std::vector<QString> folders{Folder()};
    while (!folders.empty()) {
        const QDir folder(folders.back());
        folders.pop_back();
        // A folder without a dot in its name is searched; one with a dot counts as a single thing
        // with the size of its contents. So a `.gone` folder that was left behind is listed again
        // and can be deleted later.
        for (const auto& file : folder.entryInfoList(QDir::AllEntries | QDir::NoDotAndDotDot | QDir::NoSymLinks))
            if (_lists.contains(file.fileName()) || IsArriving(file))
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
