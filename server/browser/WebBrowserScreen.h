#pragma once

#include "platform/Observable.h"
#include "ui/screens/UIFactory.h"
#include "ui/screens/UIScreen.h"

namespace Code {

class HiddenPage;
class SystemBrowser;

// Opens a page in the player's browser and waits over the present screen until the player comes back.
class WebBrowserScreen : public UIScreen
{
    Q_OBJECT
    QML_NAMED_ELEMENT(WebBrowserScreenBehaviour)
    Q_PROPERTY(QString sentence MEMBER _sentence NOTIFY wordsChanged)
    Q_PROPERTY(QString wayBack MEMBER _wayBack NOTIFY wordsChanged)
    Q_PROPERTY(QString address MEMBER _address NOTIFY wordsChanged)
    // Without a browser the player copies the address.
    Q_PROPERTY(bool isOpened MEMBER _isOpened NOTIFY wordsChanged)
public:
    struct Factory : UIFactory<WebBrowserScreen>
    {
        bool IsSingle() const override { return false; }
    };
    // Above whatever opened it, also over a story.
    struct OverlayFactory : OverlayUIFactory<WebBrowserScreen>
    {
        bool IsSingle() const override { return false; }
    };

    void Construct(SystemBrowser* browser) { _browser = browser; }

    // Fires once, however the screen closes.
    Event<> HideWebBrowser;

    // Keys of the interface's texts: why the game waits, and the way back.
    void SetWords(const QString& sentence, const QString& wayBack);
    // Only http and https. Others of this machine never see the address.
    void Show(const QString& url);
    // For a page that has not opened, and that nothing waits for.
    void ShowAddress(const QUrl& page);
    Q_INVOKABLE void Hide() { Close(); }
    void Close() override;

    Q_INVOKABLE void OpenAgain();
    Q_INVOKABLE void CopyAddress() const;

signals:
    void wordsChanged();

protected:
    void Awake() override;

private:
    QString _sentence = "WebBrowser.Shop", _wayBack = "WebBrowser.Back";
    QString _address;
    bool _isOpened = true, _isClosed = false;
    SystemBrowser* _browser = nullptr;
    std::shared_ptr<const HiddenPage> _hidden;
    Subscription _missing;
};

} // namespace Code
