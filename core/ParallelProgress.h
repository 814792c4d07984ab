#pragma once

#include "platform/Progress.h"

#include <memory>
#include <mutex>
#include <vector>

namespace Code {

// Splits a progress among pieces of work that run side by side, from any thread. The whole is their mean and never goes
// back.
//
//     ParallelProgress parts(progress, 2);
//     co_await WhenAll(LoadFaces(parts[0]), LoadBodies(parts[1]));
class ParallelProgress
{
public:
    ParallelProgress(Progress target, int count)
        : _shared(std::make_shared<Shared>(std::move(target), std::vector<float>(count)))
    {
    }

    Progress operator[](int index) const
    {
        std::ignore = _shared->values.at(index);
        return [shared = _shared, index](float value) { shared->Set(index, value); };
    }

private:
    struct Shared
    {
        Progress target;
        std::vector<float> values;
        float reported = 0;
        std::mutex lock{};

        void Set(int index, float value)
        {
            const std::lock_guard guard(lock);
            values[index] = std::max(values[index], std::clamp(value, 0.f, 1.f));
            float sum = 0;
            for (const float one : values)
                sum += one;
            if (const float mean = sum / values.size(); mean > reported)
                Report(target, reported = mean);
        }
    };
    std::shared_ptr<Shared> _shared;
};

} // namespace Code
