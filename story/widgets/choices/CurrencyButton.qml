import QtQuick
import Platform
import Game

CurrencyButtonBehaviour {
    id: button

    implicitWidth: counter.implicitWidth
    implicitHeight: counter.implicitHeight
    _button: counter

    Counter {
        id: counter
        icon: button.icon
        amount: button.amount
        leadsToStore: button.leadsToStore
        interactable: leadsToStore
    }

    Picture {
        anchors.centerIn: parent
        parent: counter.plate
        width: parent.width * 0.74
        height: width
        image: button.image
        fillMode: Picture.Fit
        mipmap: true
    }
}
