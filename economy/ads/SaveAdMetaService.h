#pragma once

#include <boost/describe.hpp>

#include <optional>

namespace Code {

class Preferences;

struct AdMetaData
{
    int AdsViewed = 0;
};
BOOST_DESCRIBE_STRUCT(AdMetaData, (), (AdsViewed))

// A second count of watched advertisements, which can begin anew. Nothing in the game uses it at present.
class ISaveAdMetaService
{
public:
    virtual ~ISaveAdMetaService() = default;
    virtual void LoadPlayerPrefs() = 0;
    virtual void UpdateAdsCounter() = 0;
    virtual int GetAdsCounterValue() const = 0;
    virtual void ResetAdsCounter() = 0;
};

class SaveAdMetaService : public ISaveAdMetaService
{
public:
    void Construct(Preferences& preferences) { _preferences = &preferences; }

    void LoadPlayerPrefs() override;
    void UpdateAdsCounter() override { Save({GetAdsCounterValue() + 1}); }
    int GetAdsCounterValue() const override { return _adMetaData ? _adMetaData->AdsViewed : 0; }
    void ResetAdsCounter() override { Save({}); }

private:
    void Save(AdMetaData data);

    Preferences* _preferences = nullptr;
    std::optional<AdMetaData> _adMetaData;
};

} // namespace Code
