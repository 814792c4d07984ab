import QtQuick
import Game

// Thin slanted streaks.
StageParticles {
    count: 560
    seconds: 0.9
    colour: "#59cfdcf0"
    cover: 0.3
    radius: 0.0007
    stretch: 22
    depth: 3
    speed: Qt.vector2d(-0.09, 0.85)
    area: Qt.rect(-0.05, -0.5, 1.2, 1.3)
}
