#pragma once

namespace Code {

class Container;

// Adds the builder's classes to the game's services. These must read their content from the server, not from bundles.
void BindBuilder(Container& app);
// Its window: "Scenes/BundleDownloaderScene".
void BindBuilderScene(Container& scene);

} // namespace Code
