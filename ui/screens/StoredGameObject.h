#pragma once

#include <QString>

#include <memory>
#include <vector>

namespace Code {

// The templates that the open story brings of its own, by name, and what keeps their pictures loaded. An empty name
// means the usual one.
struct StoredGameObject
{
    QString ChoosePaidWidget;
    QString ReplicaWidget;
    QString ItemsChooseWidget;
    QString StoryScreen;
    QString LastSlideScreen;
    QString PreviousInfoWidget;
    QString ChangeHeroNameWidget;
    QString PopupStory;
    QString IconPopupStory;
    QString GlossaryWidget;
    QString StoryInfoPopupWidget;
    QString InGameStoryStatsWidget;
    QString StoryChronicleWidget;

    // A handle lets go of its asset when nobody holds it any more.
    std::vector<std::shared_ptr<void>> AddressableResult;

    void AddAsyncOperationHandle(std::shared_ptr<void> handle) { AddressableResult.push_back(std::move(handle)); }
    void RemoveAsyncOperationHandle() { AddressableResult.clear(); }
};

} // namespace Code
