#pragma once

#include "content/GlossaryArticleDto.h"
#include "content/IAsyncSpriteCreateService.h"

#include <QObject>
#include <QtQml/qqmlregistration.h>

namespace Code {

class IAssetBundleService;

// An article as it is shown: its picture and its title, and for the chosen one what it says.
class GlossaryArticleSelectorItem : public QObject
{
    Q_OBJECT
    QML_ANONYMOUS
    Q_PROPERTY(QString title READ Title CONSTANT)
    Q_PROPERTY(QImage image MEMBER _image NOTIFY imageCame)
public:
    // Without bundles the picture comes from the content server.
    GlossaryArticleSelectorItem(
        GlossaryArticleDto article, IAsyncSpriteCreateService& sprites, IAssetBundleService* bundles);
    ~GlossaryArticleSelectorItem() override { _life.request_stop(); }
    std::stop_token Life() const { return _life.get_token(); }

    const GlossaryArticleDto& Article() const { return _article; }
    QString Title() const { return _article.title; }
    const QImage& Image() const { return _image; }
    // Loads the picture, but only once. To be called when it is about to be seen.
    void LoadImage();

signals:
    void imageCame();

private:
    Task<> FetchImage();

    GlossaryArticleDto _article;
    IAsyncSpriteCreateService* _sprites;
    IAssetBundleService* _bundles;
    QImage _image;
    std::optional<Task<>> _loading;
    std::stop_source _life;
};

} // namespace Code
