#pragma once

namespace Code {

class Container;

// Canvases, popups, loading screens, notices, icons: what every scene uses. The composition binds Templates itself and
// calls app.Get<UIScreenService>().ShowIn(window).
void BindUI(Container& app);

} // namespace Code
