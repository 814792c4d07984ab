#pragma once

#include "characters/actors/ActorBuilder.h"
#include "ui/screens/UIFactory.h"
#include "ui/screens/UIScreen.h"

namespace Code {

class IAsyncSpriteCreateService;
struct OpenStory;
class IRelationController;

// Everybody who speaks in the open chapter, once with each face, as they stand on their slides.
class GalleryPeople : public UIScreen
{
    Q_OBJECT
    Q_PROPERTY(QVariantList slides MEMBER _slides NOTIFY changed)
    Q_PROPERTY(QString title MEMBER _title NOTIFY changed)
    QML_NAMED_ELEMENT(GalleryPeopleBehaviour)
public:
    struct Factory : UIFactory<GalleryPeople>
    {
    };

    void Construct(
        const OpenStory& open, IRelationController& relations, IAsyncSpriteCreateService& asyncSpriteCreateService);
    // `points`: with everybody that the looks of these people depend on.
    Task<> Open(int points);

    Q_INVOKABLE void show(Code::ActorBuilder* stage, int slide);

signals:
    void changed();

private:
    Task<> SetPoints(int points);
    Task<> Build(Task<> before, Ref<ActorBuilder> stage, Shared<SlideModel> slide);

    const OpenStory* _open = nullptr;
    IRelationController* _relations = nullptr;
    IAsyncSpriteCreateService* _sprites = nullptr;
    QString _title;
    QVariantList _slides;
    std::vector<Shared<SlideModel>> _models;
    std::vector<Task<>> _builds;
};

} // namespace Code
