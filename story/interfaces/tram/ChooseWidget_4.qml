import QtQuick
import Platform
import Game

// The answers of the tram's story look like the button beside its door.
ChooseWidgetBehaviour {
    id: choice

    implicitWidth: button.implicitWidth
    implicitHeight: button.implicitHeight
    _button: button
    _hintWidget: hint

    ChoiceButton {
        id: button
        width: choice.width
        radius: Theme.radius.chip
        kind: choice.kind
        surface: Theme.surface[kind === "choice" ? "tramChoice" : kind]
        price: choice.price
        priceIcon: choice.priceIcon
        pricePicture: choice.statIcon
        strucken: choice.strucken
        takesItself: choice.takesItself

        Repeater {
            model: [54, 108, 162]

            ChooseContainerOption {
                required property int modelData

                width: button.textWidth
                height: words.height
                _text: words
                _isMaxSize: modelData === 162

                RevealedText {
                    id: words
                    width: parent.width
                    height: Math.max(parent.modelData, implicitHeight)
                    look: Theme.type.choice
                    size: choice.fontSize - 3
                    color: button.ink
                }
            }
        }
    }

    ChoiceHintWidget {
        id: hint
        x: -width / 2
        anchors.verticalCenter: parent.verticalCenter
    }
}
