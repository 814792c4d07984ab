#pragma once

#include "story/screen/IStoryPanels.h"
#include "ui/loading/ScreenBlackout.h"
#include "ui/loading/SimpleLoadingScreen.h"
#include "ui/screens/UIWidget.h"

namespace Code {

// The chapter's title card. After a tap it fades to black and says so by OnClose. Closed from outside it goes at once,
// without OnClose.
class PreviousInfoWidget : public UIWidget, public IPreviousInfoWidget
{
    Q_OBJECT
    Q_PROPERTY(Code::ScreenBlackout* _blackout MEMBER _blackout)
    Q_PROPERTY(Code::SimpleLoadingScreen* _loadingScreen MEMBER _loadingScreen)
    Q_PROPERTY(QImage background READ Background CONSTANT)
    Q_PROPERTY(QString storyName READ StoryName CONSTANT)
    Q_PROPERTY(QString chapterName READ ChapterName CONSTANT)
    Q_PROPERTY(int season READ Season CONSTANT)
    Q_PROPERTY(int chapter READ Chapter CONSTANT)
    QML_NAMED_ELEMENT(PreviousInfoWidgetBehaviour)
public:
    void Construct(const TitleCardArgs& card) { _card = card; }

    Q_INVOKABLE void begin();

private:
    Task<> Leave();
    QImage Background() const { return _card.Background; }
    QString StoryName() const { return _card.StoryName; }
    QString ChapterName() const { return _card.Text.ChapterName; }
    int Season() const { return _card.Text.SeasonOrder; }
    int Chapter() const { return _card.Text.ChapterOrder; }

    TitleCardArgs _card;
    ScreenBlackout* _blackout = nullptr;
    SimpleLoadingScreen* _loadingScreen = nullptr;
    bool _isClosing = false;
};

} // namespace Code
