namespace Larkfield;

/// <summary>The effects of a cut scene. They are created hidden at their anchors; events of the clip show
/// them.</summary>
[UnusedHere]
public class SceneAniEffect : Component
{
    const string BundleName = "prefab_cutscene";

    [LayoutData]
    public class SCENEANIEFFECT
    {
        public Transform?[] positionDumy = [];

        /// <summary>The effect's template. Only its name is used: the copies come from the asset bundle of the cut
        /// scenes.</summary>
        public SceneObject? effectPfb;
    }

    public SCENEANIEFFECT[] m_SceneAniEffect = [];

    // The created effects: for each element of `m_SceneAniEffect` an array with one effect per position. Null where an
    // effect couldn't be created.
    SceneObject?[][] m_Effects = [];

    public void SceneEffect(int iNum)
    {
        foreach (var effect in m_Effects.ElementAtOrDefault(iNum) ?? [])
            effect.OrNull()?.SetActive(true);
    }

    protected override void OnCreated() => m_Effects = Array.ConvertAll(m_SceneAniEffect,
        entry => Array.ConvertAll(entry.positionDumy, anchor => MakeHidden(entry.effectPfb, anchor)));

    static SceneObject? MakeHidden(SceneObject? template, Transform? anchor)
    {
        SceneObject? effect = null;
        if (template.Alive() && anchor.Alive())
            Guard.Run(() => effect =
                VLAssetManager.InstantiateToParentZeroPos<SceneObject>(BundleName, template.Name, anchor, false));
        effect.OrNull()?.Transform.LocalEuler = default;
        return effect;
    }
}
