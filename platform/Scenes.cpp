#include "platform/Scenes.h"

#include "platform/FrameLoop.h"
#include "platform/Log.h"
#include "platform/SceneObjects.h"
#include "platform/SignalBus.h"

namespace Code {

namespace {

// First all its waits end, then what it has made goes; after that nothing of it runs.
void End(const std::shared_ptr<Container>& scene)
{
    if (!scene)
        return;
    auto& objects = scene->Get<SceneObjects>();
    objects.EndWaits();
    scene->Dispose();
    if (auto* signals_ = scene->Find<SignalBus>())
        signals_->Fire(SceneEndedSignal());
    objects.Destroy();
}

} // namespace

void Scenes::Add(const QString& path, std::function<void(Container&)> install)
{
    _installers[path] = std::move(install);
}

void Scenes::Dispose()
{
    _life.request_stop();
    End(std::exchange(_current, nullptr));
}

Task<> Scenes::Load(const QString& path)
{
    const auto named = std::ranges::find_if(
        _installers, [&](const auto& one) { return one.first == path || one.first.section('/', -1) == path; });
    if (named == _installers.end())
        throw std::runtime_error("there is no scene " + path.toStdString());
    while (true) {
        // Lets whatever has asked for the new scene return, before its own scene ends. The old picture stays on the
        // screen until the new scene is drawn.
        co_await NextFrame(_life.get_token());
        End(std::exchange(_current, nullptr));
        _path = named->first;
        _current = Container::Create(_application->shared_from_this());
        const auto scene = _current;
        scene->Bind<SceneObjects>();
        const auto* failure = _application->Find<SceneFailure>();
        try {
            named->second(*scene);
            scene->Start();
            co_return;
        } catch (const std::exception& error) {
            if (!failure)
                throw;
            Log::Error(QString("%1 didn't start: %2").arg(_path, error.what()));
        }
        co_await failure->AskToTryAgain();
    }
}

} // namespace Code
