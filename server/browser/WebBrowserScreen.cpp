/*
 * Opens a page in the system's browser and keeps the waiting screen's texts in step with what came
 * of it. Show notes the address and leaves the opening to OpenAgain, which the interface can call
 * as well. When SystemBrowser reports that no browser is there, isOpened turns false.
 */
#include "server/browser/WebBrowserScreen.h"

#include "platform/HiddenPage.h"
#include "platform/Log.h"
#include "platform/SystemBrowser.h"

#include <QClipboard>
#include <QDesktopServices>
#include <QGuiApplication>
#include <QQuickWindow>

namespace Code {

void WebBrowserScreen::Awake()
{
    if (_browser)
        _missing = _browser->Missing.Subscribe([this] {
            _isOpened = false;
            emit wordsChanged();
        });
}

void WebBrowserScreen::SetWords(const QString& sentence, const QString& wayBack)
{
    _sentence = sentence;
    _wayBack = wayBack;
    emit wordsChanged();
}

void WebBrowserScreen::Show(const QString& url)
{
    _address = url;
    // Must come before OpenAgain, which opens the hidden page's address if there is one.
    if (_browser)
        _hidden = _browser->Hide(QUrl(url));
    OpenAgain();
}

void WebBrowserScreen::ShowAddress(const QUrl& page)
{
    _address = page.toString(QUrl::FullyEncoded);
    _isOpened = false;
    SetWords({}, "WebBrowser.NotNow");
}

void WebBrowserScreen::OpenAgain()
{
    const QUrl url(_address);
    const bool isPage = url.scheme() == "https" || url.scheme() == "http";
    if (!isPage)
        Log::Error("Not a web page: " + url.scheme());
    _isOpened = isPage; // it may turn out at once that there is no browser
    if (isPage && !QDesktopServices::openUrl(_hidden ? _hidden->Address() : url))
        _isOpened = false;
    emit wordsChanged();
}

void WebBrowserScreen::CopyAddress() const
{
    QGuiApplication::clipboard()->setText(_address);
}

void WebBrowserScreen::Close()
{
    // Set before anything else, so a subscriber of HideWebBrowser that closes the screen again
    // returns here.
    if (std::exchange(_isClosed, true))
        return;
    if (auto* game = window())
        game->requestActivate(); // the browser lies over it
    // The screen itself closes after the subscribers have run, even if one of them throws.
    const auto close = qScopeGuard([this] { UIScreen::Close(); });
    HideWebBrowser();
}

} // namespace Code
