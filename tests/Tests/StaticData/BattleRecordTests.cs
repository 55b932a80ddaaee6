using System.Text;

namespace Larkfield.Tests.StaticData;

/// <summary>Tests that records of the battle protocol are read from the expected bytes, and written as the same
/// bytes.</summary>
public sealed class BattleRecordTests
{
    static byte[] I(int n) => BitConverter.GetBytes(n);
    static byte[] F(float n) => BitConverter.GetBytes(n);
    static byte[] S(string text) => [(byte)Encoding.UTF8.GetByteCount(text), .. Encoding.UTF8.GetBytes(text)];

    // Reads a record. Checks that it uses exactly these bytes and is written back identically.
    static T Read<T>(byte[] bytes) where T : class, IBattleRecord, new()
    {
        var from = new BinaryReader(new MemoryStream([.. bytes, 0xAA]));
        var record = new T().Read(from);
        Assert.Equal(bytes.Length, from.BaseStream.Position);
        Assert.Equal(bytes, Written(record));
        Assert.Throws<EndOfStreamException>(() => BattleCodec.Read<T>(bytes[..^1]));
        return record;
    }

    static byte[] Written<T>(T record) where T : class, IBattleRecord
    {
        var to = new MemoryStream();
        record.EncodeBody(new BinaryWriter(to));
        return to.ToArray();
    }

    [Fact]
    public void Fields_lie_in_their_order_with_nothing_between()
    {
        byte[] compact =
        [
            .. S("들판"), 1, .. S("UI"), 7, 0, 1, 1, .. I(3), .. I(500), 1, 0, 2, 0, 3, 0, 4, 0, 2, 8, 0, 9, 0, 1, 0, 1, 5, 1,
            0, 0, 0, 1, .. S("open"), 6, 0
        ];
        Assert.Equal(6, Read<vq.FieldConfigToClientCompact>(compact).QMark!["open"]);
        var field = Read<vq.FieldConfigToClient>([.. S("F"), .. compact, 1, .. S("Gate"), .. I(1000), .. I(2000),
            .. I(3000), 0x84, 3]);
        Assert.Equal(("F", "들판", 4, 261),
            (field.FieldName, field.MainSceneName, field.NPC_CAMERA![0].CAMERA_FOR_BIGGER,
                field.SELECTED_EFFECTS_f!.Single()));
        Assert.Equal(("Gate", new(1, 3, 2), 900),
            (field.Spots![0].SpotName, field.Spots[0].Pos!.ToWorldPosition(), field.Spots[0].Pos!.DAngle));

        var effect = Read<vq.EffectTemplate>([2, 0, 1, 9, 0, .. F(1), .. F(2), .. F(3), 0, 4, 0]);
        Assert.Equal((9, 3f, 4), (effect.PREFAB, effect.ROTATION_Z, effect.EFFECT_AT));
        var camera = Read<vq.ZUnitSkillCameraItem>([.. F(1.5f), 3, 0]);
        Assert.Equal((1.5f, 3), (camera.duration, camera.CAMERA));
        Assert.Equal([uint.MaxValue], Read<vq.CacheList>([1, .. I(-1)]).P!);
        Assert.Equal(255, Read<vq.AnimKeyInfos>([0, 0, 0, 0, 1, 255, .. S("Jump")]).Triggers!.Single().Id);
    }

    [Fact]
    public void Long_counts_differ_by_direction_and_what_is_absent_is_written_empty()
    {
        Assert.Equal(300, BattleCodec.Read<vq.CacheList>([0xAC, 0x02, .. new byte[1200]]).P!.Length);
        Assert.Equal([0xFF, 0x2D], Written(new vq.CacheList { P = new uint[300] })[..2]);
        Assert.Equal(new byte[58], Written(new vq.JobConfigSet()));
        Assert.True(BattleCodec.Read<vq.JobConfigSet>([.. new byte[57], 2]).NO_MARKER);
    }
}
