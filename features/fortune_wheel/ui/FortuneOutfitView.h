#pragma once

#include "outfits/ui/CompositeView.h"
#include "story/model/CharacterOutfitModel.h"

namespace Code {

class OutfitTexts;

// People in outfits of the wheel, one at a time.
class FortuneOutfitView : public Behaviour
{
    Q_OBJECT
    Q_PROPERTY(int count READ Count NOTIFY changed)
    Q_PROPERTY(QString name READ Name NOTIFY changed)
    Q_PROPERTY(QString origin READ Origin NOTIFY changed)
    Q_PROPERTY(Code::CompositeView* _compositeView MEMBER _compositeView)
    QML_NAMED_ELEMENT(FortuneOutfitViewBehaviour)
public:
    void Construct(OutfitTexts& texts) { _texts = &texts; }

    // Who stands there stays, if they are still among them.
    void SetOutfits(std::vector<Shared<CharacterOutfitModel>> models);
    Q_INVOKABLE void MoveNext() { Move(1); }
    Q_INVOKABLE void MovePrevious() { Move(-1); }
    // None when there are no outfits.
    Shared<CharacterOutfitModel> GetCurrentModel() const;

signals:
    void changed();

private:
    void Move(int by);
    int Count() const { return int(_models.size()); }
    QString Name() const;
    QString Origin() const;

    OutfitTexts* _texts = nullptr;
    std::vector<Shared<CharacterOutfitModel>> _models;
    int _currentIndex = 0;
    CompositeView* _compositeView = nullptr;
};

} // namespace Code
