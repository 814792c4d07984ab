#pragma once

#include "features/mail/MessageElementWidget.h"
#include "platform/Routine.h"
#include "ui/screens/UIScreen.h"

namespace Code {

class IMainMenuScreensManager;

// The player's letters. One of them can be open.
class MailScreen : public UIScreen
{
    Q_OBJECT
    Q_PROPERTY(QQuickItem* _content MEMBER _content)
    Q_PROPERTY(bool isEmpty MEMBER _isEmpty NOTIFY changed)
    Q_PROPERTY(bool isComplete READ IsComplete NOTIFY changed)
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
    void OnDestroy() override;

private:
    bool IsComplete() const;
    QQuickItem* OpenLetter() const { return _currentOpenMessage.Get(); }
    Task<> ShowLetters();
    void UpdateIsEmpty();
    void AddMessage(const LetterModel& letter);
    void HandleExpand(MessageElementWidget& letter);
    Task<> ReadStatusChanged(quint32 id);

    MailService* _mailService = nullptr;
    MessageElementWidget::Factory* _messageElementFactory = nullptr;
    IMainMenuScreensManager* _mainMenuScreensManager = nullptr;
    QQuickItem* _content = nullptr;
    bool _isEmpty = false;
    Ref<MessageElementWidget> _currentOpenMessage;
    std::vector<Ref<MessageElementWidget>> _letterWidgets;
    Subscriptions _subscriptions;
    Routine _showing;
};

} // namespace Code
