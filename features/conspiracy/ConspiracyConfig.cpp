/*
 * Reads the deployment's record from the built-in resources; value() throws if it doesn't yield a
 * configuration.
 */
#include "features/conspiracy/ConspiracyConfig.h"

#include "platform/Files.h"
#include "platform/Json.h"

namespace Code {

ConspiracyConfig ConspiracyConfig::Read(AdminPanelDeploy deploy)
{
    return Json::Read<ConspiracyConfig>(ReadFile(QString(":/Game/Conspiracy%1Config.json").arg(NameOf(deploy))))
        .value();
}

} // namespace Code
