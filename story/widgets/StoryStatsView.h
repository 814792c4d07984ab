#pragma once

#include "platform/Behaviour.h"
#include "platform/Routine.h"
#include "platform/Task.h"
#include "save/StorySlot.h"
#include "story/model/ChapterModel.h"
#include "story/model/Relations.h"
#include "ui/popups/PopupWindowSystem.h"

#include <QImage>

namespace Code {

class ILocalizationManager;
class IRelationController;
class ISlotChapters;
class SavedHeroNames;
class SpecialCharReplaceService;
class StatIcons;
class StatModel;
class StatsService;

struct StoryStat
{
    Q_GADGET
    Q_PROPERTY(QString name MEMBER name)
    Q_PROPERTY(QImage icon MEMBER icon)
    Q_PROPERTY(int points MEMBER points)
    Q_PROPERTY(int change MEMBER change)
public:
    QString name;
    QImage icon; // null until it has come
    int points = 0;
    int change = 0;
};

// The story's meters side by side: how much of each the hero has, or what a chapter has changed.
class StoryStatsView : public Behaviour
{
    Q_OBJECT
    Q_PROPERTY(QVariantList stats READ Stats NOTIFY changed)
    Q_PROPERTY(bool isStatistic MEMBER _isStatistic NOTIFY changed)
    Q_PROPERTY(bool isRead MEMBER _isRead NOTIFY changed)
    QML_NAMED_ELEMENT(StoryStatsViewBehaviour)
public:
    void Construct(IRelationController& relations, ISlotChapters& slotsService, StatsService& statsService,
        const StatIcons& icons, ILocalizationManager& localization, const SpecialCharReplaceService& openHero,
        const SavedHeroNames& savedHeroes, PopupWindowSystem::Factory& popupWindowFactory);

    // Shows the points of the open story. A chapter that hasn't begun shows those of the one before. When it isn't a
    // statistic, the view tells what was gained and lost in it. Ends when all icons are there.
    Task<> SetStats(StorySlot slot, int chapterId, Shared<ChapterModel> previousChapterModel, bool isStatistic);
    // The same, as a statistic, of a slot that isn't open.
    Task<> SetSavedStats(StorySlot slot, Shared<ChapterModel> chapter, Shared<ChapterModel> previousChapterModel);
    // Shows a stat's name in a notice: below its icon there may be no room for all of it.
    Q_INVOKABLE void ShowNamePopup(const QString& statName);

signals:
    void changed();

private:
    QVariantList Stats() const;
    Task<> Show(int storyId, ChapterRelations now, ChapterRelations before);
    QString NameOf(const StatModel& stat) const;
    Task<> NameSavedHero(StorySlot slot, Shared<ChapterModel> chapter, std::stop_token newer);
    Task<> LoadIcon(size_t place, StatModel stat);
    Task<> LoadLateIcon(size_t place, StatModel stat);

    IRelationController* _relationController = nullptr;
    ISlotChapters* _slotsService = nullptr;
    StatsService* _statsService = nullptr;
    const StatIcons* _icons = nullptr;
    ILocalizationManager* _localizationManager = nullptr;
    const SpecialCharReplaceService* _openHero = nullptr;
    const SavedHeroNames* _savedHeroes = nullptr;
    PopupWindowSystem::Factory* _popupWindowFactory = nullptr;

    std::vector<StoryStat> _stats;
    bool _isStatistic = true;
    bool _isRead = true;             // the points are known
    std::optional<StorySlot> _saved; // that isn't open
    QString _savedHero;              // empty until she is known
    Ref<PopupWindowSystem> _name;
    Routine _reading;
    int _shown = 0; // how often: only the last time counts
};

} // namespace Code
