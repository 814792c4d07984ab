#pragma once

#include "platform/Behaviour.h"

#include <vector>

namespace Code {

// What a scene has put on the screen: Templates adds whatever is made for it or for something within it.
class SceneObjects
{
public:
    using Farewell = void (*)(QQuickItem& root);

    void Add(Behaviour& root, Farewell farewell)
    {
        std::erase_if(_all, [](const auto& one) { return one.object.isNull(); });
        _all.push_back({&root, farewell});
    }
    // The waits of all of them end, as long as all are there.
    void EndWaits()
    {
        for (size_t i = _all.size(); i-- > 0;)
            if (auto* root = _all[i].object.data())
                _all[i].farewell(*root);
    }
    // The latest first.
    void Destroy()
    {
        for (; !_all.empty(); _all.pop_back())
            delete _all.back().object.data();
    }

private:
    struct Root
    {
        QPointer<Behaviour> object;
        Farewell farewell;
    };
    std::vector<Root> _all;
};

// Fired when the scene's waits have ended: what it has on the screen is there for the last time.
struct SceneEndedSignal
{
};

// Bound by an application that can ask: waits until the player wants a scene that didn't start to be tried again.
struct SceneFailure
{
    std::function<Task<>()> AskToTryAgain;
};

} // namespace Code
