#pragma once

#include "economy/purchases/IAPDataSettings.h"
#include "ui/screens/UIFactory.h"
#include "ui/screens/UIWidget.h"

namespace Code {

enum class PracticeAnswer
{
    NotNow,
    Pay,
    Declined, // by the bank
    Later     // somebody else has to agree first
};

struct PracticeGoods
{
    SKUData Product;
    QString Price;
};

// What a phone's store would show to whoever buys something. Here no money is taken.
class PracticeSheet : public UIWidget
{
    Q_OBJECT
    Q_PROPERTY(int coffee READ Coffee CONSTANT)
    Q_PROPERTY(int donuts READ Donuts CONSTANT)
    Q_PROPERTY(int stars READ Stars CONSTANT)
    Q_PROPERTY(QString price READ Price CONSTANT)
    QML_NAMED_ELEMENT(PracticeSheetBehaviour)
public:
    struct Factory : OverlayUIFactory<PracticeSheet, PracticeGoods>
    {
    };

    void Construct(PracticeGoods goods) { _goods = std::move(goods); }

    // However the sheet goes, there is an answer.
    Task<PracticeAnswer> Answer() const { return _answer.GetTask(); }

    Q_INVOKABLE void Pay() { Finish(PracticeAnswer::Pay); }
    Q_INVOKABLE void Decline() { Finish(PracticeAnswer::Declined); }
    Q_INVOKABLE void PayLater() { Finish(PracticeAnswer::Later); }
    void Close() override
    {
        _answer.Finish(PracticeAnswer::NotNow);
        UIWidget::Close();
    }

private:
    int Coffee() const { return _goods.Product.Coffee; }
    int Donuts() const { return _goods.Product.Donuts; }
    int Stars() const { return _goods.Product.Stars; }
    QString Price() const { return _goods.Price; }
    void Finish(PracticeAnswer answer)
    {
        _answer.Finish(answer);
        Close();
    }

    PracticeGoods _goods;
    TaskSource<PracticeAnswer> _answer;
};

} // namespace Code
