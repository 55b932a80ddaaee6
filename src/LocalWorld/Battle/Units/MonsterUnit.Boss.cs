namespace Larkfield.LocalWorld.Battle;

// What a boss shows of itself: its stance before the fight, and the name of its phase.
public sealed partial class MonsterUnit
{
    // A boss takes its fighting stance, as a last warning, when a foe comes within its SIGHT times this factor.
    const float WarySight = 2;

    TextId phase;
    bool isWary;

    // Lets heroes join the boss fight: in a stage with channels those whom the boss has noticed, elsewhere all.
    void DrawHeroesIn()
    {
        if (Field.Stage.HasChannels)
            foreach (var grudge in grudges)
                (grudge.Unit as HeroUnit)?.JoinBossFight(this);
        else
            for (var i = 0; i < Field.Heroes.Count; i++)
                Field.Heroes[i].JoinBossFight(this);
    }

    // Shows clients the name of the boss's new phase. An empty name changes nothing.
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
