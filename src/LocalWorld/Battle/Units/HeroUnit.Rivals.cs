namespace Larkfield.LocalWorld.Battle;

// Tells the player's client when his hero begins or ends a fight with a boss, and all clients when he kills another
// hero.
public sealed partial class HeroUnit
{
    // Time that the automatic camera takes to turn towards the target in a boss fight, in milliseconds.
    const int BossTurnTime = 900;

    // Maximum time between two kills of a multi-kill, in milliseconds.
    const int MultiKillTime = 10_000;

    // Number of kills without dying that counts as a spree. Killing a hero with a spree is announced as a shutdown.
    const int Spree = 3;

    MonsterUnit? boss;
    int killsInLife, multiKill;
    long multiKillEndsAt;

    /// <summary>The number of other players' heroes that this one has killed in this field.</summary>
    public int RivalKills { get; private set; }

    internal void JoinBossFight(MonsterUnit foe)
    {
        if (boss == null && !IsLoading && IsFighting(foe))
            SetBoss(foe);
    }

    void StepBossFight()
    {
        if (boss != null && !IsFighting(boss))
            SetBoss(null);
    }

    bool IsFighting(MonsterUnit foe) => foe is { IsAlive: true, Target: not null } && foe.Camp != Camp
        && (!Field.Stage.HasChannels || IsAlive && GapTo(foe) < Views.ComesIntoView);

    void SetBoss(MonsterUnit? foe)
    {
        boss = foe;
        TellOwner(Wire.Rare(new vq.VMsgBossBattle { Flag = foe != null }));
        // Despite its name, `DAnglePerSec` is the duration of the camera's turn, in tenths of a millisecond. 0 ends the
        // turning.
        TellOwner(Wire.Rare(new vq.VMsgCameraRotFix { DAnglePerSec = (short)(foe != null ? BossTurnTime * 10 : 0) }));
    }

    void AnnounceKill(HeroUnit victim)
    {
        multiKill = Now < multiKillEndsAt ? multiKill + 1 : 1;
        multiKillEndsAt = Now + MultiKillTime;
        killsInLife++;
        RivalKills++;
        Field.TellAll(new vq.VMsgKillingSpree
        {
            KillerCamp = (int)Camp, KillerHero = Sheet.HeroIdx, KillerSeq = Sheet.UserSeq, KillerName = Name,
            KillerGuild = Sheet.GuildName,
            VictimCamp = (int)victim.Camp, VictimHero = victim.Sheet.HeroIdx, VictimSeq = victim.Sheet.UserSeq,
            VictimName = victim.Name, VictimGuild = victim.Sheet.GuildName,
            MultiKill = multiKill, ChainKill = killsInLife, Shutdown = victim.killsInLife >= Spree,
        });
    }
}
