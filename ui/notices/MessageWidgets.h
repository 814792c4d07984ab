#pragma once

#include "platform/Label.h"
#include "ui/screens/UIFactory.h"
#include "ui/screens/UIWidget.h"

namespace Code {

// A message without further ado. Only the gallery shows it, and MessageItemWidget: the game tells such things by popups
// (IPopupBuilderService).
class MessageWidget : public UIWidget
{
    Q_OBJECT
    Q_PROPERTY(QString message MEMBER _message CONSTANT)
    QML_NAMED_ELEMENT(MessageWidgetBehaviour)
public:
    struct Factory : UIFactory<MessageWidget, QString>
    {
    };
    void Construct(const QString& message) { _message = message; }

private:
    QString _message;
};

class MessageItemWidget : public UIWidget
{
    Q_OBJECT
    Q_PROPERTY(QString header MEMBER _header CONSTANT)
    Q_PROPERTY(QString message MEMBER _message CONSTANT)
    QML_NAMED_ELEMENT(MessageItemWidgetBehaviour)
public:
    struct Factory : UIFactory<MessageItemWidget, QString, QString>
    {
    };
    void Construct(const QString& header, const QString& message)
    {
        _header = header;
        _message = message;
    }

private:
    QString _header;
    QString _message;
};

// Notices whose words stand in their templates. All but the first are shown by the gallery alone.
class WarningWidget : public UIWidget
{
    Q_OBJECT
    QML_NAMED_ELEMENT(WarningWidgetBehaviour)
public:
    struct Factory : UIFactory<WarningWidget>
    {
    };
};
class UnavailableAdsWidget : public UIWidget
{
    Q_OBJECT
    QML_NAMED_ELEMENT(UnavailableAdsWidgetBehaviour)
public:
    struct Factory : UIFactory<UnavailableAdsWidget>
    {
    };
};
class AdsFailedPopup : public UIWidget
{
    Q_OBJECT
    QML_NAMED_ELEMENT(AdsFailedPopupBehaviour)
public:
    struct Factory : UIFactory<AdsFailedPopup>
    {
    };
};
class ComingSoonWidget : public UIWidget
{
    Q_OBJECT
    QML_NAMED_ELEMENT(ComingSoonWidgetBehaviour)
public:
    struct Factory : UIFactory<ComingSoonWidget>
    {
    };
};
class AmazonAuthWillBeLaterPopup : public UIWidget
{
    Q_OBJECT
    QML_NAMED_ELEMENT(AmazonAuthWillBeLaterPopupBehaviour)
public:
    struct Factory : UIFactory<AmazonAuthWillBeLaterPopup>
    {
    };
};

} // namespace Code
