import QtQuick
import Platform
import Game

EffectsTestingPanelBehaviour {
    id: effects

    component Effect: GameButton {
        property bool on: false

        width: (grid.width - 3 * grid.spacing) / 4
        small: true
        kind: on ? "glaze" : "raised"
    }

    implicitHeight: active ? grid.height : 0

    Grid {
        id: grid
        width: parent.width
        columns: 4
        spacing: 12

        Effect {
            text: "Shake"
            onClicked: effects.shake()
        }

        Effect {
            text: "Zoom"
            onClicked: effects.zoom()
        }

        Effect {
            text: "Flash"
            onClicked: effects.flash()
        }

        Effect {
            text: "Glitch"
            on: effects.glitch
            onClicked: effects.switchGlitch()
        }

        Effect {
            text: "Gradient"
            on: effects.gradient
            onClicked: effects.switchGradient()
        }

        Effect {
            text: "Impulse"
            on: effects.impulse
            onClicked: effects.impulse = !on
        }

        Effect {
            text: "Grayscale"
            on: effects.grayscale
            onClicked: effects.switchGrayscale()
        }

        Effect {
            text: "Blur"
            on: effects.blur
            onClicked: effects.switchBlur()
        }
    }
}
