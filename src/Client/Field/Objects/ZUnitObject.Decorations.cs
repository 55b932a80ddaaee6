namespace Larkfield;

// Attachments of a unit's model: name plate, focus ring, HP bar and minimap marker. Their templates are in the field's
// camera configuration; a missing template is skipped.
public partial class ZUnitObject
{
    SceneObject? namePlate;

    bool IsOwn => playerId == testXB.playerId;
    bool IsAlly => x.CampIndex == testXB.campIndex;

    void Decorate(CBattleCameraConfigPreset config)
    {
        var camp = config.CAMP_SETTINGS?.ElementAtOrDefault((int)(x.CampIndex % 10) - 1);
        SetMiniMapMarker();
        if (mgoUnit.FindPivot("Pivot_Top") is { } top)
            namePlate = PlaceCopy(ChooseNamePlate(config, camp), top);
        ShowNamePlate();
        if (playerId != 0 && camp != null)
            Attach(IsAlly ? camp.ALLY_FOCUS : camp.ENEMY_FOCUS);
        else if (IsOwn)
            Attach(config.MY_MARKS);
        Attach(ChooseHpBar(config, camp));
    }

    // Shows the name plate. The player's own is hidden during a fight, so that it doesn't cover the view.
    void ShowNamePlate() => namePlate.OrNull()?.SetActive(!(IsOwn && x.BattleMode));

    SceneObject? ChooseNamePlate(CBattleCameraConfigPreset config, CombatTeamSetting? camp)
    {
        var isShown = _isNpc ? config.SHOW_NPC_NAME
            : IsOwn ? config.SHOW_MY_NAME
            : playerId != 0 ? config.SHOW_OTHER_USER_NAME
            : config.SHOW_MOB_NAME;
        if (!isShown)
            return null;
        if ((IsAlly ? camp?.ALLY_NAME : camp?.ENEMY_NAME).OrNull() is { } plate)
            return plate;
        if (_isNpc)
            return config.USER_NAME_NPC;
        if (!IsAlly)
            return config.USER_NAME_ENEMY;
        return IsOwn || testXB.playerId != 0 ? config.USER_NAME_ALLY : null;
    }

    SceneObject? ChooseHpBar(CBattleCameraConfigPreset config, CombatTeamSetting? camp)
    {
        if (IsAlly)
            return (camp?.ALLY_HPBAR).OrNull() ?? config.HPBAR_ME;
        return _isNpc ? null : (camp?.ENEMY_HPBAR).OrNull() ?? config.HPBAR_ENEMY;
    }

    /// <summary>Recreates the minimap marker. Call it after a change of the unit's or the player's party or
    /// guild.</summary>
    public void SetMiniMapMarker()
    {
        var node = mgoUnit.rtRotation;
        if (!node.Alive() || testXB.fieldSetting is not { } field)
            return;
        foreach (var old in node.Object.GetComponentsBelow<MiniMapResizer>(includeInactive: true))
            old.Object.Destroy();
        PlaceCopy(ChooseMiniMapMarker(field.cameraConfig), node);
    }

    SceneObject? ChooseMiniMapMarker(CBattleCameraConfigPreset config)
    {
        if (jobConfigSet.NO_MARKER)
            return null;
        var stageType = KBattleScript.CurrentStageType;
        var isMonster = x.MOB_IDX > 0;
        if (jobConfigSet is { MINI_MAP_MARKER_ALLY: not 0 and var ally, MINI_MAP_MARKER_ENEMY: not 0 and var enemy })
        {
            var isEnemy = x.CampIndex != 0 && !IsAlly && (stageType != "RVR" || isMonster || _isNpc);
            return KBattleScript.GetTemplate(isEnemy ? enemy : ally);
        }
        if (_isNpc)
            return config.MiniMapNpcArrow;
        if (IsOwn)
            return config.MiniMapMyArrow;
        if (!IsAlly)
            return isMonster || stageType is not ("RVR" or "CLASH_ROYAL") ? config.MiniMapMobArrow : null;
        if (x.PARTY_ID > 0 && x.PARTY_ID == testXB.partyId)
            return config.MiniMapPartyArrow;
        return x.GuildSeq > 0 && x.GuildSeq == testXB.guildSeq ? config.MiniMapGuildArrow : null;
    }

    // Creates a copy of the template under `parent`. Unlike `Attach`, the copy stays visible while the model is hidden.
    SceneObject? PlaceCopy(SceneObject? template, Transform parent)
    {
        if (!template.Alive())
            return null;
        var copy = template.Instantiate(parent.Object);
        foreach (var element in copy.GetComponentsBelow<XUIHeroElement>(true))
            element.OnSetHero(this);
        return copy;
    }

    // Adds an attachment that is shown and hidden together with the unit's model. Outlines leave it out, because the rings on the
    // ground are hard to see with one.
    void Attach(SceneObject? template)
    {
        if (!template.Alive())
            return;
        var attachment = Insert3At(testXB.broot, "", new NormalBattlePrefabMgr(template, false), asChild: true);
        attachment.SetUnit(this);
        attachment.SetOnCreate(copy
            => copy.GetComponentsBelow<ModelRenderer>(includeInactive: true).ForEach(part => part.hidesOutline = true));
    }
}
