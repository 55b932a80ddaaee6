using System.Numerics;

namespace Larkfield;

// The components of EffectViewer, a scene in which developers check how a character's animations and skill effects
// look.

/// <summary>Plays the character's animations by name. Belongs on the object named "UiGrid".</summary>
public class EffectAni : Component
{
    const float Fade = 0.07f;

    [State] public string m_stLastAniName = "";

    List<Animator> m_ObjectAnimator = [];

    public void AnimationPlayMode(string stAniName)
    {
        m_stLastAniName = stAniName;
        foreach (var animator in m_ObjectAnimator)
        {
            animator.Play(MotiveConst.ANIM_STATE_LOCOMOTION, Fade, from: 0);
            animator.SetFloat(MotiveConst.ANIM_FLOAT_BATTLE_MODE, stAniName is "Battle_Run" or "Battle_Idle" ? 1 : 0);
            if (stAniName is "Run" or "Battle_Run" or "HideWeapon")
                animator.SetFloat(MotiveConst.ANIM_FLOAT_VERTICAL, 1);
            else if (stAniName is "Idle" or "Battle_Idle")
                animator.SetFloat(MotiveConst.ANIM_FLOAT_VERTICAL, 0);
            else
                animator.Play(stAniName, Fade, from: 0);
        }
    }

    protected override void OnCreated()
    {
        m_ObjectAnimator = World.Find("Character").OrNull()?.GetComponentsBelow<Animator>() ?? [];
        foreach (var animator in m_ObjectAnimator)
            animator.Object.AddComponent<EffectViewerEvent>();
    }
}

/// <summary>Reports each `Effect` event of the animator on the same object to `EffectSkillCheck`, with the event's
/// number.</summary>
public class EffectViewerEvent : Component
{
    /// <summary>The index of the current skill's latest animation event called `Effect`, or -1 before the first
    /// one.</summary>
    public static int EffectNum;

    EffectSkillCheck? m_EffectSkCheck;

    public void Effect() => m_EffectSkCheck.OrNull()?.EventKeySendMessage(++EffectNum);

    protected override void OnStarted()
    {
        m_EffectSkCheck = World.Find("Character").OrNull()?.GetComponent<EffectSkillCheck>();
        EffectNum = -1;
    }
}

/// <summary>For developers: plays the effects of a character's skills one after the other, to check how they
/// look.</summary>
public class EffectSkillCheck : Component
{
    public enum PIVOT { TOP, CENTER, BOTTOM }

    sealed record Skill(SceneObject?[] Effects, PIVOT[] Pivots, bool IsAttached, string[] Parents);

    const int LastKey = 10;

    static readonly string[] pivotNames = ["Fx_Top", "Fx_Center", "Fx_Bottom"];

    // For each skill from 2 to 10: its effects, and where they appear. If `_AS_TARGET_CHILD` is set, they appear on the
    // objects named in `_EFFECT_AT`, otherwise at the points in `_Pivot`.
    public SceneObject?[] m_Skill2 = [];
    public PIVOT[] m_Skill2_Pivot = [];
    public bool m_Skill2_AS_TARGET_CHILD;
    public string[] m_Skill2_EFFECT_AT = [];

    public SceneObject?[] m_Skill3 = [];
    public PIVOT[] m_Skill3_Pivot = [];
    public bool m_Skill3_AS_TARGET_CHILD;
    public string[] m_Skill3_EFFECT_AT = [];

    public SceneObject?[] m_Skill4 = [];
    public PIVOT[] m_Skill4_Pivot = [];
    public bool m_Skill4_AS_TARGET_CHILD;
    public string[] m_Skill4_EFFECT_AT = [];

    public SceneObject?[] m_Skill5 = [];
    public PIVOT[] m_Skill5_Pivot = [];
    public bool m_Skill5_AS_TARGET_CHILD;
    public string[] m_Skill5_EFFECT_AT = [];

    public SceneObject?[] m_Skill6 = [];
    public PIVOT[] m_Skill6_Pivot = [];
    public bool m_Skill6_AS_TARGET_CHILD;
    public string[] m_Skill6_EFFECT_AT = [];

    public SceneObject?[] m_Skill7 = [];
    public PIVOT[] m_Skill7_Pivot = [];
    public bool m_Skill7_AS_TARGET_CHILD;
    public string[] m_Skill7_EFFECT_AT = [];

    public SceneObject?[] m_Skill8 = [];
    public PIVOT[] m_Skill8_Pivot = [];
    public bool m_Skill8_AS_TARGET_CHILD;
    public string[] m_Skill8_EFFECT_AT = [];

