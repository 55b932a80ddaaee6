using System.Numerics;

namespace Larkfield;

/// <summary>The parts of the battle scene that its units may use.</summary>
public interface IKBattleScript : IXShortcutProvider, IVLObjectMaanger
{
    /// <summary>The parent of the objects in the battle scene, such as NPCs and pets.</summary>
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

    /// <summary>Returns an object of the HUD at which effects can appear. `i` is the number that stands for its name in
    /// the server's messages.</summary>
    Transform? GetShortCut(ushort i);

    /// <summary>Ends an effect, or anything else with a limited lifetime, after `t` seconds of game time.</summary>
    void ExpireContext(ISkillContextEndCheck context, float t);

    void SetCamWalk(IDisplayObject? ob, IEnumerable<CameraOptionWithDuration> items, ISkillContextEndCheck context,
        bool mustDo);
    void ApplyCameraShake(IEnumerator<Vector3> it);
    void SetCustomBG(SceneObject? go, IXContext context);
    void SetLayer(string name, bool value, IXContext context);
    void Send(vq.IPacketEncoder e);
    PlayerAutoMode IsAutoAttack(ZUnitObject caster);
}

/// <summary>An effect in the HUD. Of all effects with the same tag, only the one with the highest priority is
/// shown.</summary>
public class C
{
    public IXContext? context;
    public int priority;
}
