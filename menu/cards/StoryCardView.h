#pragma once

#include "menu/cards/StoryCardData.h"

#include <QObject>
#include <QtQml/qqmlregistration.h>

namespace Code {

class ILocalizationManager;

// How far the player is: "Season 1, chapter 3 (3 of 12)", "Soon", …
QString StoryStatusText(const StoryCardData& card, const ILocalizationManager& localization);

// What the templates of rows, posters and lists show of a story's card.
class StoryCardView : public QObject
{
    Q_OBJECT
    QML_ANONYMOUS
    Q_PROPERTY(QString name READ Name NOTIFY changed)
    Q_PROPERTY(QString tags READ Tags NOTIFY changed)
    Q_PROPERTY(QString description READ Description NOTIFY changed)
    Q_PROPERTY(QString status MEMBER _status NOTIFY changed)
    Q_PROPERTY(double progress READ Progress NOTIFY changed)
    Q_PROPERTY(Code::PictureSource* banner READ Banner NOTIFY changed)
    Q_PROPERTY(Code::PictureSource* title READ Title NOTIFY changed)
public:
    StoryCardView(std::shared_ptr<StoryCardData> card, const ILocalizationManager& localization);

    const std::shared_ptr<StoryCardData>& Card() const { return _card; }
    // Shows a newer card of the same story.
    void Show(std::shared_ptr<StoryCardData> card);

signals:
    void changed();

private:
    QString Name() const { return _card->StoryName; }
    QString Tags() const;
    QString Description() const { return _card->Description; }
    double Progress() const; // 0 to 1; -1 for a story that can't be read yet
    PictureSource* Banner() const { return _card->Banner.get(); }
    PictureSource* Title() const { return _card->BannerTitle.get(); }

    const ILocalizationManager* _localization;
    std::shared_ptr<StoryCardData> _card;
    QString _status;
};

using StoryCardViews = std::vector<std::unique_ptr<StoryCardView>>;

// Shows the cards in the views that are there. False when these are cards of other stories, which need views of their
// own.
bool ShowNewer(const StoryCardViews& views, const StoryCards& cards);
StoryCardViews ViewsOf(const StoryCards& cards, const ILocalizationManager& localization);

} // namespace Code
