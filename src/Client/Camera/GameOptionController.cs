namespace Larkfield;

/// The player's choices about play and display, as texts in the settings.
public partial class GameOptionController
{
    public const string REJECT_PARTY = "GameOption_rejectParty", REJECT_GUILD = "GameOption_rejectGuild", REJECT_WHISPER = "GameOption_rejectWhisper",
        REBIRTH_AUTO = "GameOption_autoRebirth", REBIRTH_INSTANT = "GameOption_autoInstantlyRebirth",
        MY_SKILL_RANGE = "GameOption_mySkillRange", USER_SKILL_RANGE = "GameOption_userSkillRange",
        BATTLE_CAMERA_EFFECT = "GameOption_battleCameraEffect", REVENGE_TO_MONSTER = "GameOption_revengeToMonster",
        SHOW_OTHER_EQUIP = "GameOption_showOtherEquip", SHOW_OTHER_EFFECT = "GameOption_showOtherEffect",
        OTHER_UNIT_QUALITY = "GameOption_otherUnitQuality", AUTO_CHASE = "GameOption_autoChase";

    static readonly Dictionary<string, string> defaultValue = new()
    {
        [REJECT_PARTY] = "OFF",
        [REJECT_GUILD] = "OFF",
        [REJECT_WHISPER] = "OFF",
        [REBIRTH_AUTO] = "OFF",
        [REBIRTH_INSTANT] = "OFF",
        [MY_SKILL_RANGE] = "ON",
        [USER_SKILL_RANGE] = "ON",
        [BATTLE_CAMERA_EFFECT] = "ON",
        [REVENGE_TO_MONSTER] = "ON",
        [SHOW_OTHER_EQUIP] = "ON",
        [SHOW_OTHER_EFFECT] = "ON",
        [OTHER_UNIT_QUALITY] = "HIGH",
        [AUTO_CHASE] = "ON",
    };

    /// The stored text, or the option's default; null for an unknown key.
    public static string? GetOption(string key)
        => KeyValueStore.Has(key) ? KeyValueStore.GetText(key) : CheckOptionSupportDevice(key) ? defaultValue.GetValueOrDefault(key)
            : key == OTHER_UNIT_QUALITY ? "LOW" : "OFF";

    /// False for what a device that is short of memory should leave off.
    public static bool CheckOptionSupportDevice(string key)
        => key is not (SHOW_OTHER_EQUIP or SHOW_OTHER_EFFECT or OTHER_UNIT_QUALITY) || OptionController.IsMemoryEnough;
}
