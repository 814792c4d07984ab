/*
 * Makes Qt believe in an on-screen keyboard: it takes the place of the platform's input context
 * and lays a grey strip over the bottom of a window. The strip follows the focus, and each change
 * of focus is passed on to Qt as a new keyboard rectangle and visibility. For a new window
 * CoverPartOf has to be called again.
 */
#pragma once

#include <QPointer>
#include <QQuickPaintedItem>
#include <QQuickWindow>
#include <QtGui/private/qinputmethod_p.h>

#include <qpa/qplatforminputcontext.h>

namespace Code {

// Covers the lower part of a window as long as something is typed there, and tells Qt so.
class PhoneKeyboard : public QPlatformInputContext
{
public:
    explicit PhoneKeyboard(double height) : _height(height) { SetContext(this); }
    ~PhoneKeyboard() override
    {
        SetContext(nullptr);
        delete _keys;
    }
    void CoverPartOf(QQuickWindow& window)
    {
        delete _keys;
        _keys = new Keys(window, _height);
        // The strip is held in a pointer of its own: once it is deleted, by its window or by a
        // later CoverPartOf, the old connection finds null and leaves the window alone.
        const auto follow = [this, &window, keys = _keys] {
            if (!keys)
                return;
            const auto* field = window.activeFocusItem();
            keys->setVisible(field && field->flags().testFlag(QQuickItem::ItemAcceptsInputMethod));
            emitKeyboardRectChanged();
            emitInputPanelVisibleChanged();
        };
        QObject::connect(&window, &QQuickWindow::activeFocusItemChanged, this, follow);
        follow();
    }

    bool isValid() const override { return true; }
    bool isInputPanelVisible() const override { return _keys && _keys->isVisible(); }
    QRectF keyboardRect() const override
    {
        return _keys ? _keys->mapRectToScene(_keys->boundingRect()) : QRectF(); // it may just be closing
    }

private:
    struct Keys : QQuickPaintedItem
    {
        Keys(QQuickWindow& window, double height) : QQuickPaintedItem(window.contentItem())
        {
            // Together with the empty mousePressEvent this keeps a tap on the keys from reaching
            // what lies beneath.
            setAcceptedMouseButtons(Qt::LeftButton);
            setFillColor(Qt::gray);
            setPosition({0, window.height() - height});
            setSize({double(window.width()), height});
            setZ(1000);
        }
        void paint(QPainter*) override {}
        void mousePressEvent(QMouseEvent*) override {}
    };

    static void SetContext(QPlatformInputContext* context)
    {
        // A null context gives Qt back the one of its platform.
        QInputMethodPrivate::get(QGuiApplication::inputMethod())->testContext = context;
    }

    const double _height;
    QPointer<Keys> _keys; // goes with its window
};

} // namespace Code
