#pragma once

#include "story/screen/IStoryPanels.h"
#include "ui/popups/PopupWindowSystem.h"

#include <deque>

namespace Code {

class StoryRewindService;
struct StoryUpperEdge;

// Short notices over a running story: at most three, one below the other, the next when one has gone. They wait
// until they can be seen.
class PopupController : public Behaviour, public IPopupController
{
    Q_OBJECT
    Q_PROPERTY(bool isLowered MEMBER _isLowered NOTIFY isLoweredChanged) // below the speeds of auto-advance
    Q_PROPERTY(bool isBelowBar MEMBER _isBelowBar NOTIFY isBelowBarChanged)
    QML_NAMED_ELEMENT(PopupControllerBehaviour)
public:
    static constexpr size_t MaxActivePopups = 3;
    static constexpr double VerticalSpacing = 10;

    void Construct(PopupWindowSystem::Factory& popupWindowFactory,
        IconPopupWindowSystem::Factory& iconPopupWindowFactory, StoryRewindService* rewind, StoryUpperEdge* edge);
    void BuildPopup(const QString& text, const QString& imagePath) override;

signals:
    void isLoweredChanged();
    void isBelowBarChanged();

private:
    struct PopupInfo
    {
        QString Text, ImagePath;
    };
    Task<> ShowWaiting();
    void CreateAndShowPopup(const PopupInfo& info);
    PopupWindowSystem& CreatePopup(const PopupInfo& info);
    double GetTop(size_t place) const;
    void CloseRanks();

    PopupWindowSystem::Factory* _popupWindowFactory = nullptr;
    IconPopupWindowSystem::Factory* _iconPopupWindowFactory = nullptr;

    std::vector<PopupWindowSystem*> _activePopupsList; // the oldest is on top
    std::deque<PopupInfo> _waitingPopupsQueue;
    bool _isPopupCreating = false;
    bool _isLowered = false;
    bool _isBelowBar = false;
    Subscriptions _subscriptions;
};

} // namespace Code
