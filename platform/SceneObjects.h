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
    // Ends the waits of all of them while all are still there: they may use each other.
    void EndWaits()
    {
        for (size_t i = _all.size(); i-- > 0;)
            if (auto* root = _all[i].object.data())
                _all[i].farewell(*root);
    }
    // Destroys them, the latest first.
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

// Fired when a scene's waits have ended, right before its objects on the screen are destroyed: who uses them lets go of
// them now.
struct SceneEndedSignal
{
};

// An application that can ask the player binds this. When a scene hasn't started, AskToTryAgain waits until the player
// wants it to be tried again.
struct SceneFailure
{
    std::function<Task<>()> AskToTryAgain;
};

} // namespace Code
