import QtQuick
import Game

// Over the whole picture, however wide it is, and moving with it.
ParticlesLayer {
    anchors.fill: parent
}
