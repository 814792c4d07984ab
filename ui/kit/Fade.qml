import QtQuick
import Game

// Lets the lower part of a picture sink into the night, so that words can stand on it.
Rectangle {
    property real from: 0.5
    property color night: Theme.colour.night0

    gradient: Gradient {
        GradientStop {
            position: from
            color: Theme.faded(night, 0)
        }
        GradientStop {
            position: from + (1 - from) * 0.6
            color: Theme.faded(night, 0.78)
        }
        GradientStop {
            position: 1
            color: night
        }
    }
}
