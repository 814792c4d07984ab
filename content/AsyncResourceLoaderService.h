#pragma once

#include "platform/ContentBudget.h"
#include "platform/Download.h"
#include "platform/FrameLoop.h"

#include <QByteArray>
#include <QString>

#include <stdexcept>

namespace Code {

class IAppServerService;
class IConnect;
class INetworkService;
class INetworkWarningManager;

struct DownloadError : std::runtime_error
{
    explicit DownloadError(const std::string& why, bool isInVain = false) : runtime_error(why), IsInVain(isInVain) {}
    bool IsInVain; // there is nothing to wait for: the file isn't there, or is too large
};
// The server answers that it has no such file, or gives it to nobody.
struct DownloadRefused : DownloadError
{
    explicit DownloadRefused(const std::string& why) : DownloadError(why, true) {}
};

struct LoadedFile
{
    QByteArray Bytes; // null when it couldn't be had
    QByteArray Mark;  // the ETag of this version; null from a server that sends none
};

// Fetches single files, above all from the content server. While the device is offline it waits, with the player's
// knowledge. What the server refuses twice, or what is too large twice, ends at once; other failures are tried again,
// ever later and at the mirror that answers first, up to MaxAttempts.
class AsyncResourceLoaderService
{
public:
    static constexpr int REQUEST_TIMEOUT = 60;   // seconds without a byte; a slow file may take longer
    static constexpr Seconds FirstTimeout = 15s; // for the first byte, at the first attempt
    static constexpr int MaxAttempts = 5;
    static constexpr int MaxRefusals = 2; // a server that has just been changed may say so by mistake
    // How long a file isn't asked for after it was given up. It may stand on every slide of a chapter, and they
    // shouldn't all wait for it. Short, so that the later ones have it after a weak moment of the network.
    static constexpr Seconds PauseAfterGivingUp = 10s, PauseAfterRefusal = 1min;

    void Construct(INetworkWarningManager& netWarningManager, INetworkService& networkService,
        IAppServerService& appServerService, IConnect& connect);

    // Throws DownloadError once it gives up. With `isWait` it pauses after each failure, ever longer; without, it asks
    // again at once. Without `isLoop` it tries once, and a failure is a null result. Without `isTold` the player hears
    // nothing of its troubles.
    Task<QByteArray> LoadResourceAsync(QString url, std::stop_token stop, bool isWait, bool isLoop,
        qint64 mostBytes = ContentBudget::Media, bool isTold = true);
    // `src` as the content names it. Null for an empty one.
    Task<QByteArray> LoadResourceFromAdminPanelUrlAsync(QString src, std::stop_token stop, bool isWait, bool isLoop,
        qint64 mostBytes = ContentBudget::Media, bool isTold = true);
    // The same with `isLoop`, for whoever keeps the file and needs to know its version.
    Task<LoadedFile> LoadFileAsync(QString src, std::stop_token stop, bool isWait, qint64 mostBytes, bool isTold);
    // Asks once whether there is a newer version than the one with this mark, and fetches it at once. The status is
    // 304 when there is none. The player hears nothing of it.
    Task<FileAnswer> AskForNewer(QString src, QByteArray mark, qint64 mostBytes, std::stop_token stop);

    // Forgets what was given up, so that it is asked for at once: somebody may have uploaded it since.
    void TryAllAgain() { _givenUp.clear(); }

private:
    QString GetUrl(const QString& src) const;
    Task<LoadedFile> Load(QString url, std::stop_token stop, bool isWait, bool isLoop, qint64 mostBytes, bool isTold);

    INetworkWarningManager* _netWarningManager = nullptr;
    INetworkService* _networkService = nullptr;
    IAppServerService* _appServerService = nullptr;
    IConnect* _connect = nullptr;
    struct GivenUp
    {
        Seconds Until;
        std::exception_ptr Why;
    };
    std::map<QString, GivenUp> _givenUp; // by path
};

} // namespace Code
