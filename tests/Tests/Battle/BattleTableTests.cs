using System.Text;
using Larkfield.ContentBuilder;
using Larkfield.LocalWorld.Battle;
using Larkfield.Tests.Screens;
using vq;

namespace Larkfield.Tests.Battle;

/// <summary>Tests that new monsters and skills need only new table rows, and that faulty rows are reported.</summary>
public sealed class BattleTableTests : IDisposable
{
    readonly string file = Path.GetTempFileName();

    public void Dispose() => File.Delete(file);

    // Builds the content with additional tables, written as "NAME: line; line".
    List<string> Build(params string[] tables)
    {
        var root = Path.Combine(BuiltContent.Root, "content");
        var own = Directory.GetFiles(Path.Combine(root, "tables"), "*.csv", SearchOption.AllDirectories)
            .Select(path => new SourceFile(Path.GetRelativePath(root, path), File.ReadAllBytes(path)));
        var more = tables.Select(table => table.Split(": ", 2))
            .Select(table => new SourceFile($"tables/Zoo/{table[0]}.csv", Encoding.UTF8.GetBytes(table[1].Replace("; ", "\n"))));
        var problems = new List<string>();
        File.WriteAllBytes(file, DatabaseBuild.Make([.. own, .. more], problem => problems.Add(problem.ToString())));
        return problems;
    }

    [Fact]
    public void A_new_monster_with_a_new_skill_is_rows_alone()
    {
        Assert.Empty(Build(
            "MONSTER: MOB_IDX,BASE_MOB_IDX,LEVEL,MOB_NAME,MOB_TYPE; 9001,9001,4,서리나방,NORMAL",
            "B_JOB: JOB_IDX,MODEL_IDX_NAME,BODY_RADIUS; 9001,2006,400",
            "HERO_STAT: HERO_IDX,StatInfoKV; 9001,HP_MAX:LV*100 M_ATT:LV*25 HIT:5000 F_MOVE_SPEED:3000",
            "STAGE_MONSTER: MOB_SEQ,STAGE_IDX,MOB_IDX,SPOT_NAME,CAMP; 9001,1001,9001,Start,2",
            "S_UNIT: JOB_IDX,SKILLS,SIGHT; 9001,900101,9000",
            "S_SKILL: SKILL_IDX,COOLDOWN,RANGE,ANIM,WHEN; 900101,60000,8000,Skill_2,t.HP>100",
            "S_ACT: SKILL_IDX,AT,DO,SHAPE,SIZE,AMOUNT,REF,FLIGHT,MISSILE,SPEED; "
                + "900101,300,damage,box,9000 2000,M_ATT*2,,timedpierce,IceLance,12000; 900101,900,buff,target,,-25,17003,,,"));
        var town = new Arena(Arena.Town, BattleContent.Read(file, _ => null));
        var seat = town.Join(at: town.Field.Stage.StartOf(1).Position + new System.Numerics.Vector3(5, 0, 0));
        town.PlayUntil(() => seat.Hero.HasBuff(17003));
        Assert.Contains(seat.Got<VMsgUnitInfo>(), unit => unit is { Name: "서리나방", HERO_IDX: 9001 });
        Assert.Single(seat.Got<VMsgPierceBullet2>());
        Assert.InRange(seat.Got<VMsgDamaged>().Single().Damage, 180, 220);
        Assert.Equal(4.6f * 0.75f, seat.Hero.Speed, 0.01);
    }

    [Fact]
    public void Faulty_rows_are_named_with_file_and_line()
    {
        string[] expected =
        [
            "S_SKILL.csv(2): ANIM should be a STATE of B_A",
            "S_SKILL.csv(3): WHEN should be a formula of known names (MANA is none)",
            "S_ACT.csv(2): DO should be one of show, damage", "S_ACT.csv(3): SIZE should be two numbers",
            "S_ACT.csv(4): LOOK should be a NAME of S_LOOK", "S_ACT.csv(5): REF: there is no BUFF",
            "S_STAGE.csv(2): RULES should be one of Open, Steps",
        ];
        var problems = Build("S_SKILL: SKILL_IDX,ANIM,WHEN; 1,Somersault,; 2,,MANA>3", "S_STAGE: STAGE_IDX,RULES; 1999,Chess",
            "S_ACT: SKILL_IDX,DO,SHAPE,LOOK,REF; 1,tickle,,,; 1,show,box,,; 1,show,,Fireworks,; 1,buff,,,77");
        Assert.All(expected, fault => Assert.Contains(problems, problem => problem.Contains(fault)));
    }

    [Fact]
    public void Whoever_is_held_or_silenced_can_be_seen_to_be()
        => Assert.All(Arena.Built.Buffs.Values.Where(buff => buff.KIND is BuffKind.Stun or BuffKind.Root or BuffKind.Silence),
            buff => Assert.NotNull(buff.LOOK));

    [Fact]
    public void Every_active_hero_skill_has_a_preview_that_stays_below_id_100_and_closes_what_it_opens()
    {
        foreach (var skill in Arena.Built.Skills.Values.Where(skill => skill is { Shown: not null, IsPassive: false }))
        {
            var from = new BinaryReader(
                new MemoryStream(SkillPreviews.Record(Arena.Built, skill.Shown!.HERO_IDX, skill.SKILL_IDX)));
            List<object> messages = [new VMsgUnitInfo { ObjId = 1 }];
            while (from.BaseStream.Position < from.BaseStream.Length)
                messages.Add(ServerPacket.Decode(from, from.ReadByte())!);
            Assert.Equal(skill.ANIM[0].No, messages.OfType<VMsgAnimState>().Single().State);
            Assert.InRange(messages.OfType<VMsgCloseEffect>().Max(closed => closed.EffectId), 2u, 99u);
            var audit = new StreamAudit().Follow(messages);
            Assert.Empty(audit.Effects.Concat(audit.Objects));
        }
    }
}
