#pragma once

#include "story/model/ItemModel.h"
#include "story/screen/IReplicaWidget.h"

namespace Code {

class IAssetBundleService;
struct OpenStory;
class ILocalizationManager;
class SpecialCharReplaceService;

struct ItemTexts
{
    QString Plate; // a notice for whoever takes it
    QString Text;
    QString Name;
};

// What is said on a slide, in the player's language where the content has it, with the hero's name put in.
class SlideTexts
{
public:
    void Construct(const OpenStory& open, IAssetBundleService& assetBundles, ILocalizationManager& localization,
        SpecialCharReplaceService& names);

    ReplicaModel CreateReplicaModel(const SlideModel& slide) const;
    QString GetPlateText(const SlideModel& slide) const;
    // The answer with its text and its notice as the player sees them.
    ChoiceModel Translate(ChoiceModel choice) const;
    ItemTexts GetItemTexts(const ItemChoiceModel& choice, const ItemModel& item) const;
    QString ReplaceHeroName(const QString& text) const;

private:
    QString GetSpeakerName(const SlideModel& slide) const;
    // From the chapter's table, or what the slide itself says.
    template <class Owner>
    QString Find(const Owner& owner, QString Owner::* text, int id) const;
    // The same of an answer, whose own text counts also when the table lacks it.
    template <class Owner>
    QString FindOrOwn(const Owner& owner, QString Owner::* text, int id) const;

    const OpenStory* _open = nullptr;
    IAssetBundleService* _assetBundles = nullptr;
    ILocalizationManager* _localization = nullptr;
    SpecialCharReplaceService* _names = nullptr;
};

} // namespace Code
