#pragma once

#include "economy/CurrencyRecords.h"
#include "story/screen/StoryWidgetFactory.h"

#include <QImage>

namespace Code {

// What is known of a chapter that was read to its end.
struct ChapterEnd
{
    enum class Save
    {
        Running,
        Done,
        Failed // Continue saves it once more
    };
    enum class Next
    {
        Ready,
        NoCoffee,
        NotOut,
        StoryEnded
    };

    QImage Banner;
    QString ChapterName;
    Save Saving = Save::Running;
    std::optional<AccrualEndOfChapterBonusModel> Bonus; // unknown until the server has answered
    int Donuts = 0;                                     // the balance
    Next NextChapter = Next::NotOut;
    QString NextChapterName{};
    int CoffeePrice = 0;        // of the next chapter
    std::optional<int> AdBonus; // donuts, 0 for an unknown number; nothing while there is no advertisement to watch

    friend bool operator==(const ChapterEnd&, const ChapterEnd&) = default;
};

// Shows the chapter's end and hands on what the player wants. It follows whatever becomes known while it is open.
class ILastSlideScreen
{
public:
    using Factory = StoryWidgetFactory<ILastSlideScreen>;
    virtual ~ILastSlideScreen() = default;

    Event<> CloseClicked; // always works
    Event<> ContinueClicked;
    Event<> RetryClicked; // the chapter's save
    Event<> WatchAdsClicked;
    Event<> SeenAgain; // by a player who was away

    virtual void Show(const ChapterEnd& end) = 0;
    // While the next chapter is loading.
    virtual void SetBusy(bool isBusy) = 0;
};

} // namespace Code
