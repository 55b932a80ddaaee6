using System.Collections;

namespace Larkfield;

/// <summary>One of the heroes that a new player can choose. Activating the object selects the hero: it stands up, and
/// the panel shows its description and skills.</summary>
public class InitHeroController : Component
{
    /// <summary>The hero's index in the player's list of heroes, despite the name.</summary>
    public int HERO_IDX;

    /// <summary>The name of the hero's model, such as "DODAM". The table GUID contains its id.</summary>
    public string MODEL_KEY = "";
    public SceneObject? heroUnitRoot;
    public string unitAnimType = "battle";
    public HeroSelectController? hsc;

    /// <summary>The ring of light below the selected hero. This is a template until the hero's model is loaded, and
    /// then the model's own copy.</summary>
    public SceneObject? m_SelectEffect;
    public VLAnimatorStarter? sQAnimatorStarter;

    /// <summary>The panel that describes the hero, and its two pages with the hero's stats and skills.</summary>
    public SceneObject? infoGO, StatLayer, SkillLayer;
    public Typewriter? typeWriterEffect;

    /// <summary>The names of the animation states for the selected hero and for the others.</summary>
    public string ShownState = "", RestingState = "";

    /// <summary>The camera's position for this hero, and a second one for skills that need more space.</summary>
    public Transform? View, SkillView;

    /// <summary>The name plate above the hero.</summary>
    public OverWorld? Plate;

    [State] public ZManagedUnitGameObject? u;
    [State] public rk.UnitInfo? unitInfo;
    bool m_SerchPivot;

    // The running coroutine that waits for the end of the current skill.
    Routine? performance;

    public rk.UnitInfo? getUnitInfo() => unitInfo;
    public ZManagedUnitGameObject? GetZManagedUnitGameObject() => u;

    /// <summary>Returns the hero's record, or null if the player doesn't have this hero.</summary>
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

    /// <summary>Dresses the hero in equipment of a grade. An empty string restores the hero's own equipment.</summary>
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

    /// <summary>Performs the skill with the effects that it has in battle. Until it ends, the hero faces the camera and
    /// can't be rotated.</summary>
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
