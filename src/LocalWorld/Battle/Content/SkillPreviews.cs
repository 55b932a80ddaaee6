using System.Numerics;

namespace Larkfield.LocalWorld.Battle;

/// <summary>Records the messages that a client gets when a skill is used, so that the hero screens can play them back
/// on their own model.</summary>
public static class SkillPreviews
{
    // A skill's preview is recorded until this many milliseconds after the skill has ended, so that projectiles arrive
    // and buffs are visible.
    const int Tail = 1200;

    // How far the enemy stands from the hero in the preview, in metres.
    const float Distance = 3.5f;

    // Codes of the messages that a skill preview can show.
    static readonly HashSet<byte> Recorded = [65, 22, 23, 24, 35, 36, 37, 38, 80, 83, 90, 79, 138, 81, 6, 8, 17, 116];

    public static byte[] Record(BattleContent content, int heroIdx, int skillIdx)
    {
        var stage = new StagePlan(new(), new(), new Dictionary<string, Spot>(), [], [], new((NavMesh?)null));
        var field = new Field(content, stage, seed: 1, isPreview: true);
        var skill = content.Skills[skillIdx];
        var stats = content.HeroStats(heroIdx, 1, content.BaseSums(heroIdx));
        var viewer = new Viewer { Records = Recorded };
        var ahead = MathF.PI / 2;
        var hero = field.Enter(new(0, "", heroIdx, 1, stats, [new(skillIdx, 1, IsOpen: true)]), new(new(default, ahead)), viewer);

        var foeStats = new long[content.StatCount];
        foeStats[content.Stat.HpMax] = int.MaxValue;
        var distance = Math.Min(Distance, skill.RANGE / 1000f + hero.Radius);
        field.Spawns.Place(new(new(), new(), foeStats, 0.4f), new(Vector3.UnitZ * distance, 0), hero.Camp + 1);
        hero.Obey(new vq.CLoadedLevel());
        field.Step();

        hero.Obey(new vq.CUnitMsgAttack { Pressing = true });
        hero.Obey(new vq.CUnitMsgAttack { Pressing = false });
        var recording = new WireWriter();
        for (var end = field.Now + skill.CAST + Math.Max(skill.BUSY, skill.LOCK) + Tail; field.Now < end
            || field.Effects.AnyOpen;)
        {
            field.Step();
            recording.Raw(viewer.Packet);
        }
        foreach (var buff in content.Buffs.Keys)
            hero.RemoveBuff(buff);
        field.Step();
        return recording.Raw(viewer.Packet).ToArray();
    }
}
