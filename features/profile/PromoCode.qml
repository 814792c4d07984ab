import QtQuick
import Platform
import Game

PromoCodeBehaviour {
    id: code

    objectName: "PromoCode"
    visible: isOffered
    implicitHeight: panel.height
    onAccepted: field.clear()

    function sendTyped() {
        field.finish();
        send(field.text);
    }

    Panel {
        id: panel
        width: parent.width
        height: field.y + field.height + 36

        Glyph {
            x: 36
            y: 27
            width: 54
            height: width
            name: "gift"
            color: Theme.colour.milk
        }

        GameText {
            x: 126
            y: 33
            text: Localisation.text("PromoCode.Title")
            look: Theme.type.label
            size: 36
        }

        TextField {
            id: field
            objectName: "code"
            x: 36
            y: 108
            width: take.x - x - 24
            hint: Localisation.text("PromoCode.Hint")
            mistake: code.isTooLong ? Localisation.text("PromoCode.TooLong") : ""
            AboveKeyboard.button: take
            input.readOnly: code.isSending
            input.inputMethodHints: Qt.ImhNoAutoUppercase
            onTypedChanged: code.isTooLong = false
            onAccepted: code.sendTyped()
        }

        GameButton {
            id: take
            objectName: "sendCode"
            anchors.right: parent.right
            anchors.rightMargin: 36
            y: field.y + 12
            small: true
            kind: "lamp"
            busy: code.isSending
            interactable: field.typed !== "" && !code.isSending
            text: Localisation.text("PromoCode.Take")
            onClicked: code.sendTyped()
        }
    }
}
