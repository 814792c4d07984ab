import Game

MailControllerBehaviour {
    id: controller

    implicitWidth: button.implicitWidth
    implicitHeight: button.implicitHeight

    RoundButton {
        id: button
        objectName: "openMail"
        icon: "mail"
        onClicked: controller.open()
    }
}
