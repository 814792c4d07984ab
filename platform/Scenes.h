#pragma once

#include "platform/Container.h"
#include "platform/Task.h"

#include <QString>

#include <map>

namespace Code {

// Runs one scene at a time, each with a container of its own inside the application's: what it binds lives as long as
// the scene, and its eager services start it. What a scene has put on the screen is destroyed with it.
class IScenes
{
public:
    virtual ~IScenes() = default;
    // "Scenes/LoginScene" or just "LoginScene". Ends when the new scene's services have started.
    virtual Task<> Load(const QString& path) = 0;
    // "Scenes/LoginScene"; null before the first one.
    virtual const QString& CurrentPath() const = 0;
};

class Scenes : public IScenes, public IDisposable
{
public:
    void Construct(Container& application) { _application = &application; }
    void Add(const QString& path, std::function<void(Container&)> install);

    Task<> Load(const QString& path) override;
    // Ends the running scene. Without this the scene would keep the application's container alive, and that the scene.
    void Dispose() override;
    // The running scene's container; none before the first scene.
    Container* Current() const { return _current.get(); }
    const QString& CurrentPath() const override { return _path; }

private:
    Container* _application = nullptr;
    std::map<QString, std::function<void(Container&)>> _installers;
    std::shared_ptr<Container> _current;
    std::stop_source _life;
    QString _path;
};

} // namespace Code
