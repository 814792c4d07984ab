/*
 * Runs one letter card, which holds its own copy of the letter and turns taps into state that the
 * QML properties show. Opening it marks the letter as read, both in the copy and in the mail
 * service, and may start the download of a picture, which is scaled down and announced by
 * pictureCame. The text can arrive later through SetText; until then the card refuses to open.
 * Deletion tells the service first, then closes the card after a short delay.
 */
#include "features/mail/MessageElementWidget.h"

#include "content/IAsyncTextureLoaderService.h"
#include "features/mail/MailService.h"
#include "platform/FrameLoop.h"
#include "platform/Log.h"
#include "platform/Text.h"
#include "server/IConnect.h"

#include <QDesktopServices>

namespace Code {

namespace {

constexpr int WidestPicture = 948; // as the card shows it

// Keeps the proportions: 1896 x 1000 becomes 948 x 500, while a picture 600 wide stays as it is.
QImage Shrunk(const QImage& picture)
{
    return picture.width() > WidestPicture ? picture.scaledToWidth(WidestPicture, Qt::SmoothTransformation) : picture;
}

} // namespace

void MessageElementWidget::Construct(
    LetterModel letter, MailService& mailService, IAsyncTextureLoaderService& textureLoaderService, IConnect& connect)
{
    _letterModel = std::move(letter);
    _mailService = &mailService;
    _textureLoaderService = &textureLoaderService;
    _connect = &connect;
    _looksRead = IsRead();
}

QString MessageElementWidget::Date() const
{
    return _letterModel.Date ? _letterModel.Date->toLocalTime().toString("dd.MM.yy") : "Error";
}

const MessageDto& MessageElementWidget::Message() const
{
    // One lasting empty message, so that the getters can return a valid reference and need no
    // check of their own before the text has come.
    static const MessageDto nothing;
    return IsThere() ? *_letterModel.Message : nothing;
}

QString MessageElementWidget::Preview() const
{
    return MarkupToPlain(Text());
}

void MessageElementWidget::SetText(MessageDto message)
{
    _letterModel.Message = std::move(message);
    emit textCame();
}

void MessageElementWidget::expand()
{
    if (_isOpen || !IsThere())
        return;
    _isOpen = true;
    if (!IsRead()) {
        _letterModel.HasRead = true;
        _mailService->MarkLetterAsRead(LetterId());
    }
    // A running download isn't doubled, but one that ended without a picture is tried again at the
    // next opening.
    if (HasPicture() && _picture.isNull() && (!_download || _download->IsDone())) {
        _download = DownloadImagesAsync();
        Forget(*_download);
    }
    emit changed();
    OnExpand(*this);
}

void MessageElementWidget::collapse()
{
    if (!_isOpen)
        return;
    _isOpen = false;
    _looksRead = true;
    emit changed();
}

void MessageElementWidget::deleteLetter()
{
    _mailService->DeleteLetter(LetterId());
    Vanish();
}

void MessageElementWidget::Vanish()
{
    // A second call stops here, so CloseLater is started once even if the card is told twice that
    // its letter is gone.
    if (std::exchange(_isDeleted, true))
        return;
    emit changed();
    Forget(CloseLater());
}

// Closes the card when the others have moved up.
Task<> MessageElementWidget::CloseLater()
{
    co_await Delay(400ms);
    Close();
}

void MessageElementWidget::openLink(const QString& address)
{
    const QUrl url(address, QUrl::StrictMode);
    if (url.scheme() == "https" || url.scheme() == "http")
        QDesktopServices::openUrl(url);
    else
        Log::Warning("Not a web page: " + address);
}

Task<> MessageElementWidget::DownloadImagesAsync()
{
    // Needs at least one image, which expand has checked through HasPicture.
    const auto src = Message().images.front().src;
    // startsWith gives 0 or 1, so one leading slash is dropped: "/a/b.png" becomes "a/b.png", and
    // "a/b.png" stays.
    const auto url = _connect->CdnAllowed() + src.mid(src.startsWith('/'));
    const QImage picture = co_await _textureLoaderService->LoadTextureFromUrl(url, Life(), {}, false, false);
    if (picture.isNull())
        co_return Log::Error("Failed to download image.");
    _picture = co_await OnWorker([picture] { return Shrunk(picture); }, Life());
    emit pictureCame();
}

} // namespace Code
