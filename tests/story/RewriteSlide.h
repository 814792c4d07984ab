#pragma once

#include "story/gameplay/OpenStory.h"

namespace Code {

// As if the writer had said it otherwise.
inline void RewriteSlide(const OpenStory& open, int id, const std::function<void(SlideModel&)>& rewrite)
{
    for (auto& slide : *open.slides)
        if (slide && slide->id == id) {
            const auto rewritten = std::make_shared<SlideModel>(*slide);
            rewrite(*rewritten);
            slide = rewritten;
        }
}

} // namespace Code
