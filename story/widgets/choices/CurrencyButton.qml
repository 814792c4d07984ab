import QtQuick
import Platform
import Game

CurrencyButtonBehaviour {
    id: button

    implicitWidth: counter.implicitWidth
    implicitHeight: counter.implicitHeight
    _button: counter
    onChanged: {
        counter.amount = amount;
        counter.counts = true; // what it begins with stands still
    }

    Counter {
        id: counter
        meaning: Button.Answer // it comes up under thumbs that read
        icon: button.icon
        counts: false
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
