/*
 * Declares a developer panel that mirrors the request service's activity in labels and a log. QML
 * supplies the widgets through the properties, and Construct supplies the service. Awake then
 * subscribes to both, after which the handlers fill the log and Update shows it.
 */
#pragma once

#include "platform/Button.h"
#include "platform/CanvasGroup.h"
#include "platform/Label.h"
#include "ui/screens/UIFactory.h"
#include "ui/screens/UIWidget.h"

#include <deque>

namespace Code {

class IRequestService;

// Shows developers the requests at work: how many run and wait, and each address since the start, green when done.
class RequestStatusPanel : public UIWidget
{
    Q_OBJECT
    QML_NAMED_ELEMENT(RequestStatusPanelBehaviour)
    Q_PROPERTY(CanvasGroup* _canvasGroup MEMBER _canvasGroup)
    Q_PROPERTY(Button* _closeButton MEMBER _closeButton)
    Q_PROPERTY(Button* _copyButton MEMBER _copyButton)
    Q_PROPERTY(Button* _clearButton MEMBER _clearButton)
    Q_PROPERTY(Label* _runningText MEMBER _runningText)
    Q_PROPERTY(Label* _waitingText MEMBER _waitingText)
    Q_PROPERTY(Label* _linesText MEMBER _linesText)
    Q_PROPERTY(Label* _logText MEMBER _logText)
public:
    struct Factory : OverlayUIFactory<RequestStatusPanel>
    {
    };

    // Must come before Awake, which subscribes through this pointer without checking it. The panel
    // doesn't own the service.
    void Construct(IRequestService& requestService) { _requestService = &requestService; }
    void OnOpenPanel();

protected:
    void Awake() override;
    void Update() override;

private:
    struct Line
    {
        QString time;
        QString url;
        // The default lets OnRequestAdded give just time and address; from then on it only turns
        // true.
        bool isCompleted = false;
    };
    void SetVisibility(bool isVisible);
    void OnRequestAdded(const QString& url);
    void OnRequestCompleted(const QString& url);
    void OnClear();
    void OnCopy() const;

    IRequestService* _requestService = nullptr;
    CanvasGroup* _canvasGroup = nullptr;
    Button* _closeButton = nullptr;
    Button* _copyButton = nullptr;
    Button* _clearButton = nullptr;
    Label* _runningText = nullptr;
    Label* _waitingText = nullptr;
    Label* _linesText = nullptr;
    Label* _logText = nullptr;

    std::deque<Line> _logs; // the newest first
    bool _isOpen = false;
    // Set when a line is added, completed or cleared, so that the whole text isn't built again in
    // each Update.
    bool _isChanged = false;
    Subscriptions _subscriptions;
};

} // namespace Code
