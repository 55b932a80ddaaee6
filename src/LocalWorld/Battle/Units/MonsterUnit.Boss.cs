namespace Larkfield.LocalWorld.Battle;

// What a boss shows of itself: its stance before the fight, and the name of its phase.
public sealed partial class MonsterUnit
{
    // A boss takes its fighting stance when a foe is within this multiple of its SIGHT: a last warning.
    const float WarySight = 2;

    TextId phase;
    bool isWary;

    // In a channel the fight is of those whom the boss has noticed; elsewhere it is everybody's.
    void DrawHeroesIn()
    {
        if (Field.Stage.HasChannels)
            foreach (var grudge in grudges)
                (grudge.Unit as HeroUnit)?.JoinBossFight(this);
        else
            for (var i = 0; i < Field.Heroes.Count; i++)
                Field.Heroes[i].JoinBossFight(this);
    }

    // The empty text leaves the phase as it is.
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
