namespace Larkfield;

// Overlays that fade the screen. The last event of their animation continues the scene.
public partial class QuestDialogueController
{
    // When a new fade overlay replaces an old one, both are visible for this many seconds.
    const float Overlap = 0.001f;

    [State] public SceneObject? fadeInAnimObj, fadeOutAnimObj, fadeInOutAnimObj;

    public void FadeIn(FadeInController fade) => FadeIn("QuestSceneFadeIn");
    public void FadeInWhite(FadeInController fade) => FadeIn("QuestSceneFadeIn_White");
    public void FadeIn_CUI(FadeInController fade) => FadeIn("QuestSceneFadeIn_CUI");
    public void FadeInWhite_CUI(FadeInController fade) => FadeIn("QuestSceneFadeIn_White_CUI");
    public void FadeOut(FadeOutController fade) => FadeOut("QuestSceneFadeOut");
    public void FadeOutWhite(FadeOutController fade) => FadeOut("QuestSceneFadeOut_White");
    public void FadeOut_CUI(FadeOutController fade) => FadeOut("QuestSceneFadeOut_CUI");
    public void FadeOutWhite_CUI(FadeOutController fade) => FadeOut("QuestSceneFadeOut_White_CUI");
    public void FadeInOut(FadeInOutController fade) => FadeInOut("QuestSceneFadeInOut");
    public void FadeInOutWhite(FadeInOutController fade) => FadeInOut("QuestSceneFadeInOut_White");
    public void FadeInOut_CUI(FadeInOutController fade) => FadeInOut("QuestSceneFadeInOut_WhiteCUI");
    public void FadeInOutWhite_CUI(FadeInOutController fade) => FadeInOut("QuestSceneFadeInOut_White_CUI");

    void FadeIn(string template)
    {
        DestroyFadeObjs();
        fadeInAnimObj = SceneFades.Make(template, this, NextScene);
    }

    void FadeOut(string template)
    {
        fadeOutAnimObj.Destroy();
        fadeOutAnimObj = SceneFades.Make(template, this, NextScene);
        VLUtil.Invoke2(this, DestroyFadeObjs2, Overlap, "");
    }

    void FadeInOut(string template)
    {
        DestroyFadeObjs();
        fadeInOutAnimObj = SceneFades.Make(template, this, NextScene);
    }

    public void FadeInEnd() => NextScene();

    public void FadeOutEnd()
    {
        DestroyFadeObjs();
        NextScene();
    }

    public void FadeInOutEnd() => FadeOutEnd();

    void DestroyFadeObjs()
    {
        DestroyFadeObjs2();
        fadeOutAnimObj.Destroy();
        fadeInOutAnimObj.Destroy();
        fadeOutAnimObj = fadeInOutAnimObj = null;
    }

    void DestroyFadeObjs2()
    {
        fadeInAnimObj.Destroy();
        fadeInAnimObj = null;
    }
}

static class SceneFades
{
    /// <summary>Creates an overlay. If its template is missing, logs an error and calls `goOn`, so that the scene
    /// continues without it.</summary>
    public static SceneObject? Make(string template, Component scene, Action goOn)
    {
        var overlay = VLAssetManager.InstantiateToParentZeroPos<SceneObject>(VLAssetManager.QUEST_SCENE, template,
            scene.Transform, true);
        if (overlay.Alive())
            return overlay;
        Log.Error("NO SCENE Prefab : " + template);
        goOn();
        return null;
    }
}
