import QtQuick
import Platform
import Game

BottomBarViewBehaviour {
    id: view

    implicitWidth: Theme.frame.width
    implicitHeight: bar.implicitHeight
    _canvasGroup: group

    CanvasGroup {
        id: group
        anchors.fill: parent

        BottomBar {
            id: bar

            function place(index, icon, name) {
                return {
                    icon: icon,
                    text: Localisation.text(name),
                    closed: !view.openPlaces.includes(index)
                };
            }

            // The bar reaches beyond the window, so that its sides can't be seen, nor the corners of a wide one.
            readonly property real over: parent.width > Theme.frame.width ? radius : 3

            x: -over
            width: parent.width + 2 * over
            current: view.current
            // The bar is hidden while something is typed, as the field may lie beneath it.
            visible: opacity > 0
            opacity: Qt.inputMethod.visible ? 0 : 1
            places: [Object.assign(place(0, "catalogue", "Menu.Stories"), {
                    leadsOut: view.current === BottomBarViewBehaviour.Store // which has no other way out
                }), place(1, "store", "Menu.Store"), Object.assign(place(2, "wheel_small", "Menu.Wheel"), {
                    raised: true,
                    news: view.wheelCalls
                }), Object.assign(place(3, view.hasMail ? "mail_new" : "mail", "Menu.Mail"), {
                    news: view.hasMail
                }), place(4, "profile", "Menu.Profile")]
            onChosen: index => view.choose(index)

            Behavior on opacity {
                NumberAnimation {
                    duration: Theme.motion.fade.ms
                }
            }
        }
    }
}
