#pragma once

#include "platform/Json.h"

namespace Code {

// An article of a story's glossary.
struct GlossaryArticleDto
{
    int id = 0;
    int category = 0;
    QString title;
    QString text; // markup
    QString image;
    bool enable = false; // whether the player may read it
};
BOOST_DESCRIBE_STRUCT(GlossaryArticleDto, (), (id, category, title, text, image, enable))

} // namespace Code
