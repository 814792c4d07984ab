#pragma once

#include <QFileDevice>
#include <QString>

#include <atomic>
#include <chrono>
#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <optional>
#include <set>
#include <vector>

namespace Code {

// The game's room on the device's disk, which other programs fill, too. What the player does is kept whatever happens,
// and of what was downloaded as much as there is room for:
//
// 1. Downloads leave the last part of the disk free: a tenth of it, 200 MB at most.
// 2. One that doesn't fit beside it takes the place of what was opened longest ago; of a chapter that was left, first
//    what lies behind its reader, and last what they come to next. No more goes than its own size, also where others
//    have taken the free part. The open chapter and the menu's first screen never go for a download.
//    What still comes of a chapter that was left, or renews an older version, pushes out nothing that was opened later
//    than those. Older versions, which are read until all has come that belongs to the new ones, go last, and open ones
//    only for newer ones.
// 3. Nothing goes only because other programs have filled the disk.
// 4. When that keeps something of the player's from being written, as much goes as it needs, whatever it is, the open
//    chapter and the menu last.
//
// What somebody has open (Hold) stays in each case: it would free nothing before it is closed. The date of a download
// is that of its last opening. From any thread.
class DeviceRoom
{
public:
    static DeviceRoom& Shared();
    // From now on until it is closed.
    static void Hold(const QFileDevice& file);

    // Where downloads lie, within the application's data folder. A folder in there whose name has an ending goes as a
    // whole. The `lists` tell what there is, and stay.
    void SetDownloads(const QString& folder, std::set<QString> lists);

    // Like WriteFile, for all but downloads.
    void Write(const QString& path, const QByteArray& bytes, QFileDevice::Permissions permissions = {});
    // Like WriteFile, for a download. Nothing has gone for it when it throws WriteError for lack of room.
    void WriteDownload(const QString& path, const QByteArray& bytes);
    // For one that has arrived beside its place.
    void KeepDownload(const QString& arrived, const QString& path);
    // For one that somebody else writes, as long as they hold the result. Throws WriteError, too.
    std::shared_ptr<const void> TakeRoom(const QString& path, qint64 size, qint64 isHereAlready = 0);

    // The menu's first screen is whatever is read within the next ten seconds.
    void OpenMenu();
    // With all that is the chapter's, whether it is here already or not, and with the versions that it renews. Its
    // reader comes to the first of them first.
    void OpenChapter(const std::vector<QString>& downloads);
    // They stand elsewhere in it by now.
    void KeepLongest(const std::vector<QString>& downloads);
    // A download is still to come that renews another one, or belongs to it, and counts as opened when that was.
    void Expect(const QString& download, const QString& elder);
    // Somebody is about to read it.
    void Open(const QString& download);

    // What was given up since the last answer; `known` counts them.
    std::vector<QString> GivenUpSince(size_t& known) const;

    struct Disk
    {
        qint64 Size = 0, Free = 0;
        quint64 Number = 0;
    };
    std::function<Disk(const QString& folder)> Ask; // for tests

private:
    struct Thing
    {
        QString Path;
        qint64 Size = 0;
        qint64 OpenedAt = 0; // in milliseconds since 1970
    };
    using Things = std::vector<Thing>;

    DeviceRoom();
    QString Folder() const;
    void LeaveAll();
    // The first is the latest. Returns them with the versions that they renew.
    std::set<QString> SetDates(const std::vector<QString>& downloads);
    // 0 for what is new.
    qint64 FindDate(const QString& path) const;
    void PutInOrder(const Thing& came);
    Things ChooseFor(const QString& path, qint64 missing);
    bool GiveWay(const QString& path, qint64 size);
    bool GiveUp(const Thing& thing);
    Things FindOldestFirst() const;

    mutable std::mutex _lock;
    QString _folder;
    std::set<QString> _lists, _open, _menu;
    std::map<QString, qint64> _dates;   // of what belongs to chapters that were open, also before it is here
    std::map<QString, QString> _elders; // of what is expected
    std::chrono::steady_clock::time_point _menuIsOpenUntil;
    std::optional<Things> _oldestFirst; // since the menu or a chapter was opened last
    qint64 _promised = 0;               // to downloads that are being written
    qint64 _spare = 0;                  // went beyond what was needed while others have the free part
    std::vector<QString> _givenUp;
    std::atomic<size_t> _countOfGivenUp = 0;
};

} // namespace Code
