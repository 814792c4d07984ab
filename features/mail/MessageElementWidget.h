#pragma once

#include "features/mail/MailRecords.h"
#include "ui/screens/UIFactory.h"
#include "ui/screens/UIWidget.h"

#include <QImage>

namespace Code {

class IAsyncTextureLoaderService;
class IConnect;
class MailService;

// A letter as a card: closed with its first lines, open with all of it. It keeps the looks of an unread one until it is
// closed. Its place is there before its text has come, and stays as high.
class MessageElementWidget : public UIWidget
{
    Q_OBJECT
    Q_PROPERTY(QString date READ Date CONSTANT)
    Q_PROPERTY(bool isThere READ IsThere NOTIFY textCame)
    Q_PROPERTY(QString title READ Title NOTIFY textCame)
    Q_PROPERTY(QString text READ Text NOTIFY textCame)
    Q_PROPERTY(QString preview READ Preview NOTIFY textCame)
    Q_PROPERTY(bool hasPicture READ HasPicture NOTIFY textCame)
    Q_PROPERTY(QImage picture MEMBER _picture NOTIFY pictureCame)
    Q_PROPERTY(bool isOpen MEMBER _isOpen NOTIFY changed)
    Q_PROPERTY(bool looksRead MEMBER _looksRead NOTIFY changed)
    Q_PROPERTY(bool isDeleted MEMBER _isDeleted NOTIFY changed)
    QML_NAMED_ELEMENT(MessageElementWidgetBehaviour)
public:
    struct Factory : PlaceholderFactory<MessageElementWidget, LetterModel>
    {
        // Whoever calls this puts the card in its place.
        MessageElementWidget& Create(LetterModel letter) override { return Make(std::move(letter)); }
    };

    Event<MessageElementWidget&> OnExpand;

    void Construct(LetterModel letter, MailService& mailService, IAsyncTextureLoaderService& textureLoaderService,
        IConnect& connect);

    quint32 LetterId() const { return _letterModel.Id; }
    bool IsRead() const { return _letterModel.HasRead; }
    void SetText(MessageDto message);
    // There is no such letter any more.
    void Vanish();

    Q_INVOKABLE void expand();
    Q_INVOKABLE void collapse();
    Q_INVOKABLE void deleteLetter();
    // Opens a web page in the browser. Other addresses are refused, as they could start programs.
    Q_INVOKABLE void openLink(const QString& address);

signals:
    void changed();
    void textCame();
    void pictureCame();

private:
    bool IsThere() const { return _letterModel.Message.has_value(); }
    const MessageDto& Message() const;
    QString Title() const { return Message().subject; }
    QString Date() const;
    QString Text() const { return Message().body; }
    QString Preview() const;
    bool HasPicture() const { return !Message().images.empty(); }
    Task<> DownloadImagesAsync();
    Task<> CloseLater();

    LetterModel _letterModel;
    MailService* _mailService = nullptr;
    IAsyncTextureLoaderService* _textureLoaderService = nullptr;
    IConnect* _connect = nullptr;
    bool _isOpen = false;
    bool _looksRead = false;
    bool _isDeleted = false;
    QImage _picture;
    std::optional<Task<>> _download;
};

} // namespace Code
