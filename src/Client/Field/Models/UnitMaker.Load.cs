using System.Collections;

namespace Larkfield;

// Loads the skeleton, items and animations of a unit model, and bakes the meshes.
public sealed partial class UnitMaker
{
    readonly record struct UnitPartLoader(AssetAsync<UnitPartScriptableObject> loader, int itemIdx);

    /// <summary>Loads the unit model step by step. Even if that fails, marks it as loaded and runs the callbacks, so
    /// that nothing waits forever.</summary>
    public IEnumerator Load(int modelIdx, int equipModelIdx, string unitAnimType, IEnumerable<int>? equips)
    {
        if (refCount == 0)
            yield break;
        SetLoadLock();
        try
        {
            // All at once: each takes a few frames, and a screen that shows a hero would be without him for half a second.
            var items = (equips ?? []).Select(item => new UnitPartLoader(UnitAsyncLoader.LoadAsync<UnitPartScriptableObject>(
                VLAssetManager.UNIT, UnitPartScriptableObject.GetAssetName(equipModelIdx, item)), item)).ToList();
            var bones = UnitAsyncLoader.LoadAsync<UnitBoneScriptableObject>(VLAssetManager.UNIT,
                UnitBoneScriptableObject.GetAssetName(modelIdx));
            while (!bones.isDone || items.Exists(item => !item.loader.isDone))
                yield return null;
            if (bones.asset is not { } body)
                yield break;
            (bonePrefab_lod00, bonePrefab_lod01, bonePrefab_lod02) = (body.prefab, body.prefab_Lod01, body.prefab_Lod02);

            for (var steps = LoadAnimationSet(modelIdx, unitAnimType); steps.MoveNext();)
                yield return null;
            Bake(modelIdx, body, items);
        }
        finally
        {
            Complete();
        }
    }

    IEnumerator LoadAnimationSet(int modelIdx, string type)
    {
        animatorOverrideController = UnitAnimLoader.LoadAnim(modelIdx, type);
        if (animatorOverrideController.Alive() || !modelConfig.MayHaveSet(type))
            yield break;
        foreach (var name in (string[])(forceLOD01 && type == UnitAnimLoader.TOWN ? [UnitAnimLoader.SIMPLE, type] : [type]))
        {
            var set = UnitAnimLoader.Request(modelIdx, name);
            while (!set.isDone)
                yield return null;
            if (!set.asset.Alive())
                continue;
            animatorOverrideController = set.asset;
            UnitAnimLoader.Add(modelIdx, type, set.asset);
            yield break;
        }
    }

    void Bake(int modelIdx, UnitBoneScriptableObject body, List<UnitPartLoader> items)
    {
        var haveHair = body.hair != null && !hideHair;
        var high = new UnitPartBuilder(modelIdx, haveHair, QUALITY_HIGH);
        var medium = new UnitPartBuilder(modelIdx, haveHair, QUALITY_MEDIUM);
        var low = new UnitPartBuilder(modelIdx, haveHair, QUALITY_LOW);
        if (haveHair)
            Add(0, body.hair, body.hair_Lod01, body.hair_Lod02);
        if (body.tail != null && !hideTail)
            Add(0, body.tail, body.tail_Lod01, body.tail_Lod02);
        if (body.normal != null)
            Add(0, body.normal, body.normal_Lod01, body.normal_Lod02);

        foreach (var (loader, item) in items)
            foreach (var fragment in loader.asset?.partFrags ?? [])
            {
                Add(item, fragment.normal, fragment.normal_Lod01, fragment.normal_Lod02);
                if (fragment.slot.Alive())
                    (slots ??= []).Add(SlotOf(fragment, GetSkinConfig(modelIdx, item)?.SIZE ?? 1));
            }
        lod00 = (forceLOD01 ? medium : high).Bake();
        lod01 = medium.Bake();
        lod02 = low.Bake();

        void Add(int item, UnitPartConfig? finest, UnitPartConfig? middle, UnitPartConfig? coarsest)
        {
            high.AddPart(item, finest);
            medium.AddPart(item, middle);
            low.AddPart(item, coarsest);
        }
    }

    SlotInfo SlotOf(PartFrag fragment, float scale)
        => new(scale, fragment.SHORTCUT_NAME, fragment.PART_NAME.StartsWith("WEAPON", StringComparison.Ordinal),
            forceLOD01 ? fragment.slot_Lod01 : fragment.slot, fragment.slot_Lod01, fragment.slot_Lod02);

    void Complete()
    {
        loaded = true;
        if (onReadies2 is { } waiting)
        {
            onReadies2 = null;
            foreach (var callBack in waiting)
                Guard.Run(callBack);   // If the callback of one unit fails, those of the others must still run.
            waiting.Clear();
            OPool.s_lAction.Free(waiting);
        }
        ReleaseLoadLock();
    }
}
