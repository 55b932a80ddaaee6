namespace Larkfield;

/// <summary>The effects of a cut scene: made beforehand at their anchors, and shown by events of its clip.</summary>
public class SceneAniEffect : Component
{
    const string BundleName = "prefab_cutscene";

    [LayoutData]
    public class SCENEANIEFFECT
    {
        public Transform?[] positionDumy = [];

        /// <summary>The effect's template. Only its name is used: the copies are made from the cut scenes'
        /// bundle.</summary>
        public SceneObject? effectPfb;
    }

    public SCENEANIEFFECT[] m_SceneAniEffect = [];

    // The effects that were made: for each entry, a slot for each anchor. The slot of an effect that couldn't be made
    // is empty.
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
