using System.Numerics;
using Larkfield.LocalWorld;
using Larkfield.LocalWorld.Battle;
using Larkfield.Tests.Screens;
using ServerField = Larkfield.LocalWorld.Battle.Field;

namespace Larkfield.Tests.Battle;

/// <summary>Runs a single field step by step, without a socket or client. Messages to its players are decoded with the
/// client's own reader.</summary>
public sealed class Arena
{
    public const int Town = 1001, Meadow = 1002, Haram = 101, Dodam = 102, Mirinae = 103;

    static readonly Lazy<BattleContent> built = new(() =>
    {
        var folder = new ContentFolder(BuiltContent.Folder);
        return BattleContent.Read(folder.FindDatabase(folder.Database!)!, folder.LoadMesh);
    });

    readonly List<Seat> seats = [];

    /// <summary>Creates a field for a stage. With 0, the field is empty, flat, endless ground.</summary>
    public Arena(int stage = 0, BattleContent? content = null, int seed = 1)
    {
        content ??= Built;
        Field = new(content, stage != 0 ? content.Stages[stage] : Plain, seed);
    }

    public Arena(StagePlan stage) => Field = new(Built, stage, seed: 1);

    public static BattleContent Built => built.Value;

    public static StagePlan Plain
        => new(new() { FIELD_NAME = "Plain" }, new(), new Dictionary<string, Spot>(), [], [], new((NavMesh?)null));

    public ServerField Field { get; }

    /// <summary>Adds a hero whose client has already loaded the level.</summary>
    public Seat Join(int hero = Haram, int level = 12, Vector3? at = null, uint camp = 1)
    {
        var spot = at is { } position ? new(position, 0) : Field.Stage.StartOf(camp);
        return Join(HeroSheet.Plain(Field.Content, 5000 + seats.Count, "길손", hero, level), spot, camp);
    }

    public Seat Join(HeroSheet sheet, Spot spot = default, uint camp = 1)
    {
        seats.Add(new(Field.Enter(sheet, new(spot, camp), new())));
        seats[^1].Hero.Obey(new vq.CLoadedLevel());
        return seats[^1];
    }

    /// <summary>Replaces the hero by a new one at the same place, as when its client reconnects.</summary>
    public Seat Rejoin(Seat before)
    {
        var hero = before.Hero;
        seats.Remove(before);
        seats.Add(new(Field.Enter(hero.Sheet, new(new(hero.Position, hero.Heading), hero.Camp) { Before = hero }, new())));
        seats[^1].Hero.Obey(new vq.CLoadedLevel());
        return seats[^1];
    }

    public MonsterUnit Add(int mobIdx, float x, float z = 0)
        => Field.Spawns.Place(Field.Content.Monsters[mobIdx], new(new(x, 0, z), 0), camp: 2);

    public void Play(double seconds)
    {
        for (var steps = Math.Max(1, Math.Round(seconds * 1000 / ServerField.StepTime)); steps > 0; steps--)
        {
            Field.Step();
            foreach (var seat in seats.Where(seat => seat.Hero.IsInField))
                seat.Read();
        }
    }

    /// <summary>Plays until the condition is true, and returns the seconds that this took.</summary>
    public double PlayUntil(Func<bool> isSo, double seconds = 60)
    {
        var start = Field.Now;
        while (!isSo())
        {
            Assert.True(Field.Now - start < seconds * 1000, "It didn't happen.");
            Play(0);
        }
        return (Field.Now - start) / 1000.0;
    }
}

/// <summary>A hero in an arena, with all messages sent to its client.</summary>
public sealed class Seat(HeroUnit hero)
{
    public HeroUnit Hero => hero;
    public MemoryStream Bytes { get; } = new();

    /// <summary>All messages that the server has sent to this hero's client, except `VMsgTimeElapsed`.</summary>
    public List<object> Messages { get; } = [];

    public IEnumerable<T> Got<T>() => Messages.OfType<T>();

    public void Say(params vq.IClientMessage[] commands) => Array.ForEach(commands, hero.Obey);

    public byte SlotOf(int skillIdx) => hero.Slots.Single(slot => slot.Skill.SKILL_IDX == skillIdx).Index;

    public void Tap(int skillIdx) => Say(
        new vq.CUnitMsgAttack { ObjId = hero.Id, SkillId = SlotOf(skillIdx), Angle = 10000, Pressing = true },
        new vq.CUnitMsgAttack { ObjId = hero.Id, SkillId = SlotOf(skillIdx), Angle = 10000 });

    public void Track(Unit target, byte walkId = 1)
        => Say(new vq.CMsgSetTrackTarget { TargetId = target.Id, MobIdx = [1], WALK_NOTIFY_ID = walkId });

    /// <summary>Sends what the client sends when a monster hits an idle hero: an order to fight back.</summary>
    public void StrikeBack(Unit target) => Say(new vq.CMsgSetTrackTarget { TargetId = target.Id, WALK_NOTIFY_ID = 1 });

    public void StepTo(Vector3 place)
    {
        var point = new vq.GPoint(place);
        Say(new vq.CMsgWalkTo { X = point.X, Y = point.Y, Z = point.Z, WalkSpeed = 4000, FrameCount = 1 });
    }

    public void TravelTo(Vector3 place, byte walkId = 1, int stopShort = 0, int npc = 0)
    {
        var point = new vq.GPoint(place);
        Say(new vq.CMsgTrackTo
        {
            X = point.X, Y = point.Y, Z = point.Z, MIN_DIS = stopShort, WALK_NOTIFY_ID = walkId, NPC_IDX = npc
        });
    }

    internal void Read()
    {
        var packet = hero.Viewer!.Packet;
        Bytes.Write(packet);
        if (packet.Length > 3)
            new BattleStreamReader(message => Messages.Add(message ?? throw new InvalidDataException("An unknown code.")))
                .Run(new MemoryStream(packet[3..].ToArray()));
    }
}
