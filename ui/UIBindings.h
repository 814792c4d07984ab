#pragma once

class QQuickWindow;

namespace Code {

class Container;

// Canvases, popups, loading screens, notices, icons: what every scene uses. The application itself binds Templates,
// SignalBus, AppSettingsConfig and ILocalizationManager.
void BindUI(Container& app);
// For each scene: its popups close with it.
void BindPopups(Container& scene);
// Puts the canvases into the game's window.
void ShowUI(Container& app, QQuickWindow& window);

} // namespace Code
