/*
 * Shows the end of a chapter and reports what the player chooses. Show and SetBusy store the
 * state, which QML reads through properties; its buttons come back through close and goOn, which
 * raise the clicks for whoever listens.
 */
#pragma once

#include "story/screen/ILastSlideScreen.h"
#include "story/widgets/StoryStatsView.h"
#include "ui/screens/UIWidget.h"

namespace Code {

class IGameplayService;

class LastSlideScreen : public UIWidget, public ILastSlideScreen
{
    Q_OBJECT
    QML_NAMED_ELEMENT(LastSlideScreenBehaviour)
    Q_PROPERTY(Code::StoryStatsView* _statsView MEMBER _statsView)
    Q_PROPERTY(QImage banner READ Banner NOTIFY changed)
    Q_PROPERTY(QString chapter READ Chapter NOTIFY changed)
    Q_PROPERTY(QString next READ Next NOTIFY changed)
    Q_PROPERTY(int bonus READ Bonus NOTIFY changed) // 0 for none, or none yet
    Q_PROPERTY(int donuts READ Donuts NOTIFY changed)
    Q_PROPERTY(int saving READ Saving NOTIFY changed)
    Q_PROPERTY(int follows READ Follows NOTIFY changed)
    Q_PROPERTY(bool isBusy MEMBER _isBusy NOTIFY changed)
public:
    // Must be called before Start, which reads the current story and chapter from it. It isn't
    // owned.
    void Construct(IGameplayService& gameplay) { _gameplay = &gameplay; }

    void Show(const ChapterEnd& end) override;
    void SetBusy(bool isBusy) override;

    Q_INVOKABLE void close() { CloseClicked(); }
    // Saves the chapter first where that failed.
    Q_INVOKABLE void goOn() { _end.Saving == ChapterEnd::Save::Failed ? RetryClicked() : ContinueClicked(); }

signals:
    // One signal serves all the properties, so QML reads every one again after Show or SetBusy.
    void changed();

protected:
    void Start() override;

private:
    QImage Banner() const { return _end.Banner; }
    QString Chapter() const { return _end.ChapterName; }
    QString Next() const { return _end.NextChapterName; }
    // A bonus that is missing and one of 0 look the same to QML.
    int Bonus() const { return _end.Bonus.value_or(0); }
    int Donuts() const { return _end.Donuts; }
    // QML gets the bare number of the enum, as it does for Follows, so a new order of the values
    // would change what it shows.
    int Saving() const { return int(_end.Saving); }
    int Follows() const { return int(_end.NextChapter); }

    IGameplayService* _gameplay = nullptr;
    StoryStatsView* _statsView = nullptr;
    ChapterEnd _end;
    bool _isBusy = false;
};

} // namespace Code
