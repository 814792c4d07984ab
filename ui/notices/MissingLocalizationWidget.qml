import QtQuick
import Platform
import Game

MissingLocalizationWidgetBehaviour {
    id: notice

    readonly property string told: language === "en"
        ? Localisation.text("MissingLocalization.en") : Localisation.text("MissingLocalization.ru")

    anchors.fill: parent

    Veil {
        anchors.fill: parent
    }

    Panel {
        anchors.centerIn: parent
        width: 888
        height: rows.height
        radius: Theme.radius.popup

        Column {
            id: rows
            x: 60
            width: parent.width - 120
            topPadding: 60
            bottomPadding: 60
            spacing: 36

            GameText {
                width: parent.width
                text: Localisation.text("MissingLocalization.Header")
                look: Theme.type.title
                horizontalAlignment: Text.AlignHCenter
            }

            GameText {
                width: parent.width
                text: Localisation.text("MissingLocalization.Description").replace("{0}", notice.told)
                color: Theme.colour.milk
                size: 38
                horizontalAlignment: Text.AlignHCenter
            }

            GameButton {
                id: close
                objectName: "close"
                width: parent.width
                BackKey.presses: true
                kind: "lamp"
                text: Localisation.text("MissingLocalization.Button").replace("{0}", notice.told)
            }
            CloseWidgetButton {
                _closeButton: close
            }
        }
    }
}
