using System.Numerics;

namespace Larkfield;

/// <summary>Draws a skill's area on the ground during the cast.</summary>
public class CSkillAreaEffectPreset : CSkillPreset
{
    public enum AREATYPE { AREA_TYPE_CIRCLE, AREA_TYPE_ARC, AREA_TYPE_BOX }

    /// <summary>Whether the skill-range options can hide the area markers of players' skills.</summary>
    public enum AREASHOWTYPE { ALWAYS, FOLLOW_OPTION }

    public AREASHOWTYPE showType;
    public bool grow;

    // Marker templates for each shape of a skill's area: first for the player's own skills, then for those of allies
    // (the same camp) and of enemies.
    public SceneObject? m_CirclePref, m_ArcPref, m_BoxPref;
    public SceneObject? m_OtherCirclePref, m_OtherArcPref, m_OtherBoxPref;
    public SceneObject? m_EnemyCirclePref, m_EnemyArcPref, m_EnemyBoxPref;

    public override EffectShowOption showOption => EffectShowOption.ALWAYS;
    public override bool IsLinkDuration => true;

    /// <summary>Does nothing, because the battle scene calls `OnInvokeArea` for these effects instead.</summary>
    public override void OnInvoke(IXShortcutProvider pri, IDisplayObject go, IXContext context) { }

    /// <summary>Places a marker on the ground. It follows `obj` unless that is null.</summary>
    public void OnInvokeArea(IXShortcutProvider pri, IDisplayObject? obj, IDisplayObject? caster, Vector3 pt,
        float duration, vq.VMsgOpenAreaClientEffect effectParam, IXContext context)
    {
        if (showType == AREASHOWTYPE.FOLLOW_OPTION && caster is ZUnitObject { playerId: not 0 } unit)
        {
            var isOwn = unit.playerId == pri.playerId;
            if ((isOwn ? GameOptionController.GetMySkillOption() : GameOptionController.GetUserSkillOption()) != "ON")
                return;
        }
        var marker = DrawSkillArea(pri, obj, caster, KBattleScript.StickToGround(pt), duration, effectParam);
        context.onEnd(() => marker.Destroy());
    }

    public SceneObject? DrawSkillArea(IXShortcutProvider pri, IDisplayObject? obj, IDisplayObject? caster, Vector3 pt,
        float duration, vq.VMsgOpenAreaClientEffect effectParam)
    {
        var (own, ally, enemy) = (AREATYPE)effectParam.AreaType switch
        {
            AREATYPE.AREA_TYPE_CIRCLE => (m_CirclePref, m_OtherCirclePref, m_EnemyCirclePref),
            AREATYPE.AREA_TYPE_ARC => (m_ArcPref, m_OtherArcPref, m_EnemyArcPref),
            AREATYPE.AREA_TYPE_BOX => (m_BoxPref, m_OtherBoxPref, m_EnemyBoxPref),
            _ => default,
        };
        var template = caster is not ZUnitObject unit || unit.x.PlayerId == pri.playerId ? own
            : unit.x.CampIndex == pri.campIndex ? ally : enemy;
        if (!template.Alive())
            return null;

        var marker = template.InstantiateAt(pt, active: true);
        var scaler = marker.AddComponent<TestScaler>();
        scaler.objId = obj;
        scaler.delta = pt - obj?.displayPosition ?? default;
        scaler.Initialize(effectParam, duration);
        return marker;
    }

    /// <summary>A marker on the ground that shows the area of a skill. It fills up as the cast progresses.</summary>
    public class TestScaler : Component
    {
        public float duration;

        /// <summary>The object that the marker follows. `delta` is the marker's offset from it.</summary>
        [State] public IDisplayObject? objId;
        [State] public Vector3 delta;

        GroundProjector projector = null!;
        Material mat = null!;
        double st;

        // Converts to metres. Returns at least 1 mm, because the marker's size is used as a divisor.
        static float ToMetres(float millimetres) => Math.Max(millimetres, 1) * 0.001f;

        public void Initialize(vq.VMsgOpenAreaClientEffect effectParam, float duration)
        {
            this.duration = duration;

            // Converts the server's angle (tenths of a degree, counter-clockwise from east) to a yaw in degrees.
            var yaw = (900 - effectParam.DAngle) * 0.1f;
            if ((AREATYPE)effectParam.AreaType == AREATYPE.AREA_TYPE_BOX)
            {
                var (halfWidth, halfLength) = (ToMetres(effectParam.Width) / 2, ToMetres(effectParam.Height) / 2);
                projector.orthographicSize = halfLength;
                projector.aspectRatio = halfWidth / halfLength;
                mat.SetFloat(MotiveConst._XBorderScale, 1 / halfWidth);
                mat.SetFloat(MotiveConst._YBorderScale, 1 / halfLength);
                Transform.Rotate(new(0, yaw, 0));
                return;
            }

            projector.orthographicSize = ToMetres(effectParam.Radius);
            mat.SetFloat(MotiveConst._BorderScale, 1 / projector.orthographicSize);
            if ((AREATYPE)effectParam.AreaType != AREATYPE.AREA_TYPE_ARC)
                return;
            projector.Transform.LocalEuler = new(90, yaw, 0);
            var (sin, cos) = MathF.SinCos(float.DegreesToRadians(effectParam.Interior * 0.1f));
            mat.SetFloat(MotiveConst._AngleCos, cos);
            mat.SetFloat(MotiveConst._AngleSin, sin);
        }

        protected override void OnCreated()
        {
            projector = GetComponentBelow<GroundProjector>(includeInactive: true)!;
            projector.Material = mat = new(projector.Material!);
            projector.Transform.LocalEuler = projector.Transform.LocalEuler with { X = 90 };
            mat.SetFloat(MotiveConst._Progress, 0);
        }

        protected override void OnEnabled() => st = Clock.GameTime - Clock.GameDelta;

        /// <summary>Moves the marker late in the frame, so that it stays under a unit that has just moved.</summary>
        protected override void OnLateUpdate()
        {
            if (objId != null)
                Transform.Position = objId.displayPosition + delta;
            var elapsed = (float)(Clock.GameTime - st);
            mat.SetFloat(MotiveConst._Progress, elapsed < duration ? elapsed / duration : 1);
        }
    }
}
