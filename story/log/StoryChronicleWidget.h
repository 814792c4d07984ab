/*
 * Declares the log's panel, which gets its rows from StoryChronicle and shows them in a recycling
 * list. Construct has to come before Init, which reads through the pointer set there.
 */
#pragma once

#include "platform/CanvasGroup.h"
#include "story/log/SlideChronicleDataSource.h"
#include "story/screen/IStoryPanels.h"
#include "ui/screens/UIWidget.h"

namespace Code {

// The story log, over the whole story.
class StoryChronicleWidget : public UIWidget, public IStoryChronicleWidget
{
    Q_OBJECT
    Q_PROPERTY(Code::CanvasGroup* _canvasGroup MEMBER _canvasGroup)
    Q_PROPERTY(Code::RecycleScroll* _recycleScroll MEMBER _recycleScroll)
    Q_PROPERTY(Code::SlideChronicleItem* _measurer MEMBER _measurer)
    Q_PROPERTY(bool isEmpty MEMBER _isEmpty NOTIFY filled)
    QML_NAMED_ELEMENT(StoryChronicleWidgetBehaviour)
public:
    void Construct(StoryChronicle& chronicle) { _chronicle = &chronicle; }
    Task<> Init() override;

signals:
    // Also tells QML that isEmpty has changed, so it is emitted after that has been set.
    void filled();

protected:
    // Unseen until Init has filled the rows and starts the fade.
    void Awake() override { _canvasGroup->SetAlpha(0); }

private:
    StoryChronicle* _chronicle = nullptr;
    CanvasGroup* _canvasGroup = nullptr;
    RecycleScroll* _recycleScroll = nullptr;
    SlideChronicleItem* _measurer = nullptr;
    SlideChronicleDataSource _rows;
    bool _isEmpty = false;
};

} // namespace Code
