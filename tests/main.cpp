#include "core/StringTables.h"
#include "platform/TemplateCache.h"

#include <QGuiApplication>
#include <QTemporaryDir>
#include <QThreadPool>

#include <gmock/gmock.h>
#include <sched.h>
#include <sys/mman.h>

void qml_register_types_Platform();
void qml_register_types_Game();
void qml_register_types_Gallery();

// Tests may share a program, and with it the language.
struct EachBeginsInRussian : testing::EmptyTestEventListener
{
    void OnTestStart(const testing::TestInfo&) override { Code::StringTables::Shared().Select("ru"); }
};

// Made first, so it goes last: a worker that has just ended still holds some memory for a moment, which would seem to
// be leaked.
static const struct LastMoment
{
    ~LastMoment() { QThread::msleep(5); }
} lastMoment;

// What the sound and media libraries of the system keep until the end, or lose of a damaged file, isn't ours.
extern "C" const char* __lsan_default_suppressions()
{
    return "leak:libpulse\nleak:libglib\nleak:libgst\nleak:libvorbis";
}

// Each picture is read into new memory, and getting that page by page would take a third of the tests' time.
extern "C" void __sanitizer_malloc_hook(const volatile void* memory, size_t size)
{
    if (size < 256 << 10 || size > 64 << 20)
        return;
    constexpr uintptr_t page = 4096;
    const auto begin = uintptr_t(memory) & ~(page - 1);
    const auto length = uintptr_t(memory) + size - begin;
    madvise(reinterpret_cast<void*>(begin), length, MADV_HUGEPAGE);
    madvise(reinterpret_cast<void*>(begin), length, MADV_POPULATE_WRITE);
}

// Threads wake each other for less where they run than all over the machine: a sixth of the tests' time.
static void StayOnThisProcessor()
{
    QThreadPool::globalInstance(); // has as many workers as the machine has processors for it by now
    cpu_set_t processors;
    CPU_ZERO(&processors);
    CPU_SET(sched_getcpu(), &processors);
    sched_setaffinity(0, sizeof processors, &processors);
}

int main(int argc, char** argv)
{
    testing::InitGoogleMock(&argc, argv);
    QGuiApplication app(argc, argv);
    StayOnThisProcessor();
    app.setQuitOnLastWindowClosed(false); // tests close many
    const QTemporaryDir data;             // the developer's own game stays as it is
    qputenv("XDG_DATA_HOME", data.path().toUtf8());
    Code::KeepTemplatesOfBuild(QCoreApplication::applicationFilePath());
    qml_register_types_Platform();
    qml_register_types_Game();
    qml_register_types_Gallery();
    testing::UnitTest::GetInstance()->listeners().Append(new EachBeginsInRussian);
    return RUN_ALL_TESTS();
}
