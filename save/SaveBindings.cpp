/*
 * Registers the classes behind the saves with the container, each under the interfaces by which
 * others ask for it. What belongs to the whole run goes into the app's container, and the equipped
 * items of chapters into that of a scene. A class that holds something of the current player in
 * memory has to be bound as IPlayerMemory too, or it isn't reached as one when the player changes.
 */
#include "save/SaveBindings.h"

#include "platform/Container.h"
#include "save/ChapterDataManager.h"
#include "save/ChaptersEquippedItemsService.h"
#include "save/LocalStoryProgressService.h"
#include "save/PlayerPreferences.h"
#include "save/ResetProgressService.h"
#include "save/SaveLanes.h"
#include "save/SaveLoad.h"
#include "save/SaveNotices.h"
#include "save/SaveOwner.h"
#include "save/SaverService.h"
#include "save/ServerMemory.h"
#include "save/SettingsSaverService.h"
#include "save/UserSettingsService.h"
#include "save/slots/SlotRestart.h"
#include "save/slots/SlotsService.h"

namespace Code {

void BindSaves(Container& app)
{
    app.Bind<SettingsSaverService>().As<ISettingsSaverService>();
    app.Bind<UserSettingsService>().As<ICatalogueMemory>();

    app.Bind<SaveLanes>().As<IPlayerMemory>();
    app.Bind<SaveNotices>();
    app.Bind<ChapterSaves>().As<IPlayerMemory>();
    app.Bind<LocalSaveLoad>().As<ILocalSaveLoad>();
    app.Bind<ServerMemory>();
    // Not an IPlayerMemory: it reads the device each time and holds nothing that could outlast a
    // player.
    app.Bind<PlayerPreferences>();
    // Its map is the current player's, so BeginPlayer has to load it anew.
    app.Bind<LocalStoryProgressService>().As<ILocalStoryProgressService, IPlayerMemory>();
    app.Bind<SaverService>().As<ISaverService, IPlayerMemory>();
    app.Bind<ChapterDataManager>().As<IChapterDataManager, IPlayerMemory>();

    app.Bind<StoryModelCache>().As<IPlayerMemory>();
    app.Bind<SlotsProgress>();
    app.Bind<ActiveSlots>().As<IPlayerMemory>();
    app.Bind<ShownSlots>().As<IPlayerMemory>();
    app.Bind<SlotPurchaseService>().As<IPlayerMemory>();
    app.Bind<SlotsWardrobe>();
    app.Bind<SlotChapters>().As<INewChapters, IPlayerMemory>();
    // ResetProgressService takes this narrow interface for the clearing itself.
    app.Bind<SlotRestart>().As<ISlotsRestart>();
    // One binding for the wide interface and the narrow ones, so that a class can ask for no more
    // than it needs.
    app.Bind<SlotsService>()
        .As<ISlotsService, ISlotChapters, ISlotsProgress, WardrobeSaves, IStorySaves, IShownSlots, ISlotsCache>();

    app.Bind<ResetProgressService>().As<IResetProgressService, IPlayerMemory>();
    // Bound under no interface, and eager so that it needn't be asked for.
    app.Bind<SaveOwner>().Eager();
}

void BindSavesOfScene(Container& scene)
{
    scene.Bind<ChaptersEquippedItemsService>().As<IChaptersEquippedItemsService>();
}

} // namespace Code
