using System.Numerics;

namespace Larkfield;

/// <summary>The battle scene as units see it.</summary>
public interface IKBattleScript : IXShortcutProvider, IVLObjectMaanger
{
    /// <summary>The field's objects stand below it.</summary>
    Transform? broot { get; }

    ZUnitObject? getCurrentUnitObject();
    void SendAttack(ZUnitObject z, ZSkillInfo zi);
    void SendAttack(ZUnitObject z, ZSkillInfo zi, bool isPressing);
    void SendIdleAnimation(uint stateId, float dur);
}

/// <summary>The battle scene as presets, name plates and HUD widgets see it.</summary>
public interface IXShortcutProvider
{
    FieldSetting? fieldSetting { get; }
    uint playerId { get; }
    uint campIndex { get; }
    long guildSeq { get; }
    int partyId { get; }
    Camera? mainCamera { get; }

    /// <summary>The HUD effect that holds each tag.</summary>
    Dictionary<string, C> uiTag2Context();

    /// <summary>A named place of the HUD; "-" is the main camera.</summary>
    Transform? GetShortCut(string name);

    /// <summary>Finds a named place of the HUD by the number of its pivot name.</summary>
    Transform? GetShortCut(ushort i);

    /// <summary>Ends the context after `t` seconds of game time.</summary>
    void ExpireContext(ISkillContextEndCheck context, float t);

    void SetCamWalk(IDisplayObject? ob, IEnumerable<CameraOptionWithDuration> items, ISkillContextEndCheck context,
        bool mustDo);
    void ApplyCameraShake(IEnumerator<Vector3> it);
    void SetCustomBG(SceneObject? go, IXContext context);
    void SetLayer(string name, bool value, IXContext context);
    void Send(vq.IPacketEncoder e);
    PlayerAutoMode IsAutoAttack(ZUnitObject caster);
}

/// <summary>A running HUD effect. One of a lower priority can't take its tag.</summary>
public class C
{
    public IXContext? context;
    public int priority;
}
