/*
 * Keeps a list of request addresses from the service's added and completed events and draws it as
 * coloured text. The events are recorded even while the panel is hidden. They only change the list
 * and set a flag, and Update turns the list into text once the panel is open.
 */
#include "server/RequestStatusPanel.h"

#include "platform/Text.h"
#include "server/IRequestService.h"

#include <QClipboard>
#include <QGuiApplication>
#include <QTime>

namespace Code {

namespace {
constexpr size_t MostLines = 300;
}

void RequestStatusPanel::Awake()
{
    SetVisibility(false);
    _subscriptions += _closeButton->Clicked.Subscribe([this] { SetVisibility(false); });
    _subscriptions += _clearButton->Clicked.Subscribe([this] { OnClear(); });
    _subscriptions += _copyButton->Clicked.Subscribe([this] { OnCopy(); });
    _subscriptions += _requestService->RequestAddedEvent.Subscribe([this](const QString& url) { OnRequestAdded(url); });
    _subscriptions +=
        _requestService->RequestCompletedEvent.Subscribe([this](const QString& url) { OnRequestCompleted(url); });
}

void RequestStatusPanel::OnOpenPanel()
{
    SetVisibility(true);
}

void RequestStatusPanel::SetVisibility(bool isVisible)
{
    _isOpen = isVisible;
    _canvasGroup->SetShown(isVisible);
}

void RequestStatusPanel::Update()
{
    if (!_isOpen)
        return;
    _runningText->SetText(QString::number(_requestService->GetRunningRequestOnQueue()));
    _waitingText->SetText(QString::number(_requestService->GetWaitingRequestOnQueue()));
    // The flag is cleared only past the check for an open panel, so what changed while it was
    // hidden is drawn in the first Update after opening. The two counts above raise no flag and
    // are read afresh each time.
    if (!std::exchange(_isChanged, false))
        return;
    _linesText->SetText(_logs.empty() ? QString() : QString::number(_logs.size()));
    QString markup;
    // Addresses pass through PlainInMarkup here because the label reads colour tags; OnCopy writes
    // them as they are.
    for (const auto& line : _logs)
        markup += QString("[%1] <color=%2>%3</color>\n")
                      .arg(line.time, line.isCompleted ? "#00FF13" : "#FFFFFF", PlainInMarkup(line.url));
    _logText->SetText(markup);
}

void RequestStatusPanel::OnRequestAdded(const QString& url)
{
    _logs.push_front({QTime::currentTime().toString("HH:mm:ss"), url});
    // New lines enter at the front, so the 301st pushes out the oldest at the back.
    if (_logs.size() > MostLines)
        _logs.pop_back();
    _isChanged = true;
}

// RequestService raises this event whatever the response's status, so a green line has ended but
// hasn't necessarily succeeded.
void RequestStatusPanel::OnRequestCompleted(const QString& url)
{
    for (auto& line : _logs)
        line.isCompleted |= line.url == url;
    _isChanged = true;
}

void RequestStatusPanel::OnClear()
{
    _logs.clear();
    _isChanged = true;
}

void RequestStatusPanel::OnCopy() const
{
    QString text;
    for (const auto& line : _logs)
        text += QString("[%1] %2%3\n").arg(line.time, line.isCompleted ? "[Completed] " : "[Created] ", line.url);
    QGuiApplication::clipboard()->setText(text);
}

} // namespace Code
