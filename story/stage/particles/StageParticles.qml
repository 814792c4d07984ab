import QtQuick
import Game

// Over the whole picture, which is wider than a narrow window and moves with it.
ParticlesLayer {
    anchors.centerIn: parent
    width: parent ? Math.max(parent.width, 0.75 * parent.height) : 0
    height: parent ? parent.height : 0
}
