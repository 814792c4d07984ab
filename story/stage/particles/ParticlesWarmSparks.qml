import QtQuick
import Game

// They rise from the lamps and waver.
StageParticles {
    count: 120
    seconds: 7
    colour: "#ffc98a"
    radius: 0.0016
    depth: 3.5
    speed: Qt.vector2d(0.004, -0.045)
    waver: Qt.vector2d(0.008, 0.22)
    area: Qt.rect(0, 0.35, 1, 0.75)
}
