namespace Larkfield;

/// <summary>Windows that open by themselves wait here while the hero fights: nobody can read and fend off blows.</summary>
public static class Calm
{
    const float LookEvery = 0.25f;

    /// <summary>Runs the action at home and out of a fight: now, if that is so.</summary>
    public static void Then(Action open) => MainSceneItem.AddOnHomeEvent(() =>
    {
        if (KBattleScript.IsInFight && MainDataManager.instance.Alive())
            Wait(() => Then(open));
        else
            open();
    });

    /// <summary>Runs the action out of a fight: now, if that is so. It may open over a screen, which the news is about.</summary>
    public static void AfterFight(Action open)
    {
        if (KBattleScript.IsInFight && MainDataManager.instance.Alive())
            Wait(() => AfterFight(open));
        else
            open();
    }

    static void Wait(Action again) => VLUtil.Invoke2(MainDataManager.instance!, again, LookEvery, "");
}
