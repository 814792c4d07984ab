/*
 * Joins the two halves of a glossary screen: services, handed over by Construct, and visual parts,
 * which the QML template assigns through the MEMBER properties. The articles come from a task as a
 * shared list, while Fill takes a plain reference, so only a list that is there can be passed on.
 */
#pragma once

#include "features/glossary/GlossaryCategoryView.h"
#include "story/model/Models.h"
#include "story/screen/StoryWidgetFactory.h"
#include "ui/loading/SimpleLoadingScreen.h"
#include "ui/screens/UIWidget.h"

namespace Code {

struct OpenStory;
class IAssetBundleService;
class IGlossaryDtoService;
class ILocalizationManager;

// A story's glossary, over its darkened slide. There is no usual template: a story that has a glossary brings its own,
// GlossaryWidget_42.qml, which names its categories.
class GlossaryWidget : public UIWidget
{
    Q_OBJECT
    Q_PROPERTY(QQuickItem* _itemsRoot MEMBER _itemsRoot)
    Q_PROPERTY(Code::GlossaryCategoryView* _categoryView MEMBER _categoryView)
    Q_PROPERTY(Code::CanvasGroup* _categoryCanvasGroup MEMBER _categoryCanvasGroup)
    Q_PROPERTY(Code::SimpleLoadingScreen* _loadingScreen MEMBER _loadingScreen)
    Q_PROPERTY(bool isUnavailable MEMBER _isUnavailable NOTIFY changed)
    QML_NAMED_ELEMENT(GlossaryWidgetBehaviour)
public:
    using Factory = StoryWidgetFactory<GlossaryWidget>;

    void Construct(ILocalizationManager& localization, const OpenStory& open, IGlossaryDtoService& service,
        IAssetBundleService& assetBundleService, IAsyncSpriteCreateService& sprites);

signals:
    void changed();

protected:
    void Start() override;

private:
    Task<> LoadGlossary();
    // The shared list can be null, since IGlossaryDtoService answers so when the server tells
    // nothing readable. It must be checked before it is dereferenced.
    Task<Shared<std::vector<GlossaryArticleDto>>> GetArticles();
    void Fill(const std::vector<GlossaryArticleDto>& articles);

    ILocalizationManager* _localization = nullptr;
    const OpenStory* _open = nullptr;
    IGlossaryDtoService* _service = nullptr;
    IAssetBundleService* _assetBundleService = nullptr;
    IAsyncSpriteCreateService* _sprites = nullptr;

    QQuickItem* _itemsRoot = nullptr;
    GlossaryCategoryView* _categoryView = nullptr;
    CanvasGroup* _categoryCanvasGroup = nullptr;
    SimpleLoadingScreen* _loadingScreen = nullptr;
    // An assignment from C++ tells QML nothing: without emitting changed, bindings to
    // isUnavailable keep their old value.
    bool _isUnavailable = false;
    std::vector<GlossaryCategoryItem*> _categories;
    Subscriptions _subscriptions;
};

} // namespace Code
