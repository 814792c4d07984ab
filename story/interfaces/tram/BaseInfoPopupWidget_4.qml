import QtQuick
import Game

BaseInfoPopupWidget {
    readonly property var glass: Theme.surface.tram

    box.radius: Theme.radius.chip
    box.look: glass.filled(Qt.alpha(glass.fillTop, 1), Qt.alpha(glass.fillBottom, 1)) // texts lie behind it
}
