#pragma once

namespace Code {

class Container;

// Stories, chapters and the running chapter, for the whole run.
void BindStories(Container& app);
// The rules of the chapter that the story scene plays.
void BindStoriesOfStoryScene(Container& scene);
// The whole scene: these rules, and the screen that plays by them.
void BindStoryScene(Container& scene);

} // namespace Code
