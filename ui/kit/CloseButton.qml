import QtQuick
import Game

// Closes the screen or popup in which it stands.
RoundButton {
    id: button

    icon: "close"

    CloseWidgetButton {
        _closeButton: button
    }
}
