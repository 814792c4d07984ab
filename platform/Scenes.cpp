#include "platform/Scenes.h"

#include "platform/FrameLoop.h"

namespace Code {

void Scenes::Add(const QString& path, std::function<void(Container&)> install)
{
    _installers[path] = std::move(install);
}

void Scenes::Dispose()
{
    _life.request_stop();
    if (const auto last = std::exchange(_current, nullptr))
        last->Dispose();
}

Task<> Scenes::Load(const QString& path)
{
    const auto named = std::ranges::find_if(
        _installers, [&](const auto& one) { return one.first == path || one.first.section('/', -1) == path; });
    if (named == _installers.end())
        throw std::runtime_error("there is no scene " + path.toStdString());
    co_await NextFrame(_life.get_token());
    if (auto old = std::exchange(_current, nullptr)) {
        old->Dispose();
        // Whoever asked for the new scene may belong to the old one, and goes on for a moment.
        FrameLoop::Current().Post([old] {});
    }
    _path = named->first;
    _current = Container::Create(_application->shared_from_this());
    const auto scene = _current;
    named->second(*scene);
    scene->Start();
}

} // namespace Code
