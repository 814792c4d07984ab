/*
 * Loads sets of icons and answers which sprite shows an icon. Preload starts a Load for a set that
 * is still empty, Load stores the names of the sprites that came through, and the getters read
 * only what is stored, so a set has to be preloaded before they find anything in it. Sets are held
 * by shared pointers: UnloadStoryIcons puts a fresh one in place, and a load still under way fills
 * the old one without harm.
 */
#include "ui/parts/IconsService.h"

#include "platform/FrameLoop.h"
#include "platform/Log.h"

#include <QSvgRenderer>

namespace Code {

namespace {

QString Find(const std::map<IconTypeEnum, QString>& icons, IconTypeEnum icon)
{
    const auto found = icons.find(icon);
    return found == icons.end() ? QString() : found->second;
}

} // namespace

Task<> LoadSprite(const QString& spriteRef)
{
    // The name is copied into the lambda, since the caller's string may be gone by the time the
    // worker runs.
    return OnWorker([spriteRef] {
        if (!QSvgRenderer(":/Game/" + spriteRef + ".svg").isValid())
            throw std::runtime_error("there is no sprite " + spriteRef.toStdString());
    });
}

void IconsService::Construct(const IconsConfig& config, const SpriteLoader& loadSprite)
{
    _config = config;
    _loadSprite = loadSprite;
}

Task<> IconsService::PreloadIcons()
{
    UnloadStoryIcons();
    if (_config.GeneralIcons.empty())
        Log::Error("IconData array for general icons is null or empty.");
    // For a season without an entry, operator[] adds an empty set; it yields no icons, and the
    // general ones answer instead.
    return WhenAll(std::vector{Preload(_generalIcons, _config.GeneralIcons),
        Preload(_celebrateIcons, _config.CelebrateIcons[_config.CurrentCelebrate])});
}

Task<> IconsService::PreloadStoryIcons(int storyId)
{
    // The same story again keeps its set, so Preload finds the icons there or joins their load.
    if (_lastStoryId != storyId)
        UnloadStoryIcons();
    _lastStoryId = storyId;
    return Preload(_storyIcons, _config.StoryIcons[storyId]);
}

void IconsService::UnloadStoryIcons()
{
    _storyIcons = std::make_shared<LoadedSet>();
    _lastStoryId.reset();
}

// Whoever asks while the set is loading waits for that load.
Task<> IconsService::Preload(const std::shared_ptr<LoadedSet>& set, const IconSet& records) const
{
    // A set that stayed empty because its sprites failed is loaded again on the next call. One
    // that got at least one icon is not.
    if (set->icons.empty() && (!set->loading || set->loading->IsDone()))
        set->loading = Load(set, records, _loadSprite);
    return *set->loading;
}

// Everything is taken by value because the coroutine can outlast the call, and UnloadStoryIcons
// may let go of the set meanwhile.
Task<> IconsService::Load(std::shared_ptr<LoadedSet> set, IconSet records, SpriteLoader loadSprite)
{
    std::vector<Task<>> loads;
    for (const auto& record : records)
        loads.push_back(loadSprite(record.SpriteRef));
    Sprites icons;
    for (size_t i = 0; i < records.size(); ++i)
        try {
            co_await loads[i];
            icons.emplace(records[i].IconType, records[i].SpriteRef); // the first of a type counts
        } catch (const Cancelled&) {
            // Cancelling ends the whole load and leaves set->icons untouched, while a failed
            // sprite costs only its own icon.
            throw;
        } catch (const std::exception& error) {
            Log::Error(QString("Failed to preload icons. ") + error.what());
        }
    // Stored in one go at the end, so the getters never see a half-filled set.
    set->icons = std::move(icons);
}

QString IconsService::GetGeneralIcon(IconTypeEnum icon, bool needShowError) const
{
    if (const auto celebrate = Find(_celebrateIcons->icons, icon); !celebrate.isEmpty())
        return celebrate;
    const auto general = Find(_generalIcons->icons, icon);
    if (general.isEmpty() && needShowError)
        Log::Error(_generalIcons->icons.empty()
                       ? QString("Icons not loaded!")
                       : QString("%1 icon not found!").arg(boost::describe::enum_to_string(icon, "")));
    return general;
}

QString IconsService::GetStoryIcon(IconTypeEnum icon) const
{
    if (const auto celebrate = Find(_celebrateIcons->icons, icon); !celebrate.isEmpty())
        return celebrate;
    const auto story = Find(_storyIcons->icons, icon);
    // A missing icon is reported by GetGeneralIcon, whose needShowError is true by default.
    return story.isEmpty() ? GetGeneralIcon(icon) : story;
}

} // namespace Code
