#pragma once

namespace Code {

class Container;

void BindCharacters(Container& app);
// For each scene in which people are seen.
void BindCharactersOfScene(Container& scene);

} // namespace Code
