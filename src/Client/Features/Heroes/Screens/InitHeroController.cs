using System.Collections;

namespace Larkfield;

/// <summary>One of the heroes that a new player can choose. While this is active, its hero is selected: it stands up,
/// shows its skills, and the panel describes it.</summary>
public class InitHeroController : Component
{
    /// <summary>The index among the player's heroes, sorted by HERO_IDX.</summary>
    public int HERO_IDX;

    /// <summary>The model's name in the table GUID.</summary>
    public string MODEL_KEY = "";
    public SceneObject? heroUnitRoot;
    public string unitAnimType = "battle";
    public HeroSelectController? hsc;

    /// <summary>A ring of light: the layout gives a template, of which the model gets a copy.</summary>
    public SceneObject? m_SelectEffect;
    public VLAnimatorStarter? sQAnimatorStarter;

    /// <summary>The panel, its pages, and its text that is written letter by letter.</summary>
    public SceneObject? infoGO, StatLayer, SkillLayer;
    public Typewriter? typeWriterEffect;

    /// <summary>The animation states of the selected hero and of the others.</summary>
    public string ShownState = "", RestingState = "";

    /// <summary>The camera's position for this hero, and another one for skills that need more room.</summary>
    public Transform? View, SkillView;

    /// <summary>The plate with the hero's name over it.</summary>
    public OverWorld? Plate;

    [State] public ZManagedUnitGameObject? u;
    [State] public rk.UnitInfo? unitInfo;
    bool m_SerchPivot;

    // Waits for the end of the skill on show.
    Routine? performance;

    public rk.UnitInfo? getUnitInfo() => unitInfo;
    public ZManagedUnitGameObject? GetZManagedUnitGameObject() => u;

    /// <summary>The hero's record; null when the player doesn't have it.</summary>
    internal rk.UnitInfo? FindHero() => MainDataManager.unitMgr?.getHeroByIdx(HERO_IDX);

    protected override void OnEnabled()
    {
        StatLayer.OrNull()?.SetActive(true);
        SkillLayer.OrNull()?.SetActive(false);
        if (hsc.Alive())
        {
            hsc.CURRENT_SELECT_EFFECT.OrNull()?.SetActive(false);
            if (m_SerchPivot)
            {
                hsc.CURRENT_SELECT_EFFECT = m_SelectEffect;
                m_SelectEffect.OrNull()?.SetActive(!hsc._HideEffect);
            }
            MoveCamera(View);
        }
        setUnit(FindHero());
        if (unitInfo is not { } hero)
            return;
        infoGO.Bind(hero);
        typeWriterEffect.OrNull()?.Restart();
        Act(ShownState);
    }

    protected override void OnDisabled()
    {
        if (performance is { IsRunning: true } && heroUnitRoot.Alive())
            heroUnitRoot.GetComponent<SwipeRotateController>().OrNull()?.EnableSwipe();
        Act(RestingState);
    }

    protected override void OnDestroyed() => u?.Destroy();

    public void setUnit(rk.UnitInfo? unit)
    {
        if (unit == null)
        {
            Log.Error("No Param");
            return;
        }
        var isAnother = unitInfo != null && unitInfo.HERO_IDX != unit.HERO_IDX;
        unitInfo = unit;
        GetComponent<DataMapper>().OrNull()?.setData(unit);
        drawUnit(isAnother, null, null);
    }

    /// <summary>Dresses the hero in gear of a grade; "": the gear that it has.</summary>
    public void setClothes(string grade) => drawUnit(false, null, grade);

    public void drawUnit(bool hero_changed, rk.UserItem? userItem, string? grade)
    {
        if (unitInfo is not { } hero || heroUnitRoot.OrNull() is not { ActiveInHierarchy: true } root)
            return;
        if (hero_changed)
        {
            u?.Destroy();
            u = null;
            root.DestroyChildren();
        }
        var items = MainDataManager.itemMgr!;
        var clothes = string.IsNullOrEmpty(grade) ? items.getDefaultEquipIdxes(hero.HERO_IDX)
            : [.. items.getEquipIdxesByGrade(hero.HERO_IDX, grade)];
        if (u != null)
        {
            if (grade != null)
                u.SetEquip(clothes);
            return;
        }
        u = ZManagedUnitGameObject.CreateUnitDisplay22(true, "HeroUnit",
            MainDataProvider.getGuidProvider()?.getInfoByKey2(MODEL_KEY) ?? 0, clothes, root.Transform, unitAnimType,
            VLObjectManagerDummy.instance, default, true);
        u.AddOnRealizedChanged(OnReady);
        Plate.OrNull()?.target = root.Transform;
    }

    void OnReady()
    {
        if (u is not { IsRealized: true } model)
            return;
        HeroManagedUnitController.PutOnScreenLayer(model);
        if (m_SelectEffect.Alive() && !m_SerchPivot)
            PlaceEffect(model, m_SelectEffect);
        if (sQAnimatorStarter.Alive())
            sQAnimatorStarter.Play(sQAnimatorStarter.OnEnableState);
        Act(Object.ActiveInHierarchy ? ShownState : RestingState);
    }

    void PlaceEffect(ZManagedUnitGameObject model, SceneObject template)
    {
        m_SerchPivot = true;
        var pivot = model.FindPivot("Pivot_Bottom");
        var effect = pivot.Alive() ? template.Instantiate(pivot.Object) : template.Instantiate();
        m_SelectEffect = effect;
        effect.SetActive(Object.ActiveInHierarchy && (!hsc.Alive() || !hsc._HideEffect));
        if (Object.ActiveInHierarchy)
            hsc.OrNull()?.CURRENT_SELECT_EFFECT = m_SelectEffect;
    }

    /// <summary>Shows the skill as the fight does, with its effects. Until its end the hero faces the camera and can't
    /// be turned.</summary>
    public void Perform(rk.HeroSkill skill)
    {
        if (u is not { IsRealized: true } || !heroUnitRoot.Alive())
            return;
        var turning = heroUnitRoot.GetComponent<SwipeRotateController>();
        turning.OrNull()?.RecoverySwipe();
        KBattleScript.SetSimulObject2(heroUnitRoot.Transform, u, skill.HERO_IDX, skill.SKILL_IDX);
        MoveCamera(SkillView);
        performance?.Stop();
        performance = StartRoutine(AwaitEnd());

        IEnumerator AwaitEnd()
        {
            while (!KBattleScript.IsSimulateEnd())
                yield return null;
            MoveCamera(View);
            turning.OrNull()?.EnableSwipe();
        }
    }

    void MoveCamera(Transform? to)
    {
        if (to.Alive())
            hsc.OrNull()?.DoSkillUnitCamera(to.LocalPosition, to.LocalEuler);
    }

    void Act(string state)
    {
        if (state.Length == 0 || u is not { IsRealized: true } model)
            return;
        model.SetAnimFloat(MotiveConst.ANIM_FLOAT_BATTLE_MODE, Object.ActiveInHierarchy ? 1 : 0, 0);
        model.SetAnimState(Animator.StringToHash(state));
    }
}
