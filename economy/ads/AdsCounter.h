#pragma once

namespace Code {

class Preferences;
class TikTokBusinessService;

// How many rewarded advertisements this device has shown. The tenth and the twenty-fifth are told to the studio.
class AdsCounter
{
public:
    void Construct(Preferences& preferences, TikTokBusinessService& tikTokBusinessService);

    int Count() const;
    void SetCount(int value);
    void Increment() { SetCount(Count() + 1); }

private:
    Preferences* _preferences = nullptr;
    TikTokBusinessService* _tikTokBusinessService = nullptr;
};

} // namespace Code
