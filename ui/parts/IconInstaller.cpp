/*
 * Looks up the sprite once, in Start; an _iconType that names no enumerator leaves the image as it
 * was.
 */
#include "ui/parts/IconInstaller.h"

#include "ui/parts/IconsService.h"

namespace Code {

void IconInstaller::Start()
{
    IconTypeEnum icon;
    if (boost::describe::enum_from_string(_iconType.toStdString().c_str(), icon))
        _image->setProperty("name", _iconsService->GetGeneralIcon(icon));
}

} // namespace Code
