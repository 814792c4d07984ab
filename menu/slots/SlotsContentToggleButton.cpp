/*
 * Makes one of two items visible and hides the other, skipping one that isn't set, then emits
 * toggled.
 */
#include "menu/slots/SlotsContentToggleButton.h"

namespace Code {

void SlotsContentToggleButton::ToggleContent(bool isActiveDetails)
{
    _isActiveDetailContent = isActiveDetails;
    if (_detailsContent)
        _detailsContent->setVisible(isActiveDetails);
    if (_slotsContent)
        _slotsContent->setVisible(!isActiveDetails);
    emit toggled();
}

} // namespace Code
