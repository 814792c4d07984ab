pragma Singleton
import QtQml
import Game

// Localisation.text("Login.Guest") follows every change of the language; further arguments fill {0}, {1} …
QtObject {
    function text(key, ...values) {
        const found = StringTables.language ? StringTables.find(key) : ""
        return found.replace(/\{(\d)\}/g, (place, index) => values[index] ?? place)
    }
}
