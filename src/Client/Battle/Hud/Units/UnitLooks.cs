namespace Larkfield;

/// <summary>Sets the sprite on this object to the portrait of the unit's job.</summary>
public class XUIHeroPortraitSet : XUIHeroElement
{
    public override void OnSetHero(ZUnitObject x)
    {
        if (x.jobConfigSet is { } job)
            GetComponent<Sprite>().OrNull()?.spriteName = job.SPRITE_NAME ?? "";
    }
}

[UnusedHere]
public class XUIHeroSpriteSet : XUIHeroPortraitSet;

/// <summary>Shows a field or property of the unit's info record, as a label's text or as the name of a
/// sprite.</summary>
[UnusedHere]
public class XUIHeroPropertySet : XUIHeroElement
{
    public string propertyName = "SPRITE_NAME";

    IFieldOrPropertyXX? pp;

    public override void OnSetHero(ZUnitObject x)
    {
        pp ??= ReflectionUtil.GetFieldOrProperty(typeof(vq.VMsgUnitInfo), propertyName);
        if (pp != null)
            VLUtil.GetStringSetComponent(this).SetStringValue(pp.GetValue(x.x)?.ToString() ?? "");
    }
}

/// <summary>Passes the unit's row of the hero table to the data mapper on this object.</summary>
[UnusedHere]
public class XUIHeroDataMapper : XUIHeroElement
{
    public override void OnSetHero(ZUnitObject x)
    {
        if (MainDataProvider.getHeroProvider()?.getInfo(x.x.HERO_IDX) is { } hero)
            GetComponent<DataMapper>().OrNull()?.setData(hero);
    }
}

/// <summary>Shows the emblem of the unit's guild over its head, or hides if there is none. Uses an `AtlasRenderer` in
/// the 3D field and a `Sprite` in the HUD.</summary>
public class XUIHeroGuildEmblem : XUIHeroElement
{
    /// <summary>The emblem's frame, hidden when there is no emblem.</summary>
    public SceneObject? Frame;

    ZUnitObject? unit;

    public override void OnSetHero(ZUnitObject x)
    {
        Clear();
        unit = x;
        x.AddGuildChanged(Redraw);
        del += () =>
        {
            x.RemoveGuildChanged(Redraw);
            unit = null;
        };
        Redraw();
    }

    public void Redraw()
    {
        var (quad, sprite) = (GetComponent<AtlasRenderer>(), GetComponent<Sprite>());
        if (unit == null || !quad.Alive() && !sprite.Alive())
            return;
        var emblem = MainDataProvider.getEmblemProvider()?.getInfo(unit.x.GuildEmblem);
        Show(Frame, emblem != null);
        Object.SetActive(emblem != null);
        if (emblem != null)
            Draw((emblem.SPRITE ?? "").Split(',')[0]);
        Object.Parent.OrNull()?.GetComponent<AlignPosition>().OrNull()?.Reposition();

        void Draw(string name)
        {
            if (sprite.Alive())
                sprite.spriteName = name;
            if (!quad.Alive())
                return;
            quad.spriteName = name;
            quad.ReDraw();
        }
    }
}

/// <summary>Passes the unit on to another object of the HUD, which then shows it.</summary>
public class XUIHeroDelegate : XUIHeroElement
{
    public string shorcutName = "";

    /// <summary>Whether the HUD object `shorcutName` shows only the player's own units, not those of other
    /// players.</summary>
    public bool checkPlayerId = true;

    public override void OnSetHero(ZUnitObject x)
    {
        if (shorcutName == "" || x.testXB is not { } scene || checkPlayerId && x.playerId != scene.playerId)
            return;
        del = () => scene.GetShortCut(shorcutName).OrNull()?.Object.SetActive(false);
        if (scene.GetShortCut(shorcutName).OrNull() is not { } place)
            return;
        place.Object.SetActive(true);
        SetBelow(place.Object, x);
    }
}

/// <summary>Shows the mark that belongs to the unit's HUNT_RANK. Reads the rank only once, when the unit is
/// set.</summary>
[UnusedHere]
public class XUISetHuntRewardMark : XUIHeroElement
{
    /// <summary>One mark for each hunt rank. Only the mark of the unit's rank is visible.</summary>
    public SceneObject?[]? huntMarks;

    int rank;

    protected override void OnCreated() => SetDisplay(rank);

    public override void OnSetHero(ZUnitObject x) => SetDisplay(x.x.HUNT_RANK);

    public void SetDisplay(int markRank)
    {
        rank = markRank;
        for (var i = 0; i < huntMarks?.Length; i++)
            Show(huntMarks[i], markRank == i + 1);
    }
}

/// <summary>Shows its object while the unit's first ultimate skill is ready.</summary>
[UnusedHere]
public class XUIHeroUltimateCheck : XUIHeroElement, IUpdateAtFrame
{
    ZSkillInfo? sk;

    public override void OnSetHero(ZUnitObject? x)
    {
        Clear();
        if (x?.skills?.Values.FirstOrDefault(skill => skill.cinfo?.ULTIMATE == true) is not { } ultimate)
        {
            Object.SetActive(false);
            return;
        }
        sk = ultimate;
        ultimate.testXB.RegisterUpdateFrame(this);
        del += () =>
        {
            ultimate.testXB.UnregisterUpdateFrame(this);
            sk = null;
        };
    }

    public bool UpdateFrame()
    {
        if (sk == null || !this.Alive())
            return false;
        Object.SetActive(sk.willBeActivatableTime <= Clock.GameTime && !sk.disabled);
        return true;
    }
}
