/*
 * Declares the page that shows a category's articles: OpenCategory fills the selector and fades
 * the page in, back() fades it out, and the selector's choice arrives as title and body.
 */
#pragma once

#include "features/glossary/GlossaryArticleSelector.h"
#include "platform/CanvasGroup.h"
#include "platform/Tween.h"

namespace Code {

// The articles of one category, over the page of all categories.
class GlossaryCategoryView : public Behaviour
{
    Q_OBJECT
    Q_PROPERTY(Code::CanvasGroup* _group MEMBER _group)
    Q_PROPERTY(Code::GlossaryArticleSelector* _articleSelector MEMBER _articleSelector)
    Q_PROPERTY(QString category MEMBER _category NOTIFY changed)
    Q_PROPERTY(QString title MEMBER _title NOTIFY changed)
    Q_PROPERTY(QString body MEMBER _body NOTIFY changed)
    QML_NAMED_ELEMENT(GlossaryCategoryViewBehaviour)
public:
    // Copies the name and the list of articles, so the category isn't needed afterwards.
    void OpenCategory(const GlossaryCategoryItem& category);
    Q_INVOKABLE void back();

signals:
    void changed();

protected:
    void Awake() override;

private:
    void Fade(double alpha);

    CanvasGroup* _group = nullptr;
    GlossaryArticleSelector* _articleSelector = nullptr;
    QString _category;
    QString _title;
    QString _body;
    // One tween for both directions, so that a new fade replaces the running one.
    Tween _fade;
    Subscription _selections;
};

} // namespace Code
