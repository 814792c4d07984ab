/*
 * Declares the QML behaviour that turns an offer's kind and story into an image, and loads it
 * again when either changes.
 */
#pragma once

#include "platform/Behaviour.h"
#include "platform/Routine.h"

#include <QImage>

namespace Code {

class StoriesModelsStorage;
class StoryBanners;

// The upper part of an offer's panel. Offers for readers show their story.
class OfferArt : public Behaviour
{
    Q_OBJECT
    Q_PROPERTY(QString kind MEMBER _kind NOTIFY kindChanged)
    Q_PROPERTY(int storyId MEMBER _storyId NOTIFY kindChanged)
    Q_PROPERTY(QImage image MEMBER _image NOTIFY imageChanged)
    QML_NAMED_ELEMENT(OfferArtBehaviour)
public:
    void Construct(StoriesModelsStorage& stories, StoryBanners& banners);

signals:
    // Shared by kind and storyId, so changing both one after the other starts two loads, of which
    // the later counts.
    void kindChanged();
    void imageChanged();

protected:
    void Awake() override;

private:
    void Load();
    Task<> Show(Task<QImage> picture, std::stop_token stop);
    Task<QImage> LoadStory(std::stop_token stop) const;

    QString _kind;
    int _storyId = 0;
    // Null until the first load is through; afterwards the old picture stays until the next one is
    // there.
    QImage _image;
    StoriesModelsStorage* _stories = nullptr;
    StoryBanners* _banners = nullptr;
    Routine _loading;
};

} // namespace Code
