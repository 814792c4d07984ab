#pragma once

#include <QString>

namespace Code {

class IAnalyticsService
{
public:
    virtual ~IAnalyticsService() = default;
    // How events name a story: "ABC [12]".
    virtual QString GetStoryAnalyticsParam(int storyId) = 0;
};

} // namespace Code