    public SceneObject?[] m_Skill9 = [];
    public PIVOT[] m_Skill9_Pivot = [];
    public bool m_Skill9_AS_TARGET_CHILD;
    public string[] m_Skill9_EFFECT_AT = [];

    public SceneObject?[] m_Skill10 = [];
    public PIVOT[] m_Skill10_Pivot = [];
    public bool m_Skill10_AS_TARGET_CHILD;
    public string[] m_Skill10_EFFECT_AT = [];

    EffectAni? m_effectAni;
    Camera? m_Camera;
    Vector2 m_MouseOldPostion;

    Skill? Current => m_effectAni.OrNull()?.m_stLastAniName switch
    {
        "Skill_2" => new(m_Skill2, m_Skill2_Pivot, m_Skill2_AS_TARGET_CHILD, m_Skill2_EFFECT_AT),
        "Skill_3" => new(m_Skill3, m_Skill3_Pivot, m_Skill3_AS_TARGET_CHILD, m_Skill3_EFFECT_AT),
        "Skill_4" => new(m_Skill4, m_Skill4_Pivot, m_Skill4_AS_TARGET_CHILD, m_Skill4_EFFECT_AT),
        "Skill_5" => new(m_Skill5, m_Skill5_Pivot, m_Skill5_AS_TARGET_CHILD, m_Skill5_EFFECT_AT),
        "Skill_6" => new(m_Skill6, m_Skill6_Pivot, m_Skill6_AS_TARGET_CHILD, m_Skill6_EFFECT_AT),
        "Skill_7" => new(m_Skill7, m_Skill7_Pivot, m_Skill7_AS_TARGET_CHILD, m_Skill7_EFFECT_AT),
        "Skill_8" => new(m_Skill8, m_Skill8_Pivot, m_Skill8_AS_TARGET_CHILD, m_Skill8_EFFECT_AT),
        "Skill_9" => new(m_Skill9, m_Skill9_Pivot, m_Skill9_AS_TARGET_CHILD, m_Skill9_EFFECT_AT),
        "Skill_10" => new(m_Skill10, m_Skill10_Pivot, m_Skill10_AS_TARGET_CHILD, m_Skill10_EFFECT_AT),
        _ => null,
    };

    public void EventKeySendMessage(int stKey)
    {
        if (stKey is >= 0 and <= LastKey)
            EffectMake(stKey);
    }

    public void EffectMake(int index)
    {
        if (Current is not { } skill)
            return;

        // After the last effect, begin again with the first.
        if (index + 1 >= skill.Effects.Length)
            EffectViewerEvent.EffectNum = -1;
        if (skill.Effects.ElementAtOrDefault(index).OrNull() is not { } effect)
            return;
        if (skill.IsAttached)
            EffectTargetChildMake(effect, skill.Parents.ElementAtOrDefault(index) ?? Name);
        else if (World.Find(pivotNames[(int)skill.Pivots.ElementAtOrDefault(index)]) is { } pivot)
            effect.InstantiateAt(pivot.Transform.Position);
    }

    public void EffectTargetChildMake(SceneObject effectObj, string stParent)
    {
        if (World.Find(stParent) is { } parent)
            effectObj.InstantiateAt(parent.Transform.Position, parent, parent.Transform.Rotation);
    }

    protected override void OnStarted()
    {
        m_Camera = World.FindWithTag("MainCamera").OrNull()?.GetComponent<Camera>();
        m_effectAni = World.Find("UiGrid").OrNull()?.GetComponent<EffectAni>();
    }

    /// <summary>Moves the camera while a mouse button is held. The speed grows with the distance from the point where
    /// it was pressed.</summary>
    protected override void OnUpdate()
    {
        if (!m_Camera.Alive())
            return;
        var eye = m_Camera.Transform;
        foreach (var button in Input.Touches)
        {
            if (button.Phase == TouchPhase.Began)
                m_MouseOldPostion = button.Position;
            var drag = (button.Position - m_MouseOldPostion) / Screen.Size;
            if (button.FingerId == 0)
            {
                TurnAboutOrigin(eye, eye.Right, drag.Y * -5);
                TurnAboutOrigin(eye, Vector3.UnitY, drag.X * 7);
            }
            else
                eye.Position += eye.Forward * (drag.Y * 2);
        }
    }

    static void TurnAboutOrigin(Transform eye, Vector3 axis, float degrees)
    {
        var turn = Quaternion.CreateFromAxisAngle(axis, float.DegreesToRadians(degrees));
        eye.Position = Vector3.Transform(eye.Position, turn);
        eye.Rotation = Quaternion.Normalize(turn * eye.Rotation);
    }
}
