import QtQuick
import Platform
import Game

PaymentDataWidgetBehaviour {
    id: widget
    anchors.fill: parent

    Veil {
        anchors.fill: parent
    }

    PopupBox {
        closable: true
        title.text: Localisation.text("PaymentData.Header")
        onClosed: widget.Close()
        textRows: TextField {
            id: field

            function confirm() {
                if (widget.Confirm(typed))
                    return;
                clear();
                mistake = Localisation.text("PaymentData.Mistake");
            }

            objectName: "email"
            width: parent.width
            hint: Localisation.text("PaymentData.Hint")
            AboveKeyboard.button: send
            input.inputMethodHints: Qt.ImhEmailCharactersOnly | Qt.ImhNoAutoUppercase
            onTypedChanged: if (typed !== "")
                mistake = ""
            onAccepted: confirm()
        }
        buttonRows: GameButton {
            id: send
            objectName: "confirm"
            width: parent.width
            kind: "lamp"
            text: Localisation.text("PaymentData.Confirm")
            onClicked: field.confirm()
        }
    }
}
