import QtQuick
import Platform
import Game

ChangeHeroNameWidgetBehaviour {
    id: widget

    objectName: "ChangeHeroNameWidget"
    _heroNameInputField: name.input
    width: parent ? parent.width : 0
    height: panel.height

    Panel {
        id: panel
        width: parent.width
        height: save.y + save.height + 36
        look: Theme.surface.glass

        GameText {
            x: 48
            y: 36
            text: Localisation.text("ChangeHeroNameWidget.Header")
            look: Theme.type.label
            color: Theme.colour.milk
        }

        GameText {
            anchors.right: parent.right
            anchors.rightMargin: 48
            y: 39
            text: Localisation.text("ChangeHeroNameWidget.Length").replace("{0}", name.typed.length).replace("{1}", rules.longest)
            look: Theme.type.caption
            color: Theme.colour.dust
        }

        TextField {
            id: name
            objectName: "heroName"
            x: 36
            y: 108
            width: parent.width - 2 * x
            firstLine: 144
            AboveKeyboard.button: save
            input.horizontalAlignment: TextInput.AlignHCenter
            input.font.family: Theme.type.title.family
            input.font.pixelSize: 60
            input.validator: HeroNameValidator {
                id: rules
            }
            keep: typed => rules.Keep(typed)
            onTypedChanged: if (typed !== "")
                widget.type(typed)
            onAccepted: save.Click()
            Component.onCompleted: {
                text = widget.presentName;
                input.selectAll();
            }
        }

        GameButton {
            id: save
            objectName: "saveHeroName"
            x: name.x
            y: name.y + name.height + 27
            width: name.width
            height: 144
            kind: "lamp"
            text: Localisation.text("ChangeHeroNameWidget.Save")
            interactable: rules.IsName(name.typed)
            meaning: Button.Answer
            onClicked: widget.saveHeroName(name.typed)
        }
    }
}
