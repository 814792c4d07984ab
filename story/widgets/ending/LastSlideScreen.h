/*
 * Holds the state of the last slide and offers it to QML as properties. The story side pushes
 * state in through Show and SetBusy, while QML calls close, watchAds and goOn, which only raise
 * events for others to act on. Most properties are computed from _end when read, so they share the
 * one signal changed.
 */
#pragma once

#include "platform/CanvasGroup.h"
#include "platform/Routine.h"
#include "story/screen/ILastSlideScreen.h"
#include "story/widgets/StoryStatsView.h"
#include "ui/screens/UIWidget.h"

namespace Code {

class PlayerReturns;
struct OpenStory;

class LastSlideScreen : public UIWidget, public ILastSlideScreen
{
    Q_OBJECT
    QML_NAMED_ELEMENT(LastSlideScreenBehaviour)
    Q_PROPERTY(Code::CanvasGroup* _canvasGroup MEMBER _canvasGroup)
    Q_PROPERTY(Code::StoryStatsView* _statsView MEMBER _statsView)
    Q_PROPERTY(QImage banner READ Banner NOTIFY changed)
    Q_PROPERTY(int season READ Season CONSTANT)
    Q_PROPERTY(int order READ Order CONSTANT)
    Q_PROPERTY(QString chapter READ Chapter NOTIFY changed)
    Q_PROPERTY(QString next READ Next NOTIFY changed)
    Q_PROPERTY(bool isBonusKnown READ IsBonusKnown NOTIFY changed)
    Q_PROPERTY(QVariantList bonuses READ Bonuses NOTIFY changed) // how many donuts, and what for
    Q_PROPERTY(int donuts READ Donuts NOTIFY changed)
    Q_PROPERTY(QString adBonus READ AdBonus NOTIFY changed) // empty: there is no advertisement to watch
    Q_PROPERTY(int saving READ Saving NOTIFY changed)
    Q_PROPERTY(int follows READ Follows NOTIFY changed)
    Q_PROPERTY(int coffeePrice READ CoffeePrice NOTIFY changed)
    Q_PROPERTY(bool isBusy MEMBER _isBusy NOTIFY changed)
    // The server has kept the player waiting for long.
    Q_PROPERTY(bool isServerSilent MEMBER _isServerSilent NOTIFY changed)
public:
    // Both objects are kept by address and must outlive the screen. Start uses them unchecked, so
    // this comes before it.
    void Construct(const OpenStory& open, PlayerReturns& returns)
    {
        _open = &open;
        _returns = &returns;
    }

    void Show(const ChapterEnd& end) override;
    void SetBusy(bool isBusy) override;

    Q_INVOKABLE void close() { CloseClicked(); }
    Q_INVOKABLE void watchAds() { WatchAdsClicked(); }
    // Leads on. When the chapter couldn't be saved, it tries that again instead.
    Q_INVOKABLE void goOn() { _end.Saving == ChapterEnd::Save::Failed ? RetryClicked() : ContinueClicked(); }

signals:
    // Has to follow every change to _end, _isBusy or _isServerSilent, or QML goes on showing the
    // old values.
    void changed();

protected:
    void Start() override;

private:
    QImage Banner() const { return _end.Banner; }
    // Season and order are constant for QML, which doesn't look for later changes, so the open
    // story must have its first slide's text before they are read.
    int Season() const;
    int Order() const;
    QString Chapter() const { return _end.ChapterName; }
    QString Next() const { return _end.NextChapterName; }
    // Tells a bonus that hasn't come yet from one that is zero; the list of bonuses is empty in
    // both cases.
    bool IsBonusKnown() const { return _end.Bonus.has_value(); }
    QVariantList Bonuses() const;
    int Donuts() const { return _end.Donuts; }
    QString AdBonus() const;
    // QML gets the bare number of the enumerator, as it does in Follows, so reordering either enum
    // changes what QML understands.
    int Saving() const { return int(_end.Saving); }
    int Follows() const { return int(_end.NextChapter); }
    int CoffeePrice() const { return _end.CoffeePrice; }

    // Either reason is enough, and the wait ends only when both are gone.
    bool IsWaiting() const { return _isBusy || _end.Saving == ChapterEnd::Save::Running; }
    void Change(const std::function<void()>& change);
    Task<> WaitForServer();

    const OpenStory* _open = nullptr;
    PlayerReturns* _returns = nullptr;
    CanvasGroup* _canvasGroup = nullptr;
    StoryStatsView* _statsView = nullptr;
    ChapterEnd _end;
    bool _isBusy = false;
    // Cleared whenever waiting begins or ends, so it always speaks of the current wait.
    bool _isServerSilent = false;
    Routine _waiting;
    Subscription _coming;
};

} // namespace Code
