#pragma once

#include "platform/Templates.h"
#include "ui/screens/UICanvas.h"

namespace Code {

// Makes new elements from the template that the bindings gave it (ui/ScreenBinding.h). The arguments reach the
// element's Construct together with what it needs from the container.
template <class TElement, class... Args>
class PlaceholderFactory
{
public:
    using Element = TElement;

    virtual ~PlaceholderFactory() = default;
    virtual TElement& Create(Args... args) = 0;

    void Construct(UICanvas& uiCanvas, UICanvasElement& uiCanvasElement, UICanvasOverlay& canvasOverlay)
    {
        _uiCanvas = &uiCanvas;
        _uiCanvasElement = &uiCanvasElement;
        _canvasOverlay = &canvasOverlay;
    }
    void UseTemplate(Container& container, QString path)
    {
        _container = &container;
        _path = std::move(path);
    }

protected:
    // Off for screens that open over the present one instead of replacing it.
    virtual bool IsSingle() const { return true; }
    TElement& Make(Args... args)
    {
        return _container->Get<Templates>().template Create<TElement>(_path, *_container, Given<Args>(args)...);
    }

    UICanvas* _uiCanvas = nullptr;
    UICanvasElement* _uiCanvasElement = nullptr;
    UICanvasOverlay* _canvasOverlay = nullptr;

private:
    // What is handed over by reference stays the caller's.
    template <class Arg>
    using Given =
        std::conditional_t<std::is_lvalue_reference_v<Arg>, std::reference_wrapper<std::remove_reference_t<Arg>>, Arg>;

    Container* _container = nullptr;
    QString _path;
};

// Every screen and widget names its factory, and by its family the canvas it belongs to:
//
//     struct Factory : UIFactory<LoginScreen> {};
//     struct Factory : UIFactory<MailScreen> { bool IsSingle() const override { return false; } };

// On the main canvas.
template <class TElement, class... Args>
class UIFactory : public PlaceholderFactory<TElement, Args...>
{
public:
    TElement& Create(Args... args) override
    {
        auto& element = this->Make(std::forward<Args>(args)...);
        this->_uiCanvas->Open(element, this->IsSingle());
        return element;
    }
};

// On the main canvas, for what ends a story: the story's screens close.
template <class TElement, class... Args>
class UIElementClearFactory : public UIFactory<TElement, Args...>
{
public:
    TElement& Create(Args... args) override
    {
        auto& element = UIFactory<TElement, Args...>::Create(std::forward<Args>(args)...);
        this->_uiCanvasElement->ClearAll();
        return element;
    }
};

// On the story canvas.
template <class TElement, class... Args>
class UIElementFactory : public PlaceholderFactory<TElement, Args...>
{
public:
    TElement& Create(Args... args) override
    {
        auto& element = this->Make(std::forward<Args>(args)...);
        this->_uiCanvasElement->Open(element, this->IsSingle());
        return element;
    }
};

// On the overlay canvas.
template <class TElement, class... Args>
class OverlayUIFactory : public PlaceholderFactory<TElement, Args...>
{
public:
    TElement& Create(Args... args) override
    {
        auto& element = this->Make(std::forward<Args>(args)...);
        this->_canvasOverlay->Open(element, this->IsSingle());
        return element;
    }
};

} // namespace Code
