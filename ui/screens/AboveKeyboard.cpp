/*
 * Works out how far a screen must rise so that the focused field and its button clear the
 * keyboard. The attached object marks the field, and Lift finds it by going up from the item with
 * the focus.
 */
#include "ui/screens/AboveKeyboard.h"

#include <QGuiApplication>
#include <QInputMethod>
#include <QQuickWindow>

namespace Code {

namespace {

constexpr double Margin = 24;

const AboveKeyboard* MarksOf(const QQuickItem& item)
{
    return static_cast<AboveKeyboard*>(qmlAttachedPropertiesObject<AboveKeyboard>(&item, false));
}

// The whole field, of which only the words have the focus.
const QQuickItem& FieldAround(const QQuickItem& words)
{
    const auto* field = &words;
    // Without a marked ancestor the focused item itself counts as the field.
    while (field && !MarksOf(*field))
        field = field->parentItem();
    return field ? *field : words;
}

} // namespace

double AboveKeyboard::Lift(const QQuickItem& screen, double now)
{
    const auto* words = screen.window() ? screen.window()->activeFocusItem() : nullptr;
    const auto& keyboard = *QGuiApplication::inputMethod();
    if (!keyboard.isVisible() || !words || !screen.isAncestorOf(words))
        return 0;
    const auto& field = FieldAround(*words);
    const auto place = screen.mapRectFromItem(&field, field.boundingRect());
    const auto* marks = MarksOf(field);
    const auto* button = marks ? marks->Button.data() : nullptr;
    const double end = button ? screen.mapRectFromItem(button, button->boundingRect()).bottom() : 0;

    const double height = keyboard.keyboardRectangle().height();
    // The present lift is taken out again, so the result doesn't chase its own movement.
    const auto atHeight = [&](double y) { return screen.mapFromScene({0, y}).y() - now; };
    const double edge = atHeight(screen.window()->height() - height);
    // With the button's end at 1700 and the keyboard's edge at 1200 this is 1700 + 24 - 1200 =
    // 524.
    const double covered = std::max(place.bottom(), end) + Margin - edge;
    // No further than the keyboard is high, nor so far that the field's top leaves the screen.
    const double most = std::min(atHeight(screen.window()->height()) - edge, place.top());
    return std::clamp(covered, 0., std::max(0., most));
}

} // namespace Code
