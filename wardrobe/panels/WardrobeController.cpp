#include "wardrobe/panels/WardrobeController.h"

namespace Code {

WardrobeController::WardrobeController() = default;
WardrobeController::~WardrobeController()
{
    Dispose();
}

void WardrobeController::Init() {}

Task<bool> WardrobeController::OpenWardrobe(bool, ShowInWardrobeEnum, Shared<SlideModel>)
{
    co_return false;
}

Task<bool> WardrobeController::OpenWardrobeForCharacter(
    bool, ShowInWardrobeEnum, Shared<CharacterModel>, Shared<SlideModel>)
{
    co_return false;
}

void WardrobeController::CloseWardrobe() {}

bool WardrobeController::IsOpen() const
{
    return false;
}

bool WardrobeController::IsWardrobeChoice() const
{
    return false;
}

bool WardrobeController::IsPaidOnly() const
{
    return false;
}

bool WardrobeController::IsOpenedForMainCharacter() const
{
    return true;
}

Shared<CharacterModel> WardrobeController::Character() const
{
    return nullptr;
}

std::vector<WardrobeButtonType> WardrobeController::Tabs() const
{
    return {};
}

bool WardrobeController::IsButtonActive(WardrobeButtonType) const
{
    return false;
}

std::optional<WardrobeButtonType> WardrobeController::CurrentTab() const
{
    return std::nullopt;
}

void WardrobeController::SelectTab(WardrobeButtonType) {}

IWardrobePanel* WardrobeController::CurrentWardrobePanel() const
{
    return nullptr;
}

Shared<BaseWardrobeItemModel> WardrobeController::SelectedModel(WardrobeButtonType) const
{
    return nullptr;
}

bool WardrobeController::HasFilter() const
{
    return false;
}

bool WardrobeController::IsFiltered() const
{
    return false;
}

void WardrobeController::ToggleFilter() {}

void WardrobeController::ForceSelect(WardrobeButtonType, int) {}

} // namespace Code
