#pragma once

#include "server/IAnalyticsService.h"

#include <QString>

#include <optional>
#include <unordered_map>

namespace Code {

// The catalogue's story titles, as far as the labels need them.
class IStoryNames
{
public:
    virtual ~IStoryNames() = default;
    virtual std::optional<QString> GetStoryNameText(int storyId, const QString& localeCode) const = 0;
};

class AnalyticsService : public IAnalyticsService
{
public:
    void Construct(IStoryNames* names) { _names = names; }
    QString GetStoryAnalyticsParam(int storyId) override;

private:
    QString GetStoryAbb(int storyId);
    QString GenerateStoryAbb(int storyId);

    IStoryNames* _names = nullptr;
    std::unordered_map<int, QString> _generatedStoriesAbb;
};

} // namespace Code
