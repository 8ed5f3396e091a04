/// The signed-in player's record: a local copy of his tree on the server, which the gateway fills and keeps up to date.
/// Times are Unix milliseconds.
#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "game/base/framework/singleton.h"
#include "game/services/items/owned_items.h"
#include "rules/ranks.h"
#include "rules/user_tree.h"

namespace Kestrum::Morvask2 {

struct CharacterDetailsVariable {
    int characterFace = 0;

    int GetFaceIndex() const { return characterFace; }
    void SetCharacterDetails(int face) { characterFace = face; }
};

/// The player's money and room cards. Every setter raises `ChangeMoney` or `ChangeRoomCard`, even without a change.
class CharacterProgression {
public:
    int GetMorvaskCValue() const { return MorvaskC; }
    int GetZizazurCValue() const { return ZizazurC; }
    int GetRoomCard() const { return roomCard; }
    void SetMorvaskCValue(int value);
    void SetZizazurCValue(int value);
    void SetRoomCardValue(int value);

    /// Returns false if `type` is not a single currency.
    bool IsMoneyEnough(int price, Item::CostType type) const;
    /// Subtracts the price from the local balance without checking it, and returns the remainder. Returns 0 if `type`
    /// is not a single currency.
    int RemaningMoney(int price, Item::CostType type);
    bool IsRoomCardEnough(int value) const { return roomCard >= value; }

private:
    int MorvaskC = 0;  ///< premium
    int ZizazurC = 0;  ///< soft
    int roomCard = 0;
};

/// The player's totals at his sign-in. `Kills` does not include `Headshots`.
struct CharacterStats {
    int Deaths = 0;
    int Headshots = 0;
    int Kills = 0;
};

struct OtherData {
    std::int64_t banValue = Rules::Never;  ///< `Rules::Never`, `Rules::Permanent` or the end of the ban.
    std::int64_t muteValue = Rules::Never;
    std::int64_t registerDateValue = 0;  ///< 0 until the character is created.
    std::int64_t roomCardTimeValue = Rules::Never;
    std::int64_t tcTimeValue = Rules::Never;

    /// The time of the last rewarded advert, for room cards (index 0) or soft coins (any other index).
    std::int64_t GetAdInfo(int index) const { return index == 0 ? roomCardTimeValue : tcTimeValue; }
    void SetAdInfo(int index, std::int64_t time) { (index == 0 ? roomCardTimeValue : tcTimeValue) = time; }
};

class UserData final : public Singleton<UserData> {
public:
    CharacterDetailsVariable characterDetails;
    CharacterProgression characterProgression;
    CharacterStats characterStats;
    Item::UsingItemsData usingItemsData;
    Item::HaveItemsData haveItemsData;
    OtherData other;

    /// Empty while nobody is signed in.
    const std::string& GetUserId() const { return userId; }
    void SetUserId(std::string value) { userId = std::move(value); }
    const std::string& GetUsername() const { return username; }
    void SetUsername(std::string value) { username = std::move(value); }
    /// The clan's id; empty for none.
    const std::string& GetClan() const { return clan; }
    void SetClan(std::string value) { clan = std::move(value); }
    int GetCountryFlag() const { return countryFlag; }
    void SetCountryFlag(int value) { countryFlag = value; }
    /// When the player asked for the account to be deleted, or `Rules::Never`.
    std::int64_t GetDeleteAccountTimestamp() const { return deleteRequestTime; }
    void SetDeleteAccountTimestamp(std::int64_t value) { deleteRequestTime = value; }

    void SetupRankData(int experience);
    int GetRank() const { return rank.GetRank(); }
    int GetExperience() const { return rank.GetExperience(); }
    int GetCurrentExperience() const { return rank.GetCurrentExperience(); }
    int GetExperienceToNextRank() const { return rank.GetExperienceNextToRank(); }
    Signal<>& GetRankChangeEvent() { return rank.OnChangeRank; }
    Signal<>& GetChangeExperienceEvent() { return rank.OnChangeExperience; }
    static int GetRankOtherUser(int experience) { return Rank::RankSystem::GetRankToExperience(experience); }
    static bool IsMaxRank(int rankNumber) { return Rank::RankSystem::IsMaxLevel(rankNumber); }
    static int GetExperienceToRankCustom(int rankNumber) {
        return Rank::RankSystem::GetExperienceToNextLevel(rankNumber);
    }

    /// Waits for the player's stored experience, and then updates his rank.
    void RefreshExperience(Task<std::optional<int>> storedTotal);

    /// Clears the account's data for the next account, except for the rank, which a sign-in replaces. Raises no event.
    void ClearAllUserData();

private:
    Task<> AddNewExperience(Task<std::optional<int>> storedTotal, std::string asker);

    std::string userId;
    std::string username;
    std::string clan;
    int countryFlag = 0;
    std::int64_t deleteRequestTime = Rules::Never;
    Rank::RankSystem rank;
};

}  // namespace Kestrum::Morvask2
