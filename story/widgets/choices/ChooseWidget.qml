import QtQuick
import Platform
import Game

ChooseWidgetBehaviour {
    id: choice

    implicitWidth: button.implicitWidth
    implicitHeight: button.implicitHeight
    _button: button
    _hintWidget: hint

    ChoiceButton {
        id: button
        width: choice.width
        text: choice.text
        textSize: choice.fontSize - 3
        kind: choice.kind
        price: choice.price
        priceIcon: choice.priceIcon
        pricePicture: choice.statIcon
        strucken: choice.strucken
        takesItself: choice.takesItself
    }

    ChoiceHintWidget {
        id: hint
        x: -width / 2
        anchors.verticalCenter: parent.verticalCenter
    }
}
