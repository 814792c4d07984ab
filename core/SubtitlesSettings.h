#pragma once

#include <boost/describe.hpp>

namespace Code {

// The one slide whose music is sung, with its words on the picture.
struct SubtitlesSettings
{
    int StoryId = 0;
    int SlideId = 0;
};
BOOST_DESCRIBE_STRUCT(SubtitlesSettings, (), (StoryId, SlideId))

} // namespace Code
