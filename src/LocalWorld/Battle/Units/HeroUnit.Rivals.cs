namespace Larkfield.LocalWorld.Battle;

// Fights with bosses and with other heroes.
public sealed partial class HeroUnit
{
    // Milliseconds that the automatic camera takes to turn toward the hero's target in a boss fight.
    const int BossTurnTime = 900;

    // Milliseconds within which kills count as one multi-kill.
    const int MultiKillTime = 10_000;

    // Kills without a death that make a spree. Killing a hero who has so many is announced as a shutdown.
    const int Spree = 3;

    MonsterUnit? boss;
    int killsInLife, multiKill;
    long multiKillEndsAt;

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
        // The camera takes this "speed" as a time in tenths of a millisecond; 0 ends its turning.
        TellOwner(Wire.Rare(new vq.VMsgCameraRotFix { DAnglePerSec = (short)(foe != null ? BossTurnTime * 10 : 0) }));
    }

    void AnnounceKill(HeroUnit victim)
    {
        multiKill = Now < multiKillEndsAt ? multiKill + 1 : 1;
        multiKillEndsAt = Now + MultiKillTime;
        killsInLife++;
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
