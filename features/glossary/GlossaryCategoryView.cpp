/*
 * Fades the articles of a category in and out, and shows the text of whichever the selector
 * chooses.
 */
#include "features/glossary/GlossaryCategoryView.h"

namespace Code {

void GlossaryCategoryView::Awake()
{
    _group->SetShown(false);
    _selections = _articleSelector->SelectedGlossaryArticle.Subscribe([this](const GlossaryArticleDto& article) {
        _title = article.title;
        _body = article.text;
        emit changed();
    });
}

void GlossaryCategoryView::OpenCategory(const GlossaryCategoryItem& category)
{
    _category = category.CategoryName();
    // Selects the first article, which fills title and body through the subscription from Awake.
    _articleSelector->SetArticles(category.Articles());
    _group->SetInteractable(true);
    _group->SetBlocksTaps(true);
    _group->SetAlpha(0);
    Fade(1);
}

void GlossaryCategoryView::back()
{
    _group->SetInteractable(false);
    Fade(0);
}

void GlossaryCategoryView::Fade(double alpha)
{
    _fade.Kill();
    // Starts at the present alpha, so going back halfway through the opening makes no jump.
    _fade = Tween(_group->Alpha(), alpha, 200ms, [this](double now) { _group->SetAlpha(now); });
    // Taps stay blocked until a fade to 0 has ended.
    _fade.Then([this, alpha] { _group->SetBlocksTaps(alpha > 0); });
    _fade.Start(Life());
}

} // namespace Code
