import Platform
import Game

SlotsContentToggleButtonBehaviour {
    id: toggle

    implicitWidth: 240
    implicitHeight: 96
    _canvasGroup: group

    CanvasGroup {
        id: group
        anchors.fill: parent

        Segments {
            objectName: "storyContent"
            anchors.fill: parent
            current: toggle.showsDetails ? 0 : 1
            onChosen: index => toggle.ToggleContent(index === 0)

            face: Glyph {
                width: 48
                height: width
                name: ["info", "slots"][index]
                color: ink
            }
        }
    }
}
