namespace Larkfield;

/// <summary>Has no effect, because `KBattleScript.HideMyUnits` is empty. Meant to hide or show the player's own units
/// during a quest scene.</summary>
[UnusedHere]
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

/// <summary>Loads the lines of a dialogue for the scene.</summary>
[UnusedHere]
public sealed class DialogueGroupAction : StateAction
{
    public string DIALOGUE_KEY = "";
    public List<rk.Dialogue> dialogue_list = [];

    public override void Initialize()
    {
        dialogue_list = MainDataProvider.getDialogueProvider()?.getList(DIALOGUE_KEY) ?? [];
        base.Initialize();
    }

    // This action only holds the dialogue's lines. It ends at once, or the scene would wait for it forever.
    public override void Enter() => Finish();
}
