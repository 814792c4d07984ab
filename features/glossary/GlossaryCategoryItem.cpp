/*
 * Takes over a category's articles and then loads the first one's picture as cover; an empty
 * category loads none.
 */
#include "features/glossary/GlossaryCategoryItem.h"

namespace Code {

void GlossaryCategoryItem::SetArticles(GlossaryArticles articles)
{
    _articles = std::move(articles);
    emit changed();
    if (IsOpen())
        Forget(ShowCover());
}

Task<> GlossaryCategoryItem::ShowCover()
{
    _cover = co_await _articles.front()->FetchImage(Life());
    emit changed();
}

} // namespace Code
