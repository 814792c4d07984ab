#pragma once

#include "platform/Behaviour.h"
#include "platform/Button.h"
#include "platform/Observable.h"
#include "story/model/StoryCurrencyType.h"

#include <QImage>

namespace Code {

class ICurrencyService;
class IconsService;

// The sprite of a price's currency; empty for points of a stat, which have a picture of their own, and for a kind that
// the game doesn't know.
QString IconOf(StoryCurrencyPanel::CurrencyType currency, const IconsService& icons);

// One balance on the currency panel.
class CurrencyButton : public Behaviour
{
    Q_OBJECT
    Q_PROPERTY(Code::Button* _button MEMBER _button)
    Q_PROPERTY(QString icon MEMBER _icon NOTIFY changed)
    Q_PROPERTY(QImage image MEMBER _image NOTIFY changed)
    Q_PROPERTY(int amount MEMBER _amount NOTIFY changed)
    Q_PROPERTY(bool leadsToStore MEMBER _leadsToStore NOTIFY changed)
    QML_NAMED_ELEMENT(CurrencyButtonBehaviour)
public:
    Event<StoryCurrencyPanel::CurrencyType> ClickEvent;

    void Construct(ICurrencyService& currencyService, IconsService& iconsService);
    // Follows the balance.
    void Show(StoryCurrencyPanel::CurrencyType currency, bool leadsToStore);
    void ShowStat(const QImage& icon, int points);

signals:
    void changed();

private:
    ICurrencyService* _currencyService = nullptr;
    IconsService* _iconsService = nullptr;
    Button* _button = nullptr;
    QString _icon;
    QImage _image;
    int _amount = 0;
    bool _leadsToStore = false;
    Subscriptions _subscriptions;
};

} // namespace Code
