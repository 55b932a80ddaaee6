using RC;

namespace Larkfield;

// Asks the server to hold back guild notifications during a tutorial or cut scene.
public partial class GuildDataManager
{
    /// <summary>Raised once, when a tutorial or cut scene ends and the guild notifications that it held back can be
    /// shown. All handlers are then removed.</summary>
    public event EventManager.VoidDelegate? onAfterTutorial;

    public void SetHoldGuildMessage(int expire, Action? cb)
    {
        KBattleScript.SetHoldLoading(true);
        guild.set_hold_guild_push_message(Server, expire, (_, error) => OnHoldAnswered(error, cb));
    }

    public void ReleaseHoldGuildMessage()
    {
        KBattleScript.SetHoldLoading(true);
        guild.release_hold_guild_push_message(Server, (_, error) => OnHoldAnswered(error, AfterTutorialPushMessage));
    }

    /// <summary>Shows the guild notifications that were held back during a tutorial or cut scene.</summary>
    public void AfterTutorialPushMessage()
    {
        var waiting = onAfterTutorial;
        onAfterTutorial = null;
        waiting.Raise();
    }

    static void OnHoldAnswered(APIError? error, Action? cb)
    {
        KBattleScript.SetHoldLoading(false);
        if (MainDataManager.instance.OrNull()?.IsError(error) == false)
            cb?.Invoke();
    }
}
