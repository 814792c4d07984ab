/*
 * Declares the behaviour that puts a hint sign on a choice: QML reads an icon name or a picture
 * from it, and both properties share the changed signal. It starts inactive, and Init then decides
 * whether there is a sign to show. FindHint is static and takes its lookups as arguments, so it
 * depends on no widget state.
 */
#pragma once

#include "platform/Behaviour.h"
#include "platform/Event.h"
#include "platform/Task.h"
#include "story/model/Relations.h"

#include <QImage>

namespace Code {

class ChoicesHintsService;
class IAsyncSpriteCreateService;
struct OpenStory;
class ISubscriptionsService;
class StatGroupsModelStorage;
class StatsService;

// The sign on a choice that tells what it is good for.
class ChoiceHintWidget : public Behaviour
{
    Q_OBJECT
    Q_PROPERTY(QString icon MEMBER _icon NOTIFY changed)
    Q_PROPERTY(QImage image MEMBER _image NOTIFY changed)
    QML_NAMED_ELEMENT(ChoiceHintWidgetBehaviour)
public:
    enum class HintSpriteType
    {
        // Default of Hint, meaning that no change earned a sign; Init then stops before it
        // subscribes.
        None = 0,
        Friendship = 1,
        Love = 2,
        Stat = 3, // one, which has its own picture
        MultipleRelations = 4
    };
    struct Hint
    {
        HintSpriteType Type = HintSpriteType::None;
        // Stays 0 for None and MultipleRelations, and for the love sign that stands for a
        // friendship and love pair.
        int CharacterId = 0; // of the stat
    };

    void Construct(ChoicesHintsService& choicesHintsService, const OpenStory& open,
        ISubscriptionsService* subscriptionsService, StatsService& statsService,
        IAsyncSpriteCreateService& spriteCreateService, StatGroupsModelStorage& statGroups);
    Task<> Init(std::vector<RelationChangeDto> relationChanges);

    static Hint FindHint(const std::vector<RelationChangeDto>& relationChanges, const StatGroupsModelStorage& groups,
        const std::function<bool(int)>& hasStat);

signals:
    void changed();

protected:
    void Awake() override { SetActive(false); }

private:
    void Refresh();

    ChoicesHintsService* _choicesHintsService = nullptr;
    const OpenStory* _open = nullptr;
    // May be null; then Init watches no subscription status.
    ISubscriptionsService* _subscriptionsService = nullptr;
    StatsService* _statsService = nullptr;
    IAsyncSpriteCreateService* _spriteCreateService = nullptr;
    StatGroupsModelStorage* _statGroups = nullptr;
    QString _icon;
    QImage _image;
    Subscriptions _subscriptions;
};

} // namespace Code
