namespace Larkfield;

// Draws the hero's model in its clothes, with its pet and its mount.
public partial class StyleShopController
{
    static readonly Dictionary<string, string[]> ReplacedBy = new()
    {
        ["WEAPON"] = ["WEAPON"], ["SKIN_WEAPON"] = ["WEAPON"], ["BODY"] = ["BODY"], ["HAND"] = ["HAND"], ["LEG"] = ["LEG"],
        ["SKIN_BODY"] = ["BODY", "LEG", "HAND"],
    };

    /// <summary>Whether the hero sits on the mount. True while the player browses mounts, and while the player is
    /// really riding.</summary>
    public bool checkDrawRide() => curItemCategory == "RIDE" || Items.SELECT_ITEM_IN_STYLE_SHOP?.Row.ITEM_TYPE == "RIDE"
        || hec.OrNull()?.collection_controller.OrNull()?.IsRealRide == true;

    public void DrawUnit_StyleShop(List<rk.UserItem>? tempEquipList)
    {
        if (hec.OrNull()?.heroUnitRoot.OrNull() is not { ActiveInHierarchy: true } || !HeroManagedUnit.Alive())
            return;
        if (unitInfo == null)
        {
            Log.Error("no unitInfo, check");
            return;
        }
        if (HeroManagedUnit.drawedUnit?.UNIT_SEQ != unitInfo.UNIT_SEQ)
            drawClear();
        var tried = (tempEquipList ?? []).FindAll(ui => ui.ITEM_IDX != 0);
        var gear = isHeroSelectScene ? ShownGear() : [.. Items.getAllUnitEquipedItemDic(unitInfo, unitInfo.EQUIP_SETTING_IDX).Values];
        var weaponEffect = isHeroSelectScene ? 0 : Items.GetWeaponEff(unitInfo.HERO_IDX, gear);
        var replaced = tried.SelectMany(ui => ReplacedBy.GetValueOrDefault(ui.Row.ITEM_TYPE ?? "") ?? []).ToHashSet();
        gear.RemoveAll(ui => replaced.Contains(ui.Row.ITEM_TYPE ?? ""));
        gear.AddRange(tried.Where(ui => !ui.IS_SKIN));
        // Includes skins that the player hides in the field, because this screen is for viewing them.
        List<rk.UserItem> drawn =
        [
            .. MainDataProvider.getItemProvider()!.setItem(ItemDataManager.WithDefaults(unitInfo.HERO_IDX, gear))
                .Where(ui => !replaced.Contains(ui.Row.ITEM_TYPE ?? "") || tried.Contains(ui)),
            .. tried.Where(ui => ui.IS_SKIN),
        ];
        var numbers = Items.getItemArrayOnUnit(unitInfo, drawn, weaponEffect);
        if (HeroManagedUnit.managedUnitGO is { } model)
            model.SetEquip(numbers);
        else
            HeroManagedUnit.managedUnitGO = Create("HeroUnit", unitInfo.HERO_IDX, numbers, VLObjectManagerDummy.instance_battle);
        ShowPet(drawn.Find(ui => ui.IS_PET));
        if (drawn.Find(ui => ui.Row.ITEM_TYPE == "RIDE") is { } ride && checkDrawRide())
            HeroManagedUnit.Mount(ride);
        else
            HeroManagedUnit.Dismount();
        ClearHeroAndRideEmotionFx(null);
        lastState = 0;
        if (HeroManagedUnit.managedUnitGO is { } shown && !shown.IsRiding())
            setIdleAnimation("Locomotion", shown);
    }

    // Returns the default equipment of the selected hero class. Used while the player chooses a first hero, who owns
    // nothing yet.
    List<rk.UserItem> ShownGear()
    {
        var rows = MainDataProvider.getPvpEquipProvider()?.GetList("HEROSELECT", unitInfo!.HERO_IDX, 0) ?? [];
        return MainDataProvider.getItemProvider()!.setItem([.. rows.Select(row => new rk.UserItem { ITEM_IDX = row.ITEM_IDX })]);
    }

    void ShowPet(rk.UserItem? pet)
    {
        var models = HeroManagedUnit!;
        if (pet?.ITEM_IDX == models.CurrentPet?.ITEM_IDX)
            return;
        models.managedPetUnitGO?.Destroy();
        models.CurrentPet = pet;
        models.managedPetUnitGO = pet == null ? null : Create("PetUnit", pet.Row.USE_IDX, null, VLObjectManagerDummy.instance);
        models.managedPetUnitGO?.SetPosition3(PET_POS);
        PetEmotionFx.OrNull()?.SetActive(false);
    }

    ZManagedUnitGameObject Create(string name, int model, int[]? equips, IVLObjectMaanger manager)
    {
        var display = ZManagedUnitGameObject.CreateUnitDisplay22(true, name, model, equips, hec!.heroUnitRoot!.Transform,
            UnitAnimLoader.TOWN, manager, default, true);
        HeroManagedUnitController.PutOnScreenLayer(display);
        return display;
    }

    public void drawClear()
    {
        if (hec.OrNull()?.heroUnitRoot.OrNull() is { ActiveInHierarchy: true } root && unitInfo != null)
            HeroManagedUnit.OrNull()?.Begin(unitInfo, root);
    }
}
