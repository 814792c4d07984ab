/*
 * Declares the currency counters as one abstract base and three small classes that tell it what to
 * show. The base holds the displayed values and the subscriptions, and asks the derived class for
 * its icon, balance and highlight event. Construct has to come before Start, as both go through
 * these getters and they rely on the display service.
 */
#pragma once

#include "economy/ICurrencyDisplayService.h"
#include "ui/parts/IconsService.h"
#include "ui/screens/UIWidget.h"

namespace Code {

class SoftCurrencyService;

// The counter of one balance. It runs by itself wherever a layout places it.
class CurrencyWidget : public UIWidget
{
    Q_OBJECT
    Q_PROPERTY(QString icon MEMBER _icon NOTIFY iconChanged)
    Q_PROPERTY(int amount MEMBER _amount NOTIFY amountChanged)
public:
    void Construct(IconsService& iconsService, ICurrencyDisplayService& currencyDisplayService);

signals:
    void iconChanged();
    void amountChanged();
    // Draws attention to the counter.
    void shine();

protected:
    void Start() override;

    // Called from Construct and not from the C++ constructor, where a pure virtual could not yet
    // reach the derived class.
    virtual IconTypeEnum IconType() const = 0;
    // Returned by reference, since Start watches this very object; a copy would not report later
    // changes.
    virtual const Observable<int>& Balance() const = 0;
    virtual const Event<>& Highlight() const = 0;

    ICurrencyDisplayService* _currencyDisplayService = nullptr;
    // Shared with derived classes, which add their own subscriptions in Start.
    Subscriptions _subscriptions;

private:
    void SetIcon();
    void SetValue(int amount);

    IconsService* _iconsService = nullptr;
    QString _icon;
    // The last amount received, kept for QML to read; SetValue is the one place that changes it.
    int _amount = 0;
};

class HardCurrencyWidget : public CurrencyWidget
{
    Q_OBJECT
    QML_ELEMENT
    IconTypeEnum IconType() const override { return IconTypeEnum::Donut; }
    const Observable<int>& Balance() const override { return _currencyDisplayService->hardCurrencyProperty(); }
    const Event<>& Highlight() const override { return _currencyDisplayService->HighlightCurrencyHard; }
};

class TrophyCurrencyWidget : public CurrencyWidget
{
    Q_OBJECT
    QML_ELEMENT
    IconTypeEnum IconType() const override { return IconTypeEnum::Star; }
    const Observable<int>& Balance() const override { return _currencyDisplayService->trophyCurrencyProperty(); }
    const Event<>& Highlight() const override { return _currencyDisplayService->HighlightCurrencyTrophy; }
};

// Also shows how long the next cup takes.
class SoftCurrencyWidget : public CurrencyWidget
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QString countdown MEMBER _countdown NOTIFY countdownChanged)
public:
    // Hides the Construct of the base, which is not virtual, and calls it with the first two
    // services.
    void Construct(IconsService& iconsService, ICurrencyDisplayService& currencyDisplayService,
        SoftCurrencyService& softCurrencyService);

signals:
    void countdownChanged();

protected:
    // Has to call the Start of the base, or the amount would stop following the balance.
    void Start() override;

private:
    IconTypeEnum IconType() const override { return IconTypeEnum::Coffee; }
    const Observable<int>& Balance() const override { return _currencyDisplayService->softCurrencyProperty(); }
    const Event<>& Highlight() const override { return _currencyDisplayService->HighlightCurrencySoft; }
    void OnRemainMilliSecondsWaitCoffee(qint64 milliseconds);

    SoftCurrencyService* _softCurrencyService = nullptr;
    QString _countdown; // empty when no cup is awaited
};

} // namespace Code
