using System.Numerics;

namespace Larkfield;

// Shows the hero's model and pet with the equipped items, or with an item that the player is trying on.
public partial class HeroEquipController
{
    /// <summary>The pet's position beside the hero.</summary>
    public Vector3 PET_POS = new(0.245f, 0, -0.649f);

    /// <summary>The parent of the preview models. Swiping rotates it.</summary>
    public SceneObject? heroUnitRoot;
    public string unitAnimType = "battle";

    HeroManagedUnitController? HeroManagedUnit => GetComponentAbove<HeroManagedUnitController>();

    public ZManagedUnitGameObject? GetZManagedUnitGameObject() => HeroManagedUnit.OrNull()?.managedUnitGO;

    internal void AllowSwipe(bool isAllowed)
    {
        if (heroUnitRoot.OrNull()?.GetComponent<SwipeRotateController>() is not { } swipe)
            return;
        if (isAllowed)
            swipe.EnableSwipe();
        else
            swipe.DisableSwipe();
    }

    /// <summary>Shows the hero with `tempItem` tried on, or with only the equipped gear if it is null.</summary>
    public void drawTempUnit(rk.UserItem? tempItem) => drawUnit(tempItem, selEquipIdx);

    public void drawUnit(rk.UserItem? userItem, int setting_idx)
    {
        if (heroUnitRoot.OrNull() is not { ActiveInHierarchy: true } root || HeroManagedUnit is not { } models)
            return;
        if (MainDataManager.unitMgr?.MAIN_UNIT is not { } hero)
        {
            Log.Error("no unitInfo, check");
            return;
        }
        if (models.drawedUnit?.UNIT_SEQ != hero.UNIT_SEQ)
            models.Begin(hero, root);
        var gear = Items.getAllUnitEquipedItemDic(hero, setting_idx).Values.ToList();
        var weaponEffect = Items.GetWeaponEff(hero.HERO_IDX, gear);
        var drawn = Outfit(hero, gear, userItem);
        var numbers = Items.getItemArrayOnUnit(hero, drawn, weaponEffect);
        if (models.managedUnitGO is { } model)
            model.SetEquip(numbers);
        else
            models.managedUnitGO = Create("HeroUnit", hero.HERO_IDX, numbers, unitAnimType, VLObjectManagerDummy.instance_battle);
        ShowPet(models, drawn.FindLast(ui => ui.IS_PET));
        if (drawn.Find(ui => ui.Row.ITEM_TYPE == "RIDE") is { } ride)
            models.Mount(ride);
        else if (collection_controller is { IsRealRide: false })
            models.Dismount();
    }

    // Returns the gear to show, including the item that is being tried on.
    static List<rk.UserItem> Outfit(rk.UnitInfo hero, List<rk.UserItem> gear, rk.UserItem? triedOn)
    {
        var skins = Items.GetEquipSkinList().FindAll(ui => ui.Row.ITEM_TYPE != "RIDE" && ui.getHideYN(hero) != "Y");
        if (triedOn != null)
        {
            string?[] replaced = triedOn.Row.ITEM_TYPE switch
            {
                "WEAPON" or "SKIN_WEAPON" => ["WEAPON", "SKIN_WEAPON", "SKIN_BACK"],
                "BODY" or "HAND" or "LEG" => [triedOn.Row.ITEM_TYPE, "SKIN_BODY"],
                var type => [type],
            };
            gear.RemoveAll(ui => replaced.Contains(ui.Row.ITEM_TYPE));
            skins.RemoveAll(ui => replaced.Contains(ui.Row.ITEM_TYPE));
            (triedOn.IS_SKIN ? skins : gear).Add(triedOn);
        }
        return Items.getDrawEquipList(ItemDataManager.WithDefaults(hero.HERO_IDX, gear), skins, hero);
    }

    void ShowPet(HeroManagedUnitController models, rk.UserItem? pet)
    {
        if (pet?.ITEM_SEQ == models.CurrentPet?.ITEM_SEQ)
            return;
        models.managedPetUnitGO?.Destroy();
        models.CurrentPet = pet;
        models.managedPetUnitGO = pet == null
            ? null : Create("PetUnit", pet.Row.USE_IDX, null, UnitAnimLoader.TOWN, VLObjectManagerDummy.instance);
        models.managedPetUnitGO?.SetPosition3(PET_POS);
    }

    ZManagedUnitGameObject Create(string name, int model, int[]? equips, string animations, IVLObjectMaanger manager)
    {
        var display = ZManagedUnitGameObject.CreateUnitDisplay22(true, name, model, equips, heroUnitRoot!.Transform, animations,
            manager, default, true);
        HeroManagedUnitController.PutOnScreenLayer(display);
        return display;
    }
}
