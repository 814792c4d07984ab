#pragma once

#include "platform/Button.h"
#include "platform/FrameLoop.h"
#include "platform/Label.h"
#include "platform/Task.h"
#include "ui/loading/IProgressUpdateStrategy.h"
#include "ui/screens/UIFactory.h"
#include "ui/screens/UIScreen.h"

#include <QImage>

namespace Code {

class ILocalizationManager;
class INetworkService;

// Covers everything while the menu or a story is built. Whoever opens it reports the progress and closes it:
//
//     auto& screen = _loadingScreens->Create(true);
//     screen.SetProgressUpdateStrategy(std::make_unique<PercentageProgressStrategy>(screen.PercentText()));
class LoadingScreen : public UIScreen
{
    Q_OBJECT
    QML_NAMED_ELEMENT(LoadingScreenBehaviour)
    Q_PROPERTY(Label* _percentText MEMBER _percentText)
    Q_PROPERTY(Label* _statusText MEMBER _statusText)
    Q_PROPERTY(Label* _operationStatus MEMBER _operationStatus)
    Q_PROPERTY(Button* _leaveButton MEMBER _leaveButton)
    Q_PROPERTY(bool isSlow MEMBER _isSlow NOTIFY slowChanged) // and the player is told so
    Q_PROPERTY(bool canLeave MEMBER _canLeave NOTIFY slowChanged)
    Q_PROPERTY(bool isOffline READ IsOffline NOTIFY connectionChanged)
    Q_PROPERTY(double progress MEMBER _progress NOTIFY progressChanged)
    Q_PROPERTY(QImage banner MEMBER _banner NOTIFY bannerChanged)
    Q_PROPERTY(QImage bannerTitle MEMBER _bannerTitle NOTIFY bannerTitleChanged)
public:
    // The flag: whether the player may be offered to copy the log meanwhile.
    struct Factory : OverlayUIFactory<LoadingScreen, bool>
    {
    };
    static constexpr const char* PreparationKey = "Loading.Preparation";
    static constexpr Seconds Patience = 8s; // with a load that doesn't move
    static constexpr Seconds Longest = 20s; // until the player is told in any case that it takes long

    LoadingScreen();
    ~LoadingScreen() override;
    void Construct(bool isCanShowLogButton, ILocalizationManager& localizationManager, INetworkService* network);

    // Whether any loading screen is open.
    static bool IsCreated() { return _created > 0; }
    // Whether the player needn't wait for one of them. It tells by itself why it lasts.
    static bool CanBeLeft() { return _leavable > 0; }

    void SetProgressUpdateStrategy(std::unique_ptr<IProgressUpdateStrategy> strategy);
    void SetStatusStrategy(std::unique_ptr<IProgressUpdateStrategy> strategy);
    void UpdateProgress(const ProgressContext& progress);
    // From now on each of these brings it a little on, too, and nothing brings it back.
    void MoveWithEach(Event<QString>& answer);
    // For a load that can be called off: when it stands still, the player is offered to wait no longer.
    void LetLeave(std::function<void()> leave);
    void SetBanner(const QImage& picture);
    void SetBannerTitle(const QImage& picture);

    Label& StatusText() { return *_statusText; }
    Label& PercentText() { return *_percentText; }
    Label& OperationText() { return *_operationStatus; }
    bool IsOffline() const;
    bool IsCanShowLogButton() const { return _isCanShowLogButton; }

signals:
    void connectionChanged();
    void slowChanged();
    void progressChanged();
    void bannerChanged();
    void bannerTitleChanged();

protected:
    void Awake() override;

private:
    Task<> ShowPreparation();
    Task<> TellWhenSlow();

    static inline int _created = 0, _leavable = 0;

    ILocalizationManager* _localizationManager = nullptr;
    INetworkService* _network = nullptr;
    Subscription _networkChange;
    bool _isCanShowLogButton = false;
    Label* _percentText = nullptr;
    Label* _statusText = nullptr;
    Label* _operationStatus = nullptr;
    Button* _leaveButton = nullptr;
    Subscription _leaving;
    bool _isSlow = false;
    bool _canLeave = false;
    Seconds _movedAt{};
    double _progress = 0;
    QString _operation;
    bool _isForwardOnly = false;
    Subscription _answers;
    QImage _banner;
    QImage _bannerTitle;
    std::unique_ptr<IProgressUpdateStrategy> _progressUpdateStrategy;
    std::unique_ptr<IProgressUpdateStrategy> _statusUpdateStrategy;
};

} // namespace Code
