/*
 * Carries the numbers of one mark to its popup in QML: the factory takes a FortuneMarkNews,
 * Construct copies it, and the properties read from that copy.
 */
#pragma once

#include "features/fortune_wheel/FortuneWheelPrizes.h"
#include "ui/popups/PopupWidget.h"
#include "ui/screens/UIFactory.h"

namespace Code {

struct FortuneMarkNews
{
    FortuneRageMark Mark;
    // Stays 0 when the mark has just been reached; IsJustReached tells the two kinds of popup
    // apart.
    int SpinsUntilPrize = 0;
    bool IsJustReached = false;
};

// What a mark of the rage bar gives, and how far it is.
class FortuneIntermediatePrize : public PopupWidget
{
    Q_OBJECT
    Q_PROPERTY(int donuts READ Donuts CONSTANT)
    Q_PROPERTY(int stars READ Stars CONSTANT)
    Q_PROPERTY(int spinsLeft READ SpinsLeft CONSTANT)
    Q_PROPERTY(bool justReached READ IsJustReached CONSTANT)
    QML_NAMED_ELEMENT(FortuneIntermediatePrizeBehaviour)
public:
    struct Factory : OverlayUIFactory<FortuneIntermediatePrize, FortuneMarkNews>
    {
    };
    // The properties are CONSTANT and have no change signal, so the news must be there before QML
    // reads them and can't be swapped later.
    void Construct(const FortuneMarkNews& news) { _news = news; }

private:
    int Donuts() const { return _news.Mark.Donuts; }
    int Stars() const { return _news.Mark.Stars; }
    int SpinsLeft() const { return _news.SpinsUntilPrize; }
    bool IsJustReached() const { return _news.IsJustReached; }

    FortuneMarkNews _news;
};

} // namespace Code
