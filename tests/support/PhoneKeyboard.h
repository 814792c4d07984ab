#pragma once

#include <QQuickPaintedItem>
#include <QQuickWindow>
#include <QtGui/private/qinputmethod_p.h>

#include <qpa/qplatforminputcontext.h>

namespace Code {

// Covers the lower part of a window as long as something is typed there, and tells Qt so.
class PhoneKeyboard : public QPlatformInputContext
{
public:
    PhoneKeyboard(QQuickWindow& window, double height) : _keys(window, height)
    {
        SetContext(this);
        const auto follow = [this, &window] {
            const auto* field = window.activeFocusItem();
            _keys.setVisible(field && field->flags().testFlag(QQuickItem::ItemAcceptsInputMethod));
            emitKeyboardRectChanged();
            emitInputPanelVisibleChanged();
        };
        QObject::connect(&window, &QQuickWindow::activeFocusItemChanged, this, follow);
        follow();
    }
    ~PhoneKeyboard() override { SetContext(nullptr); }

    bool isValid() const override { return true; }
    bool isInputPanelVisible() const override { return _keys.isVisible(); }
    QRectF keyboardRect() const override { return _keys.mapRectToScene(_keys.boundingRect()); }

private:
    struct Keys : QQuickPaintedItem
    {
        Keys(QQuickWindow& window, double height) : QQuickPaintedItem(window.contentItem())
        {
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
        QInputMethodPrivate::get(QGuiApplication::inputMethod())->testContext = context;
    }

    Keys _keys;
};

} // namespace Code
