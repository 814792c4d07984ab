#pragma once

#include "features/conspiracy/BaseConspiracyPopup.h"

namespace Code {

class ChapterReplay;
class IStoryScreen;

// The chapter is lost. It can be begun again; until then the story stays here, also when the player comes back to it.
class ConspiracyFailedPopup : public BaseConspiracyPopup
{
    Q_OBJECT
    Q_PROPERTY(bool isBusy MEMBER _isBusy NOTIFY busyChanged)
    QML_NAMED_ELEMENT(ConspiracyFailedPopupBehaviour)
public:
    using Factory = StoryWidgetFactory<ConspiracyFailedPopup>;

    void Construct(ChapterReplay& replay, IStoryScreen& storyScreen);

    Q_INVOKABLE void restartChapter();
    Q_INVOKABLE void backToMenu();

signals:
    void busyChanged();

private:
    Task<> RestartChapter();
    void SetBusy(bool isBusy);

    ChapterReplay* _replay = nullptr;
    IStoryScreen* _storyScreen = nullptr;
    bool _isBusy = false;
};

} // namespace Code
