/*
 * Declares the panel with the speeds of auto-advance, as a QML element behind the interface that
 * the menu bar's user works with. QML supplies the canvas group and the pill, reads the speed and
 * calls press, StopRewind and Close.
 */
#pragma once

#include "platform/CanvasGroup.h"
#include "story/rewind/StoryRewindService.h"
#include "story/screen/IStoryMenuBar.h"
#include "ui/screens/UIWidget.h"

namespace Code {

struct OpenStory;
class IPopupBuilderService;
class IStoryScreen;
class ISubscriptionsService;
class InputBroadcaster;
class StoryCheatsService;
class StoryStore;

class RewindPanelView : public Behaviour, public IRewindPanelView
{
    Q_OBJECT
    Q_PROPERTY(Code::CanvasGroup* _canvasGroup MEMBER _canvasGroup)
    Q_PROPERTY(QQuickItem* _pill MEMBER _pill)
    Q_PROPERTY(int factor READ Factor NOTIFY factorChanged) // 0: the reader turns the pages
    Q_PROPERTY(bool takesTaps READ TakesTaps NOTIFY factorChanged)
    QML_NAMED_ELEMENT(RewindPanelViewBehaviour)
public:
    void Construct(IStoryScreen& screen, const OpenStory& open, StoryRewindService& rewind,
        IPopupBuilderService& popups, ISubscriptionsService* subscriptions, StoryStore& store,
        StoryCheatsService* cheats, InputBroadcaster& taps);

    void Open() override;
    // Tells whether the panel was opened, not whether it can be seen: after Open and Hide it is
    // still true, after Close it is false.
    bool IsPanelShown() const override { return _isPanelShown; }
    void Hide() override { SetVisibility(false); }
    // Does nothing visible for a panel that wasn't opened, so it may be called on each slide.
    void Show() override { SetVisibility(_isPanelShown); }
    Q_INVOKABLE void StopRewind() override;
    Q_INVOKABLE void Close() override;

    // Starts auto-advance at that speed; stops it if it runs at that one.
    Q_INVOKABLE void press(int factor);

signals:
    void factorChanged();

protected:
    void Awake() override;

private:
    void OnTap();
    // QML gets the numbers of RewindFactor, 0 to 3, and gives the same ones to press.
    int Factor() const { return int(_rewind->Factor()); }
    // Stays true for the moment after a stop at a question, when a tap mustn't answer it yet.
    bool TakesTaps() const { return _rewind->IsRewindActive() || _rewind->IsJustOver; }
    void SetVisibility(bool isVisible);
    bool IsAvailable() const;
    Task<> OfferSubscription();

    IStoryScreen* _screen = nullptr;
    const OpenStory* _open = nullptr;
    StoryRewindService* _rewind = nullptr;
    IPopupBuilderService* _popups = nullptr;
    // May be null, like the cheats below; then it neither opens the panel nor closes it.
    ISubscriptionsService* _subscriptions = nullptr;
    StoryStore* _store = nullptr;
    StoryCheatsService* _cheats = nullptr;
    InputBroadcaster* _taps = nullptr;

    CanvasGroup* _canvasGroup = nullptr;
    QQuickItem* _pill = nullptr;
    bool _isPanelShown = false;
    Subscriptions _listening;
};

} // namespace Code
