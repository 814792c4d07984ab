#pragma once

#include "builder/BuildAll.h"
#include "builder/BuilderBindings.h"
#include "builder/JobLog.h"
#include "platform/Container.h"
#include "reader/WithoutScreen.h"
#include "server/IConnect.h"

#include <QTemporaryDir>

namespace Code {

// Publishes what a studio has written as bundles, in a folder of its own.
class StudioBundles
{
public:
    QString Folder() const { return _folder.filePath("lamplight/bundles"); }

    Task<> Publish(ServerAddresses addresses, std::vector<int> chapters)
    {
        const auto device = qgetenv("XDG_DATA_HOME");
        qputenv("XDG_DATA_HOME", _folder.path().toUtf8());
        const auto tool = Container::Create();
        ComposeWithoutScreen(*tool, {}, addresses);
        BindBuilder(*tool);
        const auto prepared = PrepareBuilder(*tool);
        qputenv("XDG_DATA_HOME", device);
        co_await prepared;
        const auto failures = tool->Get<JobLog>().Written.Subscribe([](const JobLog::Line& line) {
            if (line.LineKind == JobLog::Kind::Failure)
                Log::Error(line.Text);
        });
        const auto built = BuildAll(*tool, std::move(chapters));
        co_await Settled(built);
        tool->Dispose();
        built.Result();
    }

private:
    const QTemporaryDir _folder;
};

} // namespace Code
