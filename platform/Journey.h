#pragma once

#include "platform/FrameLoop.h"

#include <QDir>
#include <QQuickWindow>

namespace Code {

// Plays a file of steps through a window, as a person would, one step a line:
//
//     tap Login.Guest          the middle of what has this name or shows this text, once it is there and can be tapped
//     hold Debug 3             keeps a finger on its middle for so many seconds
//     drag Posters -400 0      moves a finger so far from its middle, in the window's pixels; at the end, in how many
//                              seconds (0.3; a name that ends in a number needs them)
//     type Vera                into what has the focus; as on phones' keyboards a word ends with its blank
//     back SettingsScreen      leaves what has this name by the phone's back key alone; "back" only presses it
//     home                     presses the back key where only the game itself is left to close: the system gets it
//     see Continue             waits until something of this name or text can be seen
//     gone Loading             waits until nothing of it can be seen any more
//     wait 2.5                 seconds
//     picture menu             saves menu.png
//     size 1080 1512           the window's
//     again server stop        that step, then all above it once more
//     server fault auth/ 502   anything else goes to the handler of its first word
class Journey
{
public:
    using Handler = std::function<Task<>(const QString& arguments)>;

    Journey() = default;
    explicit Journey(QQuickWindow& window) : _window(&window) {}
    // Changes the window, also in the middle of a journey: when the game starts anew it has another one.
    void PlayIn(QQuickWindow& window) { _window = &window; }
    // How long `see`, `gone` and `tap` wait.
    void SetPatience(Seconds patience) { _patience = patience; }
    void SavePicturesTo(const QString& folder) { _pictures = folder; }
    void Handle(const QString& word, Handler handler) { _handlers[word] = std::move(handler); }

    // Throws at the first step that fails; the message names the line.
    Task<> Play(QString steps);

private:
    Task<> PlayStep(QString word, QString arguments);
    Task<> Tap(QString target);
    Task<> Hold(QString target, Seconds time);
    Task<> Drag(QString target, QPointF by, Seconds time);
    Task<QPointF> WaitForPlaceToTouch(QString target);
    Task<> Type(QString text);
    Task<> Leave(QString page);
    Task<> PressBack(bool isTheSystems);
    Task<QQuickItem*> WaitFor(QString target);
    Task<> WaitUntilGone(QString target);
    Task<> Picture(QString name);

    QQuickWindow* _window = nullptr;
    Seconds _patience = 20s;
    QString _pictures;
    std::map<QString, Handler> _handlers;
};

} // namespace Code
