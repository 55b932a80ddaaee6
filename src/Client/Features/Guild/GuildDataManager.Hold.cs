using RC;

namespace Larkfield;

// Asks the server to delay news of the guild during a tutorial or a cut scene.
public partial class GuildDataManager
{
    /// <summary>Raised once, when the delay ends.</summary>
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

    /// <summary>Shows the news that has waited, each piece once.</summary>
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
