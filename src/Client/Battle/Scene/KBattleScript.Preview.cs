using System.Collections;
using System.Numerics;
using vq;

namespace Larkfield;

// Skill previews on the hero screens. They replay recorded server messages on the hero model that the screen shows.
// Preview objects and effects have ids below 100, so a preview can run beside a live field.
public partial class KBattleScript
{
    /// <summary>Where the camera of a skill preview stands. Both values are zero if the skill has no camera of its
    /// own.</summary>
    public struct RetUI
    {
        public Vector3 Position, Rotation;
    }

    /// <summary>A database row with the camera's position and rotation for a skill preview.</summary>
    public class SX
    {
        public float X, Y, Z, RX, RY, RZ;
    }

    public class SkillRecord
    {
        public int HeroIdx, SkillIdx;
        public string? Data;
    }

    const uint PreviewUnitId = 1;
    const string PlacementFile = "unitui.db";

    // How many seconds a skill preview stays visible after its last step.
    const float PreviewTail = 1;

    // The running skill preview: its steps, and the routine that runs them.
    IEnumerator? itSkill;
    Routine? replay;

    public static bool IsSimulateEnd() => s_instance.OrNull()?.itSkill == null;

    /// <summary>Creates a scene without a level or a server for skill previews, unless a battle is running.</summary>
    public static void BeginBattleSimul()
    {
        MainDataManager.getMatchDataManager()?.SetHoldReadyMatch(MatchHoldTime, null);
        if (Running != null)
            return;
        Log.Info("BEGIN BATTLE SIMUL");
        OpenField();
    }

    public static RetUI SetSimulObject2(Transform root, ZManagedUnitGameObject mgo, int JobIndex, int SkillGUID)
    {
        BeginBattleSimul();
        return s_instance!.SetSimulObject(root, mgo, JobIndex, SkillGUID);
    }

    /// <summary>Plays a skill on the figure `mgo`. Ends a preview that is still running.</summary>
    public RetUI SetSimulObject(Transform root, ZManagedUnitGameObject mgo, int JobIndex, int SkillGUID)
    {
        StartPreview(root, mgo, BattleProvider.GetHeroSkillData(JobIndex, SkillGUID));
        return FindPlacement(JobIndex, SkillGUID);
    }

    internal void StartPreview(Transform root, ZManagedUnitGameObject mgo, byte[]? recording)
    {
        ClearSimulSkill();
        mgo.isSimulated = true;
        simulateRoot = root;
        var unit = ZUnitObject.CreateUnitSimulate(mgo, this, new() { ObjId = PreviewUnitId });
        unit.SetDontDestroyMGO();
        data.GetDisplayObject(PreviewUnitId)?.setEnd();
        data.vobjects[PreviewUnitId] = unit;
        itSkill = PlayRecording(mgo.manager, recording);
        replay = StartRoutine(itSkill);
    }

    static RetUI FindPlacement(int job, int skill)
    {
        if (!VLAssetBundleManager.ResourceStreamFileInfo.ContainsKey(PlacementFile))
            return default;
        using var file = new SQLiteConnection(VLAssetBundleManager.GetAssetBundleStreamingPath(PlacementFile));
        var row = file.VLFastQueryOne<SX>("SELECT X,Y,Z,RX,RY,RZ FROM C WHERE J_IDX=? AND S_IDX=?", [job, skill]);
        return row == null ? default : new() { Position = new(row.X, row.Y, row.Z), Rotation = new(row.RX, row.RY, row.RZ) };
    }

    // Plays the recording of a skill preview: applies its messages at their original times. If the preview is closed,
    // applies the remaining ones at once.
    IEnumerator PlayRecording(IVLObjectMaanger? manager, byte[]? recording)
    {
        var root = simulateRoot.OrNull()?.Object;
        var due = Clock.RealTime;
        using var reader = new BinaryReader(new MemoryStream(recording ?? []));
        while (ReadRecorded(reader) is { } message)
        {
            if (message is VMsgTimeElapsed2 mark)
                due += mark.Elapsed * 0.001;
            else
                Dispatch(message);
            while (Clock.RealTime < due && IsOnShow())
            {
                manager?.ProcessUpdateFrames();
                yield return null;
            }
        }
        for (var end = Clock.GameTime + PreviewTail; recording != null && Clock.GameTime <= end && IsOnShow();)
        {
            manager?.ProcessUpdateFrames();
            yield return null;
        }
        ClearSimulSkill();

        bool IsOnShow() => root.Alive() && root.ActiveInHierarchy;
    }

    // Returns the recording's next message, or null if the recording has ended or is damaged. Compressed blocks aren't
    // supported, and are skipped.
    static object? ReadRecorded(BinaryReader reader)
    {
        try
        {
            int code;
            while ((code = reader.BaseStream.ReadByte()) == 0)
            {
                var length = reader.ReadUInt32();
                Log.Info(length.ToString());
                reader.BaseStream.Position += length;
            }
            return code < 0 ? null : ServerPacket.Decode(reader, (byte)code);
        }
        catch (Exception e) when (e is IOException or InvalidDataException or ArgumentException or FormatException)
        {
            Log.Warning($"A skill's recording is broken: {e.Message}");
            return null;
        }
    }

    /// <summary>Ends the running skill preview and removes its objects.</summary>
    public void ClearSimulSkill()
    {
        if (itSkill == null)
            return;
        itSkill = null;
        replay?.Stop();
        for (var id = FirstLiveId - 1; id >= PreviewUnitId; id--)
        {
            data.ExpireEffectContext(id);
            if (id == PreviewUnitId && data.GetDisplayObject(id) is ZUnitObject unit)
                PutWeaponAway(unit.mgoUnit);
            CMD_ObjectDestroyed(new() { ObjectId = id });
        }
    }

    static void PutWeaponAway(ZManagedUnitGameObject figure)
    {
        figure.SetAnimState(MotiveConst.ANIM_STATE_HIDE_WEAPON);
        figure.SetAnimFloat(MotiveConst.ANIM_FLOAT_BATTLE_MODE, 0, 0);
        Log.Info("---");
        figure.UpdateFrame();
        figure.ClearAllShaderModify();
    }

    void CMD_SimlateUnit(VMsgSimulateUnit x) { }
    void CMD_SimlateEffect(VMsgSimulateEffect x) { }
}
