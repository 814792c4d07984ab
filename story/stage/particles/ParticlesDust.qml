import QtQuick
import Game

// It hangs where light falls into a room.
StageParticles {
    count: 190
    seconds: 12
    colour: "#d9fff0d2"
    radius: 0.0017
    depth: 5
    speed: Qt.vector2d(0.003, 0.004)
    waver: Qt.vector2d(0.01, 0.08)
    area: Qt.rect(0.15, 0.05, 0.7, 0.75)
}
