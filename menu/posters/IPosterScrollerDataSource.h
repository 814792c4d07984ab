#pragma once

#include "menu/posters/ChapterInfoView.h"
#include "menu/posters/PosterView.h"

namespace Code {

// What a carousel shows.
class IPosterScrollerDataSource
{
public:
    virtual ~IPosterScrollerDataSource() = default;
    virtual int Count() const = 0; // at least one
    virtual void Populate(int dataIndex, PosterView& view) = 0;
    virtual void PopulateInfo(int dataIndex, ChapterInfoView& view) = 0;
    virtual void HandleSelection(int dataIndex) = 0;
};

} // namespace Code
