#pragma once

#include "features/glossary/GlossaryArticleSelectorItem.h"
#include "platform/Behaviour.h"
#include "platform/Event.h"

namespace Code {

using GlossaryArticles = std::vector<std::shared_ptr<GlossaryArticleSelectorItem>>;

// The way to the articles of one kind; closed while none of them may be read.
class GlossaryCategoryItem : public Behaviour
{
    Q_OBJECT
    Q_PROPERTY(Category category MEMBER _category NOTIFY changed)
    Q_PROPERTY(QString name MEMBER _name NOTIFY changed)
    Q_PROPERTY(bool isOpen READ IsOpen NOTIFY changed)
    Q_PROPERTY(QImage cover MEMBER _cover NOTIFY changed) // of its first article
    QML_NAMED_ELEMENT(GlossaryCategoryItemBehaviour)
public:
    // As the content numbers them. What a story calls them stands in its template.
    enum Category
    {
        Courtiers = 0,
        Governance = 1,
        EconomyAndGeography = 2,
        Politics = 3,
        Culture = 4,
        Other = 5
    };
    Q_ENUM(Category)

    Event<GlossaryCategoryItem&> OnClick;

    int CategoryId() const { return _category; }
    const QString& CategoryName() const { return _name; }
    const GlossaryArticles& Articles() const { return _articles; }
    void SetArticles(GlossaryArticles articles);
    Q_INVOKABLE void click() { OnClick(*this); }

signals:
    void changed();

private:
    bool IsOpen() const { return !_articles.empty(); }
    Task<> ShowCover();

    Category _category = Other;
    QString _name;
    GlossaryArticles _articles;
    QImage _cover;
};

} // namespace Code
