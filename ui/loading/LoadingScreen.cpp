/*
 * Runs a loading screen from reported progress. Awake starts two tasks, one that fills in the
 * preparation text and one that waits until the load seems slow. UpdateProgress stores each
 * report, hands it to the progress strategy and notes when the value last moved, which the waiting
 * task checks. Static counters, kept by the constructor, LetLeave and the destructor, tell the
 * rest of the program whether a screen is open and whether one can be left.
 */
#include "ui/loading/LoadingScreen.h"

#include "core/ILocalizationManager.h"
#include "platform/Progress.h"
#include "server/INetworkService.h"

#include <cmath>

namespace Code {

namespace {

// The old strategy is stopped before the new one starts, so they don't both write to one label.
// The new one must not be null.
void Install(std::unique_ptr<IProgressUpdateStrategy>& present, std::unique_ptr<IProgressUpdateStrategy> next)
{
    if (present)
        present->Stop();
    present = std::move(next);
    present->Start();
}

} // namespace

LoadingScreen::LoadingScreen()
{
    ++_created;
}
LoadingScreen::~LoadingScreen()
{
    --_created;
    // Takes back one only if LetLeave had counted this screen.
    _leavable -= _canLeave;
}

void LoadingScreen::Construct(
    bool isCanShowLogButton, ILocalizationManager& localizationManager, INetworkService* network)
{
    _network = network;
    _isCanShowLogButton = isCanShowLogButton;
    _localizationManager = &localizationManager;
}

void LoadingScreen::Awake()
{
    if (_network)
        _networkChange = _network->OnlineModeChanged.Subscribe([this] { emit connectionChanged(); });
    Forget(ShowPreparation());
    Forget(TellWhenSlow());
}

Task<> LoadingScreen::ShowPreparation()
{
    const auto text = co_await _localizationManager->GetLocalizedInterfaceValue(PreparationKey);
    _statusText->SetText(text);
}

void LoadingScreen::SetProgressUpdateStrategy(std::unique_ptr<IProgressUpdateStrategy> strategy)
{
    Install(_progressUpdateStrategy, std::move(strategy));
}

void LoadingScreen::SetStatusStrategy(std::unique_ptr<IProgressUpdateStrategy> strategy)
{
    Install(_statusUpdateStrategy, std::move(strategy));
}

void LoadingScreen::LetLeave(std::function<void()> leave)
{
    _leaving = _leaveButton->Clicked.Subscribe(std::move(leave));
    // Adds one at the first call and nothing later, so a repeated call replaces the action without
    // counting the screen twice.
    _leavable += !std::exchange(_canLeave, true);
    emit slowChanged();
}

bool LoadingScreen::IsOffline() const
{
    return _network && !_network->IsOnlineMode();
}

Task<> LoadingScreen::TellWhenSlow()
{
    const auto now = [] { return FrameLoop::Current().RealTime(); };
    // Without this, the patience would be counted from the zero that _movedAt starts with.
    _movedAt = now();
    // Ends after 8 seconds without movement or 20 seconds in all: a load that moves every 5
    // seconds is called slow at 20.
    co_await WaitUntil([=, this, begun = now()] { return now() - _movedAt >= Patience || now() - begun >= Longest; });
    _isSlow = true;
    emit slowChanged();
}

void LoadingScreen::UpdateProgress(const ProgressContext& progress)
{
    const double before = _progress;
    _progress = _isForwardOnly ? std::max(_progress, double(progress.Value)) : progress.Value;
    // A report that repeats the same value isn't movement and doesn't restart the patience.
    if (_progress != before)
        _movedAt = FrameLoop::Current().RealTime();
    _operation = progress.Info;
    if (_progressUpdateStrategy)
        _progressUpdateStrategy->UpdateProgress({float(_progress), _operation});
    emit progressChanged();
}

void LoadingScreen::MoveWithEach(Event<QString>& answer)
{
    static constexpr double most = 0.99, share = 0.05; // of the way that is left
    _isForwardOnly = true;
    _answers = answer.Subscribe([this](const QString&) {
        // Takes a twentieth of the way left to 0.99, rounded up to a whole percent so that each
        // step shows: 0.50 gives 0.5245, then 0.53. At 0.99 it stays put and leaves the end to a
        // real report.
        const double next = _progress + share * (most - _progress);
        UpdateProgress({float(std::min(most, std::ceil(100 * next) / 100)), _operation});
        // Set here too, because at 0.99 the value no longer changes, yet an answer still shows
        // that the load is alive.
        _movedAt = FrameLoop::Current().RealTime();
    });
}

void LoadingScreen::SetBanner(const QImage& picture)
{
    // A null picture keeps the banner that is already shown.
    if (picture.isNull())
        return;
    _banner = picture;
    emit bannerChanged();
}

void LoadingScreen::SetBannerTitle(const QImage& picture)
{
    if (picture.isNull())
        return;
    _bannerTitle = picture;
    emit bannerTitleChanged();
}

} // namespace Code
