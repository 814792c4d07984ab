/*
 * Keeps on the device who is logged in, the device id, the guest that belongs to it, and the notes
 * of a progress transfer or an open login page. Two lists remember those who have left: guests
 * with their device ids, so that they can be found again, and user ids that were given up. Related
 * keys are set first and written by one Save, so the order of calls matters where a method leaves
 * the writing to its caller. The checks whether something is kept read the preferences afresh on a
 * worker.
 */
#include "server/AuthUserPrefs.h"

#include "platform/FrameLoop.h"
#include "platform/Log.h"
#include "platform/Preferences.h"
#include "server/IAuthService.h"

#include <QUrl>
#include <QUuid>

namespace Code {

namespace {

const QString PLAYER_PREFS_USER_ID = "user_id";
const QString PLAYER_PREFS_DEVICE_ID = "device_id";
const QString PLAYER_PREFS_GUEST = "guest";
const QString PLAYER_PREFS_LEFT_GUESTS = "left_guests"; // their numbers and device ids, in turn
const QString PLAYER_PREFS_LEFT_USERS = "left_users";
const QString PLAYER_PREFS_OPEN_PAGE = "open_login_page";
const QString PLAYER_PREFS_TRANSFER_USER = "begun_progress_transfer";
const QString PLAYER_PREFS_TRANSFER_DEVICE = "begun_progress_transfer_device";

qint64 SecondsNow()
{
    return FrameLoop::Current().Now().toSecsSinceEpoch();
}

// Takes the preferences as a parameter so that it also works on a freshly read set, as IsLoginKept
// needs.
bool IsGuest(const Preferences& device)
{
    return device.GetString(AuthUserPrefs::PLAYER_PREFS_LOGGED_IN_STATUS) == QString::number(int(AuthStatus::Guest));
}

// One text for a login, fit for comparison. A guest is the method alone, so a new user id doesn't
// change it; for others the encoded user id follows, "a b" as ".a%20b" after the method's number.
QString LoginOn(const Preferences& device)
{
    const auto method = device.GetString(AuthUserPrefs::PLAYER_PREFS_LOGGED_IN_STATUS);
    return IsGuest(device) ? method : method + '.' + QUrl::toPercentEncoding(device.GetString(PLAYER_PREFS_USER_ID));
}

} // namespace

QString AuthUserPrefs::GetUserIdFromPrefs() const
{
    return _preferences->GetString(PLAYER_PREFS_USER_ID);
}
void AuthUserPrefs::SaveUserIdInPrefs(const QString& userId)
{
    auto left = _preferences->GetString(PLAYER_PREFS_LEFT_USERS).split('\n');
    // Who logs in again is no longer among those who left. Removing 7 from "7\n9\n" leaves "9\n",
    // with the line break that SayGoodbye needs before it appends.
    if (left.removeAll(userId) > 0)
        _preferences->SetString(PLAYER_PREFS_LEFT_USERS, left.join('\n'));
    _preferences->SetString(PLAYER_PREFS_USER_ID, userId, Preferences::Kind::Players);
    _preferences->Save();
}
void AuthUserPrefs::SaveGuestInPrefs(const QString& userId)
{
    // While a guest is logged in, the user id is the guest's; otherwise only the note tells who
    // the guest was.
    const auto before = IsGuest(*_preferences) ? GetUserIdFromPrefs() : GetGuest();
    if (before != userId)
        SayGoodbye(before);
    // The note named somebody else and would be wrong from now on.
    if (GetGuest() != userId)
        NoteGuest("");
    SaveUserIdInPrefs(userId);
}
void AuthUserPrefs::SaveDeviceIdInPrefs(const QString& deviceId)
{
    Save(PLAYER_PREFS_DEVICE_ID, deviceId);
}

QString AuthUserPrefs::GetDeviceId()
{
    const auto known = _preferences->GetString(PLAYER_PREFS_DEVICE_ID);
    if (!known.isEmpty())
        return known;
    // A key with an empty value is reported, then replaced by a new id like a missing one.
    if (_preferences->HasKey(PLAYER_PREFS_DEVICE_ID))
        Log::Error("Empty string saved instead of device id!");
    const auto made = QUuid::createUuid().toString(QUuid::WithoutBraces);
    SaveDeviceIdInPrefs(made);
    return made;
}

void AuthUserPrefs::DeleteId()
{
    // Reads the stored status, so it has to run before a logout overwrites that. For an account
    // that isn't the noted guest the device id stays, since the guest still needs it.
    const bool isGuests = IsGuest(*_preferences) || GetUserIdFromPrefs() == GetGuest(); // who may have got an account
    if (isGuests) {
        _preferences->DeleteKey(PLAYER_PREFS_DEVICE_ID);
        _preferences->DeleteKey(PLAYER_PREFS_GUEST);
    }
    _preferences->DeleteKey(PLAYER_PREFS_USER_ID);
    _preferences->Save();
}

Task<bool> AuthUserPrefs::IsDeviceIdKept() const
{
    // The id is copied here, and the worker compares it with preferences of its own. An id in the
    // transfer note counts as well, because it isn't lost then.
    return OnWorker([id = _preferences->GetString(PLAYER_PREFS_DEVICE_ID)] {
        const Preferences atNextStart;
        return atNextStart.GetString(PLAYER_PREFS_DEVICE_ID) == id ||
               atNextStart.GetString(PLAYER_PREFS_TRANSFER_DEVICE) == id;
    });
}

QString AuthUserPrefs::GetLogin() const
{
    return LoginOn(*_preferences);
}

Task<bool> AuthUserPrefs::IsLoginKept() const
{
    return OnWorker([now = GetLogin()] { return LoginOn(Preferences()) == now; });
}

// Gives true only once the note is written. If writing fails, the earlier note is put back, so
// that memory doesn't claim a transfer that the next start wouldn't know of.
Task<bool> AuthUserPrefs::BeginTransfer(Transfer transfer)
{
    const auto before = GetTransfer();
    if (before.UserId == transfer.UserId && before.DeviceId == transfer.DeviceId)
        co_return true;
    SetTransfer(transfer);
    co_await OnWorker(Preferences::FinishWriting);
    const bool isNoted = !_preferences->HasFailed();
    if (!isNoted)
        SetTransfer(before);
    co_return isNoted;
}

void AuthUserPrefs::SetTransfer(const Transfer& transfer)
{
    // Not saved by itself: the Save for the user id below writes both.
    _preferences->SetString(PLAYER_PREFS_TRANSFER_DEVICE, transfer.DeviceId);
    Save(PLAYER_PREFS_TRANSFER_USER, transfer.UserId);
}

AuthUserPrefs::Transfer AuthUserPrefs::GetTransfer() const
{
    return {_preferences->GetString(PLAYER_PREFS_TRANSFER_USER), _preferences->GetString(PLAYER_PREFS_TRANSFER_DEVICE)};
}

// Drops the device id but keeps the user id, so GetTransfer still names whose progress it was.
void AuthUserPrefs::LeaveTransferToPlayer()
{
    _preferences->DeleteKey(PLAYER_PREFS_TRANSFER_DEVICE);
    _preferences->Save();
}

void AuthUserPrefs::EndTransfer()
{
    ForgetTransfer();
    _preferences->Save();
}

// Doesn't save; the caller has to, as EndTransfer and TakeOver do.
void AuthUserPrefs::ForgetTransfer()
{
    _preferences->DeleteKey(PLAYER_PREFS_TRANSFER_USER);
    _preferences->DeleteKey(PLAYER_PREFS_TRANSFER_DEVICE);
}

// All is written together: whenever the game ends, the device id is either in its place or in the note.
void AuthUserPrefs::TakeOver(const QString& deviceId)
{
    SayGoodbye();
    auto left = LeftGuests();
    // The present guest is put on the list before the device id changes, or nothing would lead
    // back to them. Without a guest there is nobody to remember.
    if (const auto own = GetDeviceId(); own != deviceId && !GetGuest().isEmpty())
        left += {GetGuest(), own};
    auto guest = GetTransfer().UserId;
    // The new id may belong to a guest who left earlier. With A and d1 on the list, and B on d2
    // present, taking over d1 makes the list A, d1, B, d2; d1 is at 1, so A becomes the guest and
    // B, d2 remain. The transfer note is then left alone; otherwise its user becomes the guest and
    // the note ends.
    if (const auto back = left.indexOf(deviceId); back > 0) {
        guest = left[back - 1];
        left.remove(back - 1, 2);
    } else {
        ForgetTransfer();
    }
    _preferences->SetString(PLAYER_PREFS_LEFT_GUESTS, left.join('\n'));
    _preferences->SetString(PLAYER_PREFS_GUEST, guest);
    SaveDeviceIdInPrefs(deviceId);
}

void AuthUserPrefs::NoteGuest(const QString& userId)
{
    if (userId != GetGuest())
        Save(PLAYER_PREFS_GUEST, userId);
}

QString AuthUserPrefs::GetGuest() const
{
    return _preferences->GetString(PLAYER_PREFS_GUEST);
}

QStringList AuthUserPrefs::LeftGuests() const
{
    // Skipping empty parts makes an unset value an empty list, not a list with one empty entry.
    return _preferences->GetString(PLAYER_PREFS_LEFT_GUESTS).split('\n', Qt::SkipEmptyParts);
}

bool AuthUserPrefs::HasLeftGuests() const
{
    return !LeftGuests().isEmpty();
}

QString AuthUserPrefs::FindLeftGuest(const QString& userId) const
{
    const auto left = LeftGuests();
    const auto found = left.indexOf(userId);
    // User ids are at even places, each followed by its device id: in A, d1, B, d2 the search for
    // B finds 2 and gives d2. A match at an odd place is a device id, and -1 means not found; both
    // give an empty string.
    return found % 2 == 0 ? left.value(found + 1) : QString();
}

void AuthUserPrefs::SaveOpenPage(const LoginPage& page)
{
    // Separated by spaces, so neither service nor state may contain one: GetOpenPage accepts
    // exactly three parts.
    Save(PLAYER_PREFS_OPEN_PAGE, QString("%1 %2 %3").arg(page.Service, page.State).arg(SecondsNow()));
}

std::optional<AuthUserPrefs::LoginPage> AuthUserPrefs::GetOpenPage() const
{
    // In seconds: a page saved at 1000 still counts at 1600, but not at 1601. The difference is
    // taken without its sign, so a page from far in the future, after the clock was set back,
    // doesn't count either.
    constexpr qint64 longest = 600;
    const auto page = _preferences->GetString(PLAYER_PREFS_OPEN_PAGE).split(' ');
    if (page.size() != 3 || std::abs(SecondsNow() - page[2].toLongLong()) > longest)
        return {};
    return LoginPage{page[0], page[1]};
}

void AuthUserPrefs::ForgetOpenPage()
{
    // Spares a write when no page is noted, as with most logins.
    if (!_preferences->HasKey(PLAYER_PREFS_OPEN_PAGE))
        return;
    _preferences->DeleteKey(PLAYER_PREFS_OPEN_PAGE);
    _preferences->Save();
}

void AuthUserPrefs::SayGoodbye(const QString& userId)
{
    // Each id is listed once and ends with a line break, so the next can simply be appended.
    if (!userId.isEmpty() && !HasLeftForGood(userId))
        Save(PLAYER_PREFS_LEFT_USERS, _preferences->GetString(PLAYER_PREFS_LEFT_USERS) + userId + '\n');
}

bool AuthUserPrefs::HasLeftForGood(const QString& userId) const
{
    return _preferences->GetString(PLAYER_PREFS_LEFT_USERS).split('\n').contains(userId);
}

void AuthUserPrefs::Save(const QString& key, const QString& id)
{
    _preferences->SetString(key, id);
    _preferences->Save();
}

} // namespace Code
