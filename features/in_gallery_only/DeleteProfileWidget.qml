import Platform
import Game

DeleteProfileWidgetBehaviour {
    id: widget

    objectName: "DeleteProfileWidget"
    anchors.fill: parent
    _bodyCanvasGroup: stage.body
    _blackoutCanvasGroup: stage.blackout
    _bodyRectTransform: stage.box
    _loadingScreen: loading

    PopupStage {
        id: stage
        title: Localisation.text("DeleteProfile.Header")
        textRows: GameText {
            width: parent ? parent.width : 0
            horizontalAlignment: GameText.AlignHCenter
            text: Localisation.text("DeleteProfile.Description")
            size: 38
            color: Theme.colour.milk
        }
        buttonRows: [
            GameButton {
                objectName: "delete"
                width: parent ? parent.width : 0
                dangerous: true
                text: Localisation.text("DeleteProfile.Delete")
                onClicked: widget.confirm()
            },
            GameButton {
                objectName: "keep"
                width: parent ? parent.width : 0
                kind: "lamp"
                text: Localisation.text("Rating.Back")
                onClicked: widget.keep()
            }
        ]
    }

    SimpleLoadingScreen {
        id: loading
    }
}
