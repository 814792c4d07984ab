#pragma once

#include "outfits/ui/CompositeView.h"
#include "story/model/CharacterOutfitModel.h"

namespace Code {

// Puts somebody in an outfit into a view:
//
//     OutfitItemViewBuilder::Create(*_compositeView).SetModel(*outfit);
class OutfitItemViewBuilder
{
public:
    static OutfitItemViewBuilder Create(CompositeView& view) { return OutfitItemViewBuilder(view); }

    // Where their feet and the space above their head end, as parts of the view's height from below: from 0 to 1, the
    // whole person, unless told otherwise. What stands out is cut off.
    OutfitItemViewBuilder& SetBounds(double lowerBound, double upperBound)
    {
        _lowerBound = lowerBound;
        _upperBound = upperBound;
        return *this;
    }
    // `completed`: when the picture can be seen, or can't be had.
    void SetModel(const CharacterOutfitModel& model, std::function<void()> completed = {}) const
    {
        _view->Show(model.Images, _lowerBound, _upperBound, std::move(completed));
    }

private:
    explicit OutfitItemViewBuilder(CompositeView& view) : _view(&view) {}

    CompositeView* _view;
    double _lowerBound = 0, _upperBound = 1;
};

} // namespace Code
