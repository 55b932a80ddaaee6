namespace Larkfield;

/// <summary>Resets the chat to its small size and to the newest message each time it opens.</summary>
public class ChatRefreshController : Component
{
    public TooglePanelClipSize? tpc;
    public ScrollView? uv;
    public UIAnimationController? ani;
    public SceneObject? BtnDown, BtnUp;

    protected override void OnEnabled()
    {
        tpc.OrNull()?.ChangePanelSizeB();
        uv.OrNull()?.ResetPosition();
        ani.OrNull()?.UITweenerON_Reverse();
        BtnDown.OrNull()?.SetActive(false);
        BtnUp.OrNull()?.SetActive(true);
    }
}

/// <summary>Clears a text field when the player submits it. Doesn't send the text to the chat.</summary>
[UnusedHere]
public class ChatManager : Component
{
    public void onSubmit(InputField input)
    {
        Log.Info("onSubmit :: " + input.label.OrNull()?.text);
        input.value = "";
    }
}

/// <summary>Stores a type of chat, such as the guild's, on the object that selects it.</summary>
[UnusedHere]
public class ChatTypeSelectController : Component
{
    public string Chat_Type = "";
}

/// <summary>Applies the maximum text length from the settings to all text fields below this object.</summary>
public class InputLimitSetController : Component
{
    const int LongestName = 8;

    public enum LIMIT_TYPE { NONE = 0, CHARACTER_NAME = 8, GUILD_NAME = 9, CHAT = 10, NOTICE = 11 }

    public LIMIT_TYPE limit_type;
    public InputField[]? Inputs;
    public int limit;

    protected override void OnCreated()
    {
        Inputs = [.. Object.GetComponentsBelow<InputField>(includeInactive: true)];
        var setting = SettingProvider.GlobalSetting;
        limit = limit_type switch
        {
            LIMIT_TYPE.CHARACTER_NAME => setting.CHARACTER_NAME_LENGTH is > 0 and var length ? length : LongestName,
            LIMIT_TYPE.GUILD_NAME => setting.GUILD_NAME_LENGTH,
            LIMIT_TYPE.CHAT => setting.CHAT_MAX_LENGTH,
            LIMIT_TYPE.NOTICE => setting.GUILD_NOTICE_MAX_LENGTH,
            _ => limit,
        };
        foreach (var input in Inputs)
            input.characterLimit = limit;
    }
}
