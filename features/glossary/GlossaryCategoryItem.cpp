#include "features/glossary/GlossaryCategoryItem.h"

namespace Code {

void GlossaryCategoryItem::SetArticles(GlossaryArticles articles)
{
    _articles = std::move(articles);
    if (IsOpen()) {
        connect(_articles.front().get(), &GlossaryArticleSelectorItem::imageCame, this, &GlossaryCategoryItem::changed);
        _articles.front()->LoadImage();
    }
    emit changed();
}

} // namespace Code
