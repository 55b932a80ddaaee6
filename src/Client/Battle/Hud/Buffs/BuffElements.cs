namespace Larkfield;

/// <summary>Base class of the widgets that make up a buff's icon.</summary>
public abstract class XUIBuffElement : XUI
{
    public abstract void OnBuffSet(ZUnitObject x, ushort statNo, int statIdx);
}

/// <summary>Lets the `DataMapper` on this object display the buff's description.</summary>
public class XUIBuffInfo : XUIBuffElement
{
    public override void OnBuffSet(ZUnitObject x, ushort statNo, int statIdx)
    {
        if (MainDataProvider.getBuffDescProvider()?.getByStatIdx(statIdx) is { } row)
            GetComponent<DataMapper>().OrNull()?.setData(row);
    }
}

/// <summary>An element that shows, each frame, how long a timed buff has left.</summary>
public abstract class XUITimedBuffElement : XUIBuffElement
{
    /// <summary>A buff with more than this many seconds left counts as permanent.</summary>
    protected const double Permanent = 86_400;

    ZUnitObject? x;
    ushort statNo;

    protected abstract void Redraw(double left, double whole);

    public override void OnBuffSet(ZUnitObject x, ushort statNo, int statIdx) => (this.x, this.statNo) = (x, statNo);

    protected override void OnUpdate()
    {
        if (x?.expiresTags?.TryGetValue(statNo, out var tag) == true)
            Redraw(tag.expireAt - Clock.GameTime, tag.expireAt - tag.startAt);
    }

    public override void Clear() => x = null;
}

/// <summary>Shows the share of the buff's time that is left, in the bar on this object.</summary>
public class XUIBuffRemainTime : XUITimedBuffElement
{
    protected override void Redraw(double left, double whole)
        => ShowShare(left > Permanent || whole <= 0 ? 1 : (float)(left / whole));
}

/// <summary>Shows the seconds that the buff has left, in the label on this object.</summary>
public class XUIBuffRemainTimeLabel : XUITimedBuffElement
{
    protected override void Redraw(double left, double whole) => ShowText(left > Permanent ? "" : left.ToString("0.00"));
}

/// <summary>Shows the number of a buff's stacks in the label on this object.</summary>
public class XUIBuffStackCount : XUIBuffElement
{
    /// <summary>Whether to show no number while the buff has only one stack.</summary>
    public bool hideSingle;

    public override void OnBuffSet(ZUnitObject x, ushort statNo, int statIdx)
    {
        Clear();
        x.AddStatChangeEvent(OnStat);
        del += () => x.RemoveStatChangeEvent(OnStat);
        if (x.zValuesByNo.TryGetValue(statNo, out var value))
            OnStat(statNo, value.milliValue);

        void OnStat(ushort changed, long milliValue)
        {
            if (changed == statNo)
                ShowText(hideSingle && milliValue / 1000 == 1 ? "" : (milliValue / 1000).ToString());
        }
    }
}

/// <summary>Displays nothing: it only logs an error when it gets a buff. Layouts can name it.</summary>
[UnusedHere]
public class XUIBuffSPrite : XUIBuffElement
{
    public SceneObject? DescLayer;

    public override void OnBuffSet(ZUnitObject x, ushort statNo, int statIdx) => Log.Error("xui buff sprite???");
}
