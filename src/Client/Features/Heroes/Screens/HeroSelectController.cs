namespace Larkfield;

/// <summary>The screen where a new player chooses the first hero. The account has no main hero until the server has
/// accepted the choice.</summary>
public class HeroSelectController : HeroCameraScreen
{
    /// <summary>The heroes to choose from. Only the currently shown one is active.</summary>
    public InitHeroController[] heroes = [];

    /// <summary>The faces and names of the heroes. Those of the shown hero are highlighted.</summary>
    public SceneObject?[] DimmedFace = [], DimmedName = [];

    /// <summary>The panel that displays the shown hero's data.</summary>
    public DataMapper? targetDM;

    /// <summary>Whether the ring of light around the hero is hidden.</summary>
    [State] public bool _HideEffect;

    /// <summary>The index in `heroes` of the shown hero.</summary>
    [State] public int currIdx;

    // The grade of the equipment that the previewed heroes wear, if the player has chosen one.
    string? gradeOnShow;

    public List<float> PREVIOUS_TAB_STAT_INFO { get; set; } = [];
    public SceneObject? CURRENT_SELECT_EFFECT { get; set; }

    protected override void OnStarted()
    {
        LoadingIndicatorController.s_instance.OrNull()?.Hidden();
        foreach (var hero in heroes)
            hero.setUnit(hero.FindHero());
        Choose(0);
    }

    /// <summary>Shows one of the heroes. `of` is the hero's object, or a button with the same name as the
    /// hero.</summary>
    public void Choose(SceneObject of)
    {
        var at = Array.FindIndex(heroes, hero => ReferenceEquals(hero.Object, of) || hero.Name == of.Name);
        if (at >= 0)
            Choose(at);
    }

    void Choose(int at)
    {
        currIdx = at;
        for (var i = 0; i < heroes.Length; i++)
            if (i != at)
                heroes[i].Object.SetActive(false);
        heroes.ElementAtOrDefault(at).OrNull()?.Object.SetActive(true);
        if (gradeOnShow != null)
            setClothes(gradeOnShow);
        if (at < DimmedFace.Length)
            SetDimmedFace(DimmedFace[at]);
        if (at < DimmedName.Length)
            SetDimmedName(DimmedName[at]);
    }

    public void SetDimmedFace(SceneObject? NoDimmed)
    {
        foreach (var face in DimmedFace)
            face.OrNull()?.SetActive(ReferenceEquals(face, NoDimmed));
    }

    public void SetDimmedName(SceneObject? NoDimmed)
    {
        foreach (var name in DimmedName)
            name.OrNull()?.GetComponent<Widget>().OrNull()?.alpha = ReferenceEquals(name, NoDimmed) ? 1 : 0.5f;
    }

    public void HideSelectEffect()
    {
        CURRENT_SELECT_EFFECT.OrNull()?.SetActive(false);
        _HideEffect = true;
    }

    public void ShowSelectEffect() => _HideEffect = false;

    // --- Buttons that show the heroes in equipment of a certain grade

    public void setNo() => setClothes("");
    public void setCommon() => setClothes("COMMON");
    public void setUnCommon() => setClothes("UNCOMMON");
    public void setRare() => setClothes("RARE");
    public void setEpic() => setClothes("EPIC");
    public void setLegend() => setClothes("LEGENDARY");
    public void setMythic() => setClothes("MYTHIC");

    public void setClothes(string grade)
    {
        gradeOnShow = grade;
        if (currIdx < heroes.Length)
            heroes[currIdx].setClothes(grade);
    }

    // --- Confirming the chosen hero

    public void setMainUnit()
    {
        if (targetDM.OrNull()?.getData<rk.UnitInfo>() is not { } hero)
            return;
        var name = hero.HERO?.HERO_NAME_L;
        PopupManager.showConfirmPopup(L.T("영웅 선택"), rk.Texts.Fill("{0}으로 시작하시겠습니까?", name),
            () => Begin(hero), null, "NormalConfirmPopup");
    }

    // Starts the game with the hero. If the server refuses, the player stays on this screen and can choose again.
    void Begin(rk.UnitInfo hero)
    {
        MainDataManager.StartLoading(true, false);
        MainDataManager.unitMgr!.setFirstLeaderUnit(hero,
            () => MainDataManager.instance!.loadUser(() => MainDataManager.userInfoMgr!.EnterFirst(false, Release, true)), Release);

        static void Release() => MainDataManager.StartLoading(false, false);
    }

    /// <summary>Ends the quest scene in which the hero was chosen, if there is one.</summary>
    public void SelectHeroDone() => NewQuestSceneManager.UnloadQuestScene();

    public void SetStyleShopHero()
    {
        if (targetDM.OrNull()?.getData<rk.UnitInfo>() is { } hero)
            MainDataManager.itemMgr!.SELECTED_HERO_IDX_IN_STYLE_SHOP = hero.HERO_IDX;
    }
}
