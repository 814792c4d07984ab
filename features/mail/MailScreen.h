#pragma once

#include "features/mail/MessageElementWidget.h"
#include "platform/Routine.h"
#include "ui/screens/UIScreen.h"

namespace Code {

class IMainMenuScreensManager;

// The player's letters. One of them can be open. Whoever has scrolled or reads keeps in view what they see, also when
// more letters come; one that has been read joins the others when the mailbox is opened next.
class MailScreen : public UIScreen
{
    Q_OBJECT
    Q_PROPERTY(QQuickItem* _list MEMBER _list)
    Q_PROPERTY(QQuickItem* _content MEMBER _content)        // what is scrolled in it
    Q_PROPERTY(bool isEmpty MEMBER _isEmpty NOTIFY changed) // there is nothing to read, perhaps only for now
    Q_PROPERTY(bool hasNone READ HasNone NOTIFY changed)    // and the server says so
    Q_PROPERTY(QQuickItem* openLetter READ OpenLetter NOTIFY changed)
    QML_NAMED_ELEMENT(MailScreenBehaviour)
public:
    struct Factory : UIFactory<MailScreen>
    {
        bool IsSingle() const override { return false; }
    };

    void Construct(MailService& mailService, MessageElementWidget::Factory& messageElementFactory,
        IMainMenuScreensManager& mainMenuScreensManager);

    Q_INVOKABLE void leave();

signals:
    void changed();

protected:
    void Start() override;
    void LateUpdate() override;
    void OnDestroy() override;

private:
    bool HasNone() const;
    QQuickItem* OpenLetter() const { return _currentOpenMessage.Get(); }
    Task<> WaitForLetters();
    Task<> ShowLetters();
    void ShowBelowNewer(double top);
    void UpdateLetter(quint32 id);
    void UpdateIsEmpty();
    void AddMessage(const LetterModel& letter, const QQuickItem* above);
    std::vector<MessageElementWidget*> CardsNearView() const;
    void HandleExpand(MessageElementWidget& letter);

    MailService* _mailService = nullptr;
    MessageElementWidget::Factory* _messageElementFactory = nullptr;
    IMainMenuScreensManager* _mainMenuScreensManager = nullptr;
    QQuickItem *_list = nullptr, *_content = nullptr;
    bool _isEmpty = false, _isLate = false;
    Ref<MessageElementWidget> _currentOpenMessage;
    std::map<quint32, Ref<MessageElementWidget>> _letterWidgets;
    std::vector<quint32> _looksAt;
    Subscriptions _subscriptions;
    Routine _showing, _looking;
};

} // namespace Code
