namespace Larkfield.LocalWorld.Battle;

// A boss's fighting stance before the fight, and the name of its current phase.
public sealed partial class MonsterUnit
{
    // A boss attacks enemies within its SIGHT. Up to this many times that distance, it warns them by its fighting
    // stance.
    const float WarySight = 2;

    TextId phase;
    bool isWary;

    // Makes the heroes join the fight against this boss. In an open field, only those whom the boss has noticed.
    void DrawHeroesIn()
    {
        if (Field.Stage.HasChannels)
            foreach (var grudge in grudges)
                (grudge.Unit as HeroUnit)?.JoinBossFight(this);
        else
            for (var i = 0; i < Field.Heroes.Count; i++)
                Field.Heroes[i].JoinBossFight(this);
    }

    // Shows the name of the boss's new phase to the clients. Ignores an empty name.
    void SetPhase(TextId name)
    {
        if (name.No == 0 || name == phase)
            return;
        phase = name;
        Tell(PhaseMessage());
    }

    void SetWary(bool isOn)
    {
        if (isOn == isWary)
            return;
        isWary = isOn;
        Tell(StanceMessage());
    }

    void IntroduceBoss(Viewer viewer)
    {
        if (phase.No != 0)
            viewer.Send(PhaseMessage());
        if (isWary)
            viewer.Send(StanceMessage());
    }

    WireWriter PhaseMessage() => Wire.SetText(Id, Field.Content.Look("Phase").TEXT, phase);

    WireWriter StanceMessage()
        => Wire.Blend(Id, (byte)Field.Content.Names.Number(BattleNames.Float, "BattleMode"), isWary ? 1 : 0);
}
