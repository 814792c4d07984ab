#pragma once

#include "outfits/ui/OutfitCard.h"
#include "platform/Behaviour.h"

namespace Code {

class OutfitTexts;

// Cards under the names of their stories, as the shop and the gallery have them. A template says where they lie; of
// hundreds only those near the view exist.
class OutfitCollectionView : public Behaviour
{
    Q_OBJECT
    Q_PROPERTY(QVariantList sections MEMBER _sections NOTIFY changed) // lists of cards
    Q_PROPERTY(QStringList labels MEMBER _labels NOTIFY labelsChanged)
    // The part of it that the window shows, and a little more, in its own units.
    Q_PROPERTY(double seenFrom MEMBER _seenFrom NOTIFY seenChanged)
    Q_PROPERTY(double seenTo MEMBER _seenTo NOTIFY seenChanged)
    QML_NAMED_ELEMENT(OutfitCollectionViewBehaviour)
public:
    struct Section
    {
        int StoryId = 0; // 0: the new arrivals
        std::vector<OutfitCard*> Cards{};

        friend bool operator==(const Section&, const Section&) = default;
    };

    void Construct(OutfitTexts& texts) { _texts = &texts; }

    // The cards must live as long as the view, or until the next call. To be called again whenever one has another
    // name, as that may take more room.
    void Show(std::vector<Section> sections);

signals:
    void changed();
    void labelsChanged();
    void seenChanged();

protected:
    void Awake() override;
    void LateUpdate() override;

private:
    void SetLabels();

    OutfitTexts* _texts = nullptr;
    std::vector<Section> _shown;
    QStringList _names;
    QVariantList _sections;
    QStringList _labels;
    double _seenFrom = 0, _seenTo = 0;
    Subscription _changes;
};

} // namespace Code
