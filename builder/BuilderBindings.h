#pragma once

namespace Code {

class Container;

// On top of the game's services, which must take their content from the server.
void BindBuilder(Container& app);
// Its window: "Scenes/BundleDownloaderScene".
void BindBuilderScene(Container& scene);

} // namespace Code
