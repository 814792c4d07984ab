/*
 * Tunes glibc's allocator and trims its heap from a timer; with another C library both functions
 * do nothing.
 */
#include "platform/GiveBackMemory.h"

#include <QQuickWindow>
#include <QTimer>

#ifdef __GLIBC__
#include <malloc.h>
#endif

namespace Code {

void GiveBackMemory()
{
#ifdef __GLIBC__
    mallopt(M_MMAP_THRESHOLD, 250'000);
    mallopt(M_TRIM_THRESHOLD, 128 * 1024); // it grows with each large piece that is freed
    mallopt(M_ARENA_MAX, 2);
#endif
}

void GiveBackPieces([[maybe_unused]] QQuickWindow& window)
{
#ifdef __GLIBC__
    auto* stillness = new QTimer(&window);
    stillness->setSingleShot(true);
    stillness->setInterval(1000);
    // Each animated frame starts the single shot anew, so trimming waits for a whole second
    // without one.
    QObject::connect(&window, &QQuickWindow::afterAnimating, stillness, qOverload<>(&QTimer::start));
    QObject::connect(stillness, &QTimer::timeout, [] { malloc_trim(0); });
#endif
}

} // namespace Code
