import QtQuick
import Game

// Burns down above the choices while one of them is about to take itself.
ProgressBar {
    implicitWidth: 936
    implicitHeight: 18
    from: Theme.colour.coral
    to: Theme.colour.lamp
}
