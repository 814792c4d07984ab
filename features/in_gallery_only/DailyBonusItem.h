#pragma once

#include "economy/CurrencyType.h"
#include "platform/Behaviour.h"
#include "platform/Label.h"

#include <optional>

namespace Code {

struct EverydayRewardDto;

enum class DailyBonusItemState
{
    Taken = 0,
    Blocked = 1,
    Available = 2,
    Disabled = 3 // stays as it was
};

// Where a cell shows one currency: `_currencyType: "Coffee"`.
class DailyBonusItemType : public QObject
{
    Q_OBJECT
    Q_PROPERTY(QString _currencyType MEMBER _currencyType)
    Q_PROPERTY(QQuickItem* _element MEMBER _element)
    Q_PROPERTY(Code::Label* _amount MEMBER _amount)
    QML_ELEMENT
public:
    QString _currencyType;
    QQuickItem* _element = nullptr;
    Label* _amount = nullptr;
};

// One of the two gifts in a DailyBonusItem, below.
class DailyBonusSubItem : public Behaviour
{
    Q_OBJECT
    Q_PROPERTY(QQuickItem* _blockPanel MEMBER _blockPanel)
    Q_PROPERTY(QQuickItem* _iconCheck MEMBER _iconCheck)
    Q_PROPERTY(QQuickItem* _iconLock MEMBER _iconLock)
    Q_PROPERTY(Code::Label* _label MEMBER _label)
    Q_PROPERTY(QList<Code::DailyBonusItemType*> _items MEMBER _items)
    QML_NAMED_ELEMENT(DailyBonusSubItemBehaviour)
public:
    void SetLabel(const QString& label) { _label->SetText(label); }
    // Without an amount the day doesn't bring this currency.
    void SetAmount(CurrencyType currency, std::optional<int> amount);
    // Each of these three signs may be missing in the template.
    void SetBlocked(bool isBlocked) { SetShown(_blockPanel, isBlocked); }
    void SetChecked(bool isChecked) { SetShown(_iconCheck, isChecked); }
    void SetLocked(bool isLocked) { SetShown(_iconLock, isLocked); }

private:
    static void SetShown(QQuickItem* part, bool isShown);

    QQuickItem* _blockPanel = nullptr;
    QQuickItem* _iconCheck = nullptr;
    QQuickItem* _iconLock = nullptr;
    Label* _label = nullptr;
    QList<DailyBonusItemType*> _items;
};

// A day of a calendar that shows both gifts of a day in one cell.
// Only the gallery shows it: the game's calendar is made of DailyRewardItemView.
class DailyBonusItem : public Behaviour
{
    Q_OBJECT
    Q_PROPERTY(Code::DailyBonusSubItem* _freeItem MEMBER _freeItem)
    Q_PROPERTY(Code::DailyBonusSubItem* _premiumItem MEMBER _premiumItem)
    QML_NAMED_ELEMENT(DailyBonusItemBehaviour)
public:
    void SetLabels(const QString& freeLabel, const QString& premiumLabel);
    void SetCurrencyData(const EverydayRewardDto& entry);
    void SetFreeItemState(DailyBonusItemState state);
    void SetPremItemState(DailyBonusItemState state);

private:
    DailyBonusSubItem* _freeItem = nullptr;
    DailyBonusSubItem* _premiumItem = nullptr;
};

} // namespace Code
