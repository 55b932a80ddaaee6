namespace Larkfield;

/// <summary>The settings page for the gameplay options. Its static methods read these options. The server stores the
/// three `REJECT_` options; the local settings only contain copies.</summary>
public class GameOptionController : Component
{
    public const string
        REJECT_PARTY = "GameOption_rejectParty",
        REJECT_GUILD = "GameOption_rejectGuild",
        REJECT_WHISPER = "GameOption_rejectWhisper",
        REBIRTH_AUTO = "GameOption_autoRebirth",
        REBIRTH_INSTANT = "GameOption_autoInstantlyRebirth",
        MY_SKILL_RANGE = "GameOption_mySkillRange",
        USER_SKILL_RANGE = "GameOption_userSkillRange",
        BATTLE_CAMERA_EFFECT = "GameOption_battleCameraEffect",
        REVENGE_TO_MONSTER = "GameOption_revengeToMonster",
        SHOW_OTHER_EQUIP = "GameOption_showOtherEquip",
        SHOW_OTHER_EFFECT = "GameOption_showOtherEffect",
        OTHER_UNIT_QUALITY = "GameOption_otherUnitQuality",
        AUTO_CHASE = "GameOption_autoChase";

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

    // The options to refuse invitations and whispers. The server must know them too, so they are stored there.
    static readonly Dictionary<string, (string Name, Func<rk.UserInfo, string?> Flag)> refusals = new()
    {
        [REJECT_PARTY] = (nameof(REJECT_PARTY), player => player.REJECT_PARTY),
        [REJECT_GUILD] = (nameof(REJECT_GUILD), player => player.REJECT_GUILD),
        [REJECT_WHISPER] = (nameof(REJECT_WHISPER), player => player.REJECT_WHISPER),
    };

    // Cached, because battle code reads them often. Clicking an option clears its cached value.
    static string? revenge_option, my_skill_range, user_skill_range;

    public List<GraphicOptionItem?> items = [];

    static UserInfoDataManager? Account => MainDataManager.getUserInfoDataManager();

    /// <summary>The stored text, or the option's default; null for an unknown key.</summary>
    public static string? GetOption(string key)
    {
        var (on, off) = ValuesOf(key);
        var stored = KeyValueStore.GetText(key);
        if (stored == on || stored == off)
            return stored;
        return CheckOptionSupportDevice(key) ? defaultValue.GetValueOrDefault(key) : off;
    }

    /// <summary>Whether the device has enough memory to turn on the game option with this key, such as
    /// `SHOW_OTHER_EQUIP`.</summary>
    public static bool CheckOptionSupportDevice(string key)
        => key is not (SHOW_OTHER_EQUIP or SHOW_OTHER_EFFECT or OTHER_UNIT_QUALITY) || OptionController.IsMemoryEnough;

    public static string? GetOptionText(string key) => getOptionText(GetOption(key));

    public static string? getOptionText(string? text) => text switch
    {
        "ON" => OptionText.ON,
        "OFF" => OptionText.OFF,
        "HIGH" => OptionText.HIGH,
        "MEDIUM" => OptionText.MEDIUM,
        "LOW" => OptionText.LOW,
        _ => text,
    };

    public static bool GetRevengeToMonsterOption() => (revenge_option ??= GetOption(REVENGE_TO_MONSTER)) == "ON";
    public static string GetMySkillOption() => my_skill_range ??= GetOption(MY_SKILL_RANGE)!;
    public static string GetUserSkillOption() => user_skill_range ??= GetOption(USER_SKILL_RANGE)!;

    // These options control how other players are shown. They are stored together with the graphics options.
    public static string GetShowOtherEquipOption() => OfGraphics(SHOW_OTHER_EQUIP);
    public static string GetShowOtherEffectOption() => OfGraphics(SHOW_OTHER_EFFECT);
    public static string GetOtherUnitQualityOption() => OfGraphics(OTHER_UNIT_QUALITY);

    /// <summary>Copies the `REJECT_` options, such as refusing party invitations, from the player's record into the
    /// settings.</summary>
    public static void setGameOption()
    {
        if (Account?.getUserInfo() is not { } player)
            return;
        foreach (var (key, refusal) in refusals)
            KeyValueStore.Set(key, refusal.Flag(player) == "Y" ? "ON" : "OFF");
    }

    [ResetAt(Moment.Exit)]
    static void Forget() => revenge_option = my_skill_range = user_skill_range = null;

    static string OfGraphics(string key) => GraphicOptionSetter.GetOption(key).val != 0 ? "ON" : "OFF";
    static (string On, string Off) ValuesOf(string key) => key == OTHER_UNIT_QUALITY ? ("HIGH", "LOW") : ("ON", "OFF");

    protected override void OnEnabled()
    {
        setGameOption();
        updateOption("");
    }

    /// <summary>Switches a game option on or off. `value` is its current value, such as "ON".</summary>
    public void optionItemClicked(string key, string? value)
    {
        if (refusals.TryGetValue(key, out var refusal))
        {
            Account?.setGameOption(refusal.Name, () =>
            {
                setGameOption();
                updateOption(key);
            });
            return;
        }
        if (!CheckOptionSupportDevice(key))
            GraphicOptionController.warningItem();
        var (on, off) = ValuesOf(key);
        KeyValueStore.Set(key, value == on ? off : on);
        updateOption(key);
        if (key == REVENGE_TO_MONSTER)
            revenge_option = null;
        else if (key == MY_SKILL_RANGE)
            my_skill_range = null;
        else if (key == USER_SKILL_RANGE)
            user_skill_range = null;
    }

    /// <summary>Redraws the display of the option `_key`, or of all options if it is empty.</summary>
    public void updateOption(string? _key) => GraphicOptionItem.UpdateAll(items, _key);
}
