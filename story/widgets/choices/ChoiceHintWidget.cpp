/*
 * Picks one sign for a choice from the relation changes it carries, then shows or hides it as the
 * player's hint switch and subscription change. Init has FindHint reduce the changes to one hint,
 * turns that into an icon name or a loaded picture, and then subscribes to what can change
 * visibility. Refresh asks ChoicesHintsService anew each time, so the widget keeps no copy of that
 * state. Construct has to come before Init, which uses the stored pointers at once.
 */
#include "story/widgets/choices/ChoiceHintWidget.h"

#include "content/IAsyncSpriteCreateService.h"
#include "economy/ISubscriptionsService.h"
#include "story/gameplay/OpenStory.h"
#include "story/model/StatGroups.h"
#include "story/model/StatsService.h"
#include "story/widgets/choices/ChoicesHintsService.h"

namespace Code {

void ChoiceHintWidget::Construct(ChoicesHintsService& choicesHintsService, const OpenStory& open,
    ISubscriptionsService* subscriptionsService, StatsService& statsService,
    IAsyncSpriteCreateService& spriteCreateService, StatGroupsModelStorage& statGroups)
{
    _choicesHintsService = &choicesHintsService;
    _open = &open;
    _subscriptionsService = subscriptionsService;
    _statsService = &statsService;
    _spriteCreateService = &spriteCreateService;
    _statGroups = &statGroups;
}

ChoiceHintWidget::Hint ChoiceHintWidget::FindHint(const std::vector<RelationChangeDto>& relationChanges,
    const StatGroupsModelStorage& groups, const std::function<bool(int)>& hasStat)
{
    using enum HintSpriteType;
    Hint first;
    int count = 0;
    bool isFriendship = false, isLove = false;
    for (const auto& change : relationChanges) {
        // Losses give no hint, but a change of 0 points passes and counts.
        if (change.points < 0)
            continue;
        Hint hint;
        // The groups are tried in this order, so a character in both counts as friendship.
        if (groups.CheckCharacterStatInFriendshipGroup(change.charId))
            hint = {Friendship, change.charId}, isFriendship = true;
        else if (groups.CheckCharacterStatInLoveGroup(change.charId))
            hint = {Love, change.charId}, isLove = true;
        else if (hasStat(change.charId))
            hint = {Stat, change.charId};
        else
            continue;
        if (count++ == 0)
            first = hint;
    }
    // One friendship and one love change together show as love; two friendships, or three changes
    // of whatever kind, show as MultipleRelations.
    if (count == 2 && isFriendship && isLove)
        return {Love};
    return count >= 2 ? Hint{MultipleRelations} : first;
}

Task<> ChoiceHintWidget::Init(std::vector<RelationChangeDto> relationChanges)
{
    const int storyId = _open->currentStoryId();
    const auto hint = FindHint(relationChanges, *_statGroups,
        [&](int characterId) { return _statsService->GetStatModel(storyId, characterId).has_value(); });
    switch (hint.Type) {
    case HintSpriteType::None: co_return;
    case HintSpriteType::Friendship: _icon = "friendship"; break;
    case HintSpriteType::Love: _icon = "heart"; break;
    case HintSpriteType::MultipleRelations: _icon = "stats"; break;
    case HintSpriteType::Stat:
        // FindHint gives Stat just for a character whose model was found, so the optional holds a
        // value here.
        const QString path = _statsService->GetStatModel(storyId, hint.CharacterId)->ImagePath;
        _image = co_await _spriteCreateService->CreateSpriteFromPath(
            path, AssetsGroups::Stats, Life(), IAsyncSpriteCreateService::Icon);
        // Without a picture nothing is subscribed, so the widget stays as Awake left it: hidden.
        if (_image.isNull())
            co_return;
    }
    emit changed();
    _subscriptions += _choicesHintsService->OnChangedValue.Subscribe([this](bool) { Refresh(); });
    if (_subscriptionsService)
        _subscriptions += _subscriptionsService->SubscriptionStatus().Watch([this](bool) { Refresh(); });
    Refresh();
}

void ChoiceHintWidget::Refresh()
{
    SetActive(_choicesHintsService->AreShown());
}

} // namespace Code
