#pragma once

#include <boost/describe.hpp>

#include <vector>

namespace Code {

// The stories whose scenes without words are films. In others the picture itself moves.
struct CutsceneSettings
{
    std::vector<int> Stories;
};
BOOST_DESCRIBE_STRUCT(CutsceneSettings, (), (Stories))

} // namespace Code
