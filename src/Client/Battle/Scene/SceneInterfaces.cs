using System.Numerics;

namespace Larkfield;

/// <summary>What the units of a field may use of the battle scene.</summary>
public interface IKBattleScript : IXShortcutProvider, IVLObjectMaanger
{
    /// <summary>The parent of the field's objects.</summary>
    Transform? broot { get; }

    ZUnitObject? getCurrentUnitObject();
    void SendAttack(ZUnitObject z, ZSkillInfo zi);
    void SendAttack(ZUnitObject z, ZSkillInfo zi, bool isPressing);
    void SendIdleAnimation(uint stateId, float dur);
}

/// <summary>The parts of the battle scene that effects, name plates and HUD widgets may use.</summary>
public interface IXShortcutProvider
{
    FieldSetting? fieldSetting { get; }
    uint playerId { get; }
    uint campIndex { get; }
    long guildSeq { get; }
    int partyId { get; }
    Camera? mainCamera { get; }

    /// <summary>The running HUD effects by tag. Only one effect can run for each tag.</summary>
    Dictionary<string, C> uiTag2Context();

    /// <summary>Returns a named anchor of the HUD. "-" returns the main camera.</summary>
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

/// <summary>The HUD effect that currently uses a tag. Only one of at least the same priority can replace it.</summary>
public class C
{
    public IXContext? context;
    public int priority;
}
