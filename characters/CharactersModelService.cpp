/*
 * Turns the character records of a story into models, taking them from the content server or from
 * the asset bundles as the delivery says. For each record GetCharactersModels lets BuildCharacter
 * copy the plain fields, sets the icon's path anew where the server delivers, and moves in the
 * layer groups that LayerModelsResolvingService builds. Only the server's records are waited for;
 * the rest runs straight through. Construct has to come first, since the calls go through the
 * pointers it stores.
 */
#include "characters/CharactersModelService.h"

#include "characters/LayerModelsResolvingService.h"
#include "characters/LookDtoService.h"
#include "content/IAssetBundleService.h"
#include "content/ILoadImageFromWeb.h"

namespace Code {

namespace {

// All that needs no loading.
std::shared_ptr<CharacterModel> BuildCharacter(const CharacterDto& dto)
{
    using SlideNodesDtoExtensions::BuildConditionModelsFromRootDto;
    auto model = std::make_shared<CharacterModel>();
    model->Id = dto.id;
    model->Name = dto.name;
    model->Main = dto.main;
    model->Composite = dto.composite;
    model->SupportsWardrobe = dto.supports_wardrobe;
    model->Height = dto.height;
    model->Bodies = dto.bodies;
    model->Faces = dto.faces;
    model->Costumes = dto.costumes;
    model->Hairstyles = dto.hairstyles;
    model->Sprites = dto.sprites;
    // Still the path as the record has it; GetCharactersModels replaces it when the content comes
    // from the server.
    model->IconPath = dto.icon_path;
    model->DefaultAppearance = dto.default_appearance;
    for (const auto& [appearance, relation] : dto.wardrobe_appearances)
        model->WardrobeAppearances.push_back(
            {appearance, {relation.character_id, relation.character_name, relation.points}});
    model->ConditionsForAppearances = {dto.appearance_conditions.begin(), dto.appearance_conditions.end()};
    model->ConditionsForBodyVariants = {dto.body_type_conditions.begin(), dto.body_type_conditions.end()};
    model->ExcludeFromFavoritesList = dto.exclude_from_favorites_list;
    model->TextBoxHeight = dto.text_box_height;
    model->TopBoundary = dto.top_boundary;
    model->BottomBoundary = dto.bottom_boundary;
    model->OffsetX = dto.offset_x;
    model->OffsetY = dto.offset_y;
    model->TorsoRootConditions = BuildConditionModelsFromRootDto(dto.torso_root_conditions);
    model->FaceRootConditions = BuildConditionModelsFromRootDto(dto.face_root_conditions);
    model->HairRootConditions = BuildConditionModelsFromRootDto(dto.hair_root_conditions);
    model->OutfitRootConditions = BuildConditionModelsFromRootDto(dto.outfit_root_conditions);
    model->AccessoryRootConditions = BuildConditionModelsFromRootDto(dto.accessory_root_conditions);
    return model;
}

} // namespace

void CharactersModelService::Construct(LookDtoService& dtoService, ILoadImageFromWeb& loadImageFromWeb,
    IAssetBundleService& assetBundleService, LayerModelsResolvingService& layerModelsResolvingService)
{
    _dtoService = &dtoService;
    _loadImageFromWeb = &loadImageFromWeb;
    _assetBundleService = &assetBundleService;
    _layerModelsResolvingService = &layerModelsResolvingService;
}

// The content is taken by value: this is a coroutine, and a reference could dangle by the time the
// server's answer resumes it.
Task<Models<CharacterModel>> CharactersModelService::GetCharactersModels(StoryContent content, Progress progress)
{
    const bool isServer = content.delivery == ContentDelivery::Server;
    const auto records = isServer ? co_await _dtoService->GetCharactersDto(content)
                                  : _assetBundleService->GetCharactersDto(content.storyId);
    // An empty list counts as no records, so whoever gets a list of models finds at least one in
    // it.
    if (!records || records->empty())
        co_return std::nullopt;
    std::vector<Shared<CharacterModel>> models;
    for (const auto& dto : *records) {
        const auto model = BuildCharacter(dto);
        if (isServer)
            model->IconPath = _loadImageFromWeb->PathOf(dto.icon_path);
        // The groups are built afresh for this record, so they can be moved out below instead of
        // copied.
        auto layers = _layerModelsResolvingService->GetLayerDefinitionModels(dto, content.delivery);
        model->TorsoGroup = std::move(layers.TorsoGroups);
        model->FaceGroup = std::move(layers.FaceGroups);
        model->CostumeGroup = std::move(layers.CostumeGroups);
        model->HairGroup = std::move(layers.HairGroups);
        model->AccessoryGroup = std::move(layers.AccessoryGroups);
        models.push_back(model);
        // The cast keeps the fraction: of 4 records the first reports 0.25, where whole-number
        // division would give 0 until the last.
        Report(progress, float(models.size()) / records->size());
    }
    co_return models;
}

} // namespace Code
