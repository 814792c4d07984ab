#pragma once

#include "platform/Task.h"

namespace Code {

class JobLog;
class PublishedBundles;
struct BuilderSettings;

// Which versions of a story's folders players' lists still point at; the others may be deleted from the content
// network.
class BundleVersionChecker
{
public:
    void Construct(const BuilderSettings& settings, PublishedBundles& published, JobLog& log);

    Task<> CheckVersion(std::stop_token token);

private:
    const BuilderSettings* _settings = nullptr;
    PublishedBundles* _published = nullptr;
    JobLog* _log = nullptr;
};

} // namespace Code
