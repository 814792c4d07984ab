/*
 * Plays the slides of a sample chapter straight from files. Open() reads the chapter's records and
 * looks up the slide to begin with, next() moves on by index, and both end in Show(). That one
 * lays the background, puts the slide on the stage, composes the person from parts and only then
 * tells the template.
 */
#include "gallery/GalleryStage.h"

#include "platform/Files.h"
#include "platform/Images.h"

namespace Code {

Task<> GalleryStage::Open(QDir media, int slideId)
{
    _media = std::move(media);
    // The thousands of a slide's id name its file: 101012 is looked up in 101.json, in a folder
    // beside the media.
    const auto records = _media.filePath(QString("../api/Data/Slides/%1.json").arg(slideId / 1000));
    // Records that cannot be parsed leave an empty list: nothing is shown then, and next() does
    // nothing.
    _slides = Json::Read<std::vector<SlideDto>>(ReadFile(records)).value_or(std::vector<SlideDto>());
    const auto found = std::ranges::find(_slides, slideId, &SlideDto::id);
    if (found != _slides.end())
        co_await Show(size_t(found - _slides.begin()));
}

void GalleryStage::next()
{
    // On the last slide a tap has no effect.
    if (_index + 1 < _slides.size())
        Forget(Show(_index + 1));
}

BackgroundSprite GalleryStage::Load(const QString& path) const
{
    // The parts are simply joined, so `path` has to begin with a slash. A file that does not open
    // gives an empty image, not an error.
    QFile file(_media.path() + path);
    return {path, file.open(QIODevice::ReadOnly) ? DecodeImage(file.readAll()) : QImage()};
}

Task<> GalleryStage::Show(size_t index)
{
    _index = index;
    const auto& dto = _slides[index];
    const auto slide = std::make_shared<SlideModel>(dto);
    slide->Effects = dto.is_effects_enabled && dto.effects ? SlideEffectsModel(*dto.effects) : SlideEffectsModel();
    _stage->Prepare(*slide);

    BackLayerGroup pictures;
    pictures.Layers.push_back({.Sprite = Load(dto.background)});
    for (const auto* layer : SlideNodesDtoExtensions::CollectLayers(dto.background_node))
        pictures.Layers.push_back({.Sprite = Load(layer->image)});
    co_await _stage->Background().ConfigureLayers({pictures}, true);

    // Remembers the new background and reports whether it differs from the last one, in one go.
    _stage->Show(slide, std::exchange(_shown, dto.background) != dto.background);

    std::vector<std::pair<int, QString>> parts;
    if (dto.character) {
        parts.emplace_back(0, dto.character->sprite);
        for (const auto& part : dto.character->bodyParts)
            if (part.options)
                for (const auto& image : part.options->sprites)
                    parts.emplace_back(image.z, image.sprite);
    }
    // Stable, so parts with the same z keep the order of the records, and the character's own
    // sprite stays below other parts at 0. Negative ones go behind it.
    std::ranges::stable_sort(parts, {}, &std::pair<int, QString>::first);
    BackgroundSprites person;
    for (const auto& [z, path] : parts)
        person.push_back(Load(path));
    _person = co_await ComposeSprites(std::move(person), Life());
    // Anything but "right" counts as left, also a slide without a person.
    _isLeft = !dto.character || dto.character->pos != "right";
    _slideId = dto.id;
    emit changed();
    _stage->SetVignette(slide->vignette);
}

} // namespace Code
