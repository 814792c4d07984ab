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
        counter.counts = true; // the first balance is there at once, later ones are counted up to
    }

    Counter {
        id: counter
        meaning: Button.Answer // it may come up under a thumb that taps to read on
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
