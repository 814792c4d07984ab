#pragma once

#include "characters/PersonLayers.h"
#include "characters/actors/PersonPicture.h"
#include "content/AssetsGroups.h"
#include "platform/Container.h"
#include "platform/Task.h"

#include <QCache>

namespace Code {

class IAsyncSpriteCreateService;

// Pictures of people, and the single ones of a story, from wherever its content comes. Each scene has one: what it kept
// goes with the scene.
class ActorSpritesStorage : public IDisposable
{
public:
    void Construct(IAsyncSpriteCreateService& sprites) { _sprites = &sprites; }

    // Null, and logged, when it can't be had. `shown`: the most room in which it appears, in pixels of the screen.
    Task<QImage> GetSpriteByPath(QString imagePath, std::stop_token stop = {}, QSize shown = {});

    // One picture out of a person's layers, for being shown at that height in pixels of the screen (0: at any). A layer
    // that can't be had is left out; null without a body. The last few are kept.
    Task<PersonDrawing> GetPerson(PersonLayers look, int height = 0, std::stop_token stop = {});
    // The drawing's key, if it were made now.
    QString KeyOf(const PersonLayers& look, int height = 0) const;

    // Whether anything of it is still on its way.
    bool IsAwaited(const PersonLayers& look) const;

    // Of these pictures those that haven't come yet, or hadn't `before` they were asked for in vain: what was there all
    // the time is damaged.
    std::vector<QString> FindLate(std::vector<QString> paths, const std::vector<QString>& before = {}) const;
    // Ends when one of them has.
    Task<> UntilAnyIsThere(std::vector<QString> late, std::stop_token stop);

    std::stop_token Life() const { return _life.get_token(); }
    void Dispose() override { _life.request_stop(); }

private:
    static constexpr int KeptPeople = 4;
    static constexpr int KeptLayers = 24 * 1024; // in kilobytes

    // `room` is what all layers of a person may take together, in bytes.
    Task<PersonLayer> LoadLayer(QString path, std::shared_ptr<qint64> room, std::stop_token stop);

    IAsyncSpriteCreateService* _sprites = nullptr;
    QCache<QString, QImage> _people{KeptPeople};
    QCache<QString, PersonLayer> _layers{KeptLayers};
    std::stop_source _life;
};

} // namespace Code
