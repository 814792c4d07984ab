import QtQuick
import Platform
import Game

// The veil and the box of a popup with a template of its own:
//
//     RatingWidgetBehaviour {
//         _bodyCanvasGroup: stage.body
//         _blackoutCanvasGroup: stage.blackout
//         _bodyRectTransform: stage.box
//         PopupStage { id: stage; title: …; textRows: […]; buttonRows: […] }
//     }
Item {
    id: stage

    readonly property alias body: body
    readonly property alias blackout: blackout
    readonly property alias box: box
    property alias title: box.heading
    property alias textRows: box.textRows
    property alias buttonRows: box.buttonRows
    property alias closable: box.closable

    signal closed

    anchors.fill: parent

    CanvasGroup {
        id: blackout
        anchors.fill: parent
        alpha: 0

        Veil {
            anchors.fill: parent
        }
    }

    CanvasGroup {
        id: body
        anchors.fill: parent
        alpha: 0

        PopupBox {
            id: box

            property string heading

            title.text: heading
            onClosed: stage.closed()
        }
    }
}
