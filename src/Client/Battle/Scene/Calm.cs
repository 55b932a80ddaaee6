namespace Larkfield;

/// <summary>Windows that open by themselves wait here while the hero fights: nobody can read and fend off blows.</summary>
public static class Calm
{
    const float LookEvery = 0.25f;

    /// <summary>Runs the action at home and out of a fight: now, if that is so.</summary>
    public static void Then(Action open) => MainSceneItem.AddOnHomeEvent(() =>
    {
        if (KBattleScript.IsInFight && MainDataManager.instance.Alive())
            VLUtil.Invoke2(MainDataManager.instance, () => Then(open), LookEvery, "");
        else
            open();
    });
}
