#pragma once

#include "outfits/OutfitShop.h"

#include <QObject>
#include <QtQml/qqmlregistration.h>

#include <map>
#include <ranges>

namespace Code {

class OutfitCards;

// An outfit or a pack as cards show it. Among the new arrivals and under its story it is the same object.
class OutfitCard : public QObject
{
    Q_OBJECT
    QML_ANONYMOUS
    Q_PROPERTY(QString name READ Name NOTIFY changed)
    Q_PROPERTY(int price READ Price NOTIFY changed)
    Q_PROPERTY(bool isNew READ IsNew NOTIFY changed)
    Q_PROPERTY(bool isOwned READ IsOwned NOTIFY changed)
    Q_PROPERTY(bool isGone READ IsGone NOTIFY changed) // not sold any more
    Q_PROPERTY(bool isFree READ IsFree NOTIFY changed)
    Q_PROPERTY(bool isForSubscribers READ IsForSubscribers NOTIFY changed)
public:
    OutfitCard(OutfitEntry entry, const OutfitCards& all) : _entry(std::move(entry)), _all(all) {}

    const OutfitEntry& Entry() const { return _entry; }
    // For a pack that brings other outfits than before. Prices and names change in the entry itself.
    void SetEntry(OutfitEntry entry) { _entry = std::move(entry); }
    void Update(OutfitOffer offer)
    {
        _offer = offer;
        emit changed();
    }
    QString Name() const { return _entry.Shown().EntityName; }

    Q_INVOKABLE void buy();
    Q_INVOKABLE void preview();

signals:
    void changed();

private:
    int Price() const { return _entry.Model().Price; }
    bool IsNew() const { return _entry.Model().IsVisibleInNew; }
    bool IsOwned() const { return _offer == OutfitOffer::Owned; }
    bool IsGone() const { return _offer == OutfitOffer::Gone; }
    bool IsFree() const { return _offer == OutfitOffer::TakeFree; }
    bool IsForSubscribers() const { return _offer == OutfitOffer::Subscribe; }

    OutfitEntry _entry;
    const OutfitCards& _all;
    OutfitOffer _offer = OutfitOffer::Owned;
};

// All cards of one screen.
class OutfitCards
{
public:
    // The player has tapped a card's button, or its picture.
    Event<const OutfitEntry&> Buy, Preview;

    // The entry's card; a new one for a new entry.
    OutfitCard& Of(const OutfitEntry& entry);
    auto All() const { return std::views::values(_cards); }

private:
    std::map<const IOutfitModel*, std::unique_ptr<OutfitCard>> _cards;
};

} // namespace Code
