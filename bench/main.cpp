/*
 * Runs the registered benchmarks; without DISPLAY the offscreen platform must be chosen before
 * QGuiApplication is constructed.
 */
#include "platform/Log.h"

#include <QGuiApplication>

#include <benchmark/benchmark.h>

int main(int argc, char** argv)
{
    if (!qEnvironmentVariableIsSet("DISPLAY"))
        qputenv("QT_QPA_PLATFORM", "offscreen");
    QGuiApplication app(argc, argv);
    Code::Log::SetPrinting(false);
    benchmark::Initialize(&argc, argv);
    benchmark::RunSpecifiedBenchmarks();
}
