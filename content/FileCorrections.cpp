/*
 * Paths wait in _next, and a single loop asks the server about them one at a time, starting only
 * when the network is online and nobody else waits for it. A question lies in _open until
 * EndQuestion moves its path to _answered; from then on LookAfter ignores that path. Remember can
 * end a question while a request is under way, so the code looks in _open again after waiting.
 * Construct must come first, as asking uses its pointers.
 */
#include "content/FileCorrections.h"

#include "content/AsyncResourceLoaderService.h"
#include "content/CachedFiles.h"
#include "content/FileCacheService.h"
#include "platform/Log.h"
#include "server/AnswerMeaning.h"
#include "server/INetworkService.h"

namespace Code {

void FileCorrections::Construct(AsyncResourceLoaderService& loader, FileCacheService& fileCacheService,
    CachedFiles& files, INetworkService& network)
{
    _loader = &loader;
    _fileCacheService = &fileCacheService;
    _files = &files;
    _network = &network;
}

void FileCorrections::LookAfter(File file)
{
    const auto path = file.Path;
    if (!_answered.contains(path) && _open.try_emplace(path, Question{std::move(file)}).second)
        AskSoon(path);
}

void FileCorrections::AskFirst(const std::vector<QString>& paths)
{
    // Starts no loop itself. A path may now stand in the queue twice; the later entry is skipped
    // once its question has ended.
    _next.insert(_next.begin(), paths.begin(), paths.end());
}

void FileCorrections::Remember(const QString& src, const QString& path, const QByteArray& mark)
{
    _fileCacheService->SetMark(src, mark);
    EndQuestion(path);
}

Task<> FileCorrections::UntilCorrected(const QString& path) const
{
    const auto question = _open.find(path);
    // An unknown path and one that is already corrected both get a cancelled task, not a finished
    // one.
    return question == _open.end() ? TaskSource<>().GetTask() : question->second.Corrected.GetTask();
}

void FileCorrections::EndQuestion(const QString& path)
{
    _answered.insert(path);
    _open.erase(path);
}

void FileCorrections::AskSoon(const QString& path)
{
    _next.push_back(path);
    if (!std::exchange(_isAsking, true))
        Forget(AskForAll());
}

Task<> FileCorrections::AskForAll()
{
    const auto isNobodyWaiting = [this] {
        return _network->IsOnlineMode() && !_files->AreComing() && HttpTraffic::Now().Waiting == 0;
    };
    // As long as nobody else waits, one question follows the other without the pause of 1 s.
    for (bool isQuiet = false; !_next.empty(); isQuiet = isNobodyWaiting()) {
        while (!isQuiet) { // whoever waits for something mostly asks for more at once
            co_await WaitUntil(isNobodyWaiting, Life());
            co_await DelayRealtime(1s, Life());
            isQuiet = isNobodyWaiting();
        }
        const auto path = _next.front();
        _next.pop_front();
        if (const auto question = _open.find(path); question != _open.end())
            co_await Ask(question->second.About);
    }
    _isAsking = false;
}

Task<> FileCorrections::Ask(File file)
{
    if (!_fileCacheService->AreThereMarks())
        co_return EndQuestion(file.Path);
    const auto mark = _fileCacheService->GetMark(file.Src);
    const auto newer = co_await _loader->AskForNewer(file.Src, mark, file.MostBytes, Life());
    const auto answer = OfServer(newer);
    const bool isSame = newer.Code == 304;
    // 304 means that the device has the newest version, so the question ends. A passing failure
    // leaves it open and is retried apart from this loop, which goes on with other files.
    if (answer.IsSuccess())
        co_await Take(file, newer);
    else if (!isSame && !answer.IsLasting && !IsFinal(MeaningOf(answer)) && _open.contains(file.Path))
        co_return Forget(AskLater(file.Path));
    EndQuestion(file.Path);
}

Task<> FileCorrections::Take(File file, FileAnswer newer)
{
    const auto replacing = file.Replace(newer.Body);
    co_await Settled(replacing);
    const auto question = _open.find(file.Path);
    if (question == _open.end() ||
        !_fileCacheService->GetOfStorage(file.Src)) // fetched anew meanwhile, or cleared away
        co_return;
    if (replacing.IsFailed())
        co_return Log::Warning("The new version is of no use, the old one stays: " + file.Src);
    // Also set when the bytes are the same, so that the server can answer 304 next time. After a
    // failure the old mark stays, and a later run asks again.
    _fileCacheService->SetMark(file.Src, newer.Mark);
    if (!replacing.Result())
        co_return;
    Log::Info("Corrected: " + file.Src);
    // Comes before Finish, so that whoever is woken gets the new name from EditionOf.
    _corrected.insert({file.Path, file.Src});
    question->second.Corrected.Finish();
}

Task<> FileCorrections::AskLater(QString path)
{
    auto& pause = _open.at(path).Pause;
    // Waits 10 s, then 20 s, then 40 s. The reference isn't used after the wait, when the question
    // may be gone.
    co_await DelayRealtime(std::exchange(pause, 2 * pause), Life());
    AskSoon(path);
}

} // namespace Code
