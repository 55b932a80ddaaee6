using System.Numerics;

namespace Larkfield;

/// The battle scene as units see it.
public interface IKBattleScript : IXShortcutProvider, IVLObjectMaanger
{
    /// The field's objects stand below it.
    Transform? broot { get; }

    ZUnitObject? getCurrentUnitObject();
    void SendAttack(ZUnitObject z, ZSkillInfo zi);
    void SendAttack(ZUnitObject z, ZSkillInfo zi, bool isPressing);
    void SendIdleAnimation(uint stateId, float dur);
}

/// The battle scene as presets, name plates and HUD widgets see it.
public interface IXShortcutProvider
{
    FieldSetting? fieldSetting { get; }
    uint playerId { get; }
    uint campIndex { get; }
    long guildSeq { get; }
    int partyId { get; }
    Camera? mainCamera { get; }

    /// The HUD effect that holds each tag.
    Dictionary<string, C> uiTag2Context();

    /// A named place of the HUD; "-" is the main camera.
    Transform? GetShortCut(string name);

    /// The same by the number of a pivot name.
    Transform? GetShortCut(ushort i);

    /// Ends the context after `t` seconds of game time.
    void ExpireContext(ISkillContextEndCheck context, float t);

    void SetCamWalk(IDisplayObject? ob, IEnumerable<CameraOptionWithDuration> items, ISkillContextEndCheck context,
        bool mustDo);
    void ApplyCameraShake(IEnumerator<Vector3> it);
    void SetCustomBG(SceneObject? go, IXContext context);
    void SetLayer(string name, bool value, IXContext context);
    void Send(vq.IPacketEncoder e);
    PlayerAutoMode IsAutoAttack(ZUnitObject caster);
}

/// A running HUD effect. One of a lower priority can't take its tag.
public class C
{
    public IXContext? context;
    public int priority;
}
