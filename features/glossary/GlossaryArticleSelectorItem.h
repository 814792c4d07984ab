#pragma once

#include "content/GlossaryArticleDto.h"
#include "content/IAsyncSpriteCreateService.h"

#include <QObject>
#include <QtQml/qqmlregistration.h>

namespace Code {

// An article as it is shown: its picture and its title, and for the chosen one what it says.
class GlossaryArticleSelectorItem : public QObject
{
    Q_OBJECT
    QML_ANONYMOUS
    Q_PROPERTY(QString title READ Title CONSTANT)
    Q_PROPERTY(QImage image MEMBER _image NOTIFY imageChanged)
    Q_PROPERTY(bool isNear MEMBER _isNear NOTIFY isNearChanged)
public:
    GlossaryArticleSelectorItem(GlossaryArticleDto article, IAsyncSpriteCreateService& sprites);
    ~GlossaryArticleSelectorItem() override { _nearness.request_stop(); }

    const GlossaryArticleDto& Article() const { return _article; }
    QString Title() const { return _article.title; }
    Task<QImage> FetchImage(std::stop_token stop) const;
    // Near the screen it has its picture; further away it lets go of it.
    void SetNear(bool isNear);

signals:
    void imageChanged();
    void isNearChanged();

private:
    Task<> ShowImage(std::stop_token stop);

    const GlossaryArticleDto _article;
    IAsyncSpriteCreateService* const _sprites;
    QImage _image;
    bool _isNear = false;
    std::stop_source _nearness;
};

} // namespace Code
