namespace Larkfield;

/// <summary>Hides or shows the player's own units.</summary>
public sealed class MyUnitDisplayAction : StateAction
{
    public bool hide;

    public override void Update()
    {
        Finish();
        if (MainDataProvider.instance.Alive())
            KBattleScript.HideMyUnits(hide);
    }
}

/// <summary>Holds a dialogue's lines for the scene.</summary>
public sealed class DialogueGroupAction : StateAction
{
    public string DIALOGUE_KEY = "";
    public List<rk.Dialogue> dialogue_list = [];

    public override void Initialize()
    {
        dialogue_list = MainDataProvider.getDialogueProvider()?.getList(DIALOGUE_KEY) ?? [];
        base.Initialize();
    }

    public override void Enter() => Finish();   // so that it doesn't keep the state from ending
}
