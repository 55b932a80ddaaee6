using System.Numerics;

namespace Larkfield.Engine;

/// <summary>A drop-down list. A tap opens it. The next tap selects an entry or closes it.</summary>
public sealed class PopupList : Control
{
    const int RowsInView = 8;

    public List<string> items = [];

    /// <summary>The label that shows the chosen entry.</summary>
    public Label? label;

    /// <summary>The sprites for the list's background and for the highlighted entry. They come from `atlas`, or from
    /// the default atlas if it is null.</summary>
    public string backgroundSprite = "", highlightSprite = "";
    public Atlas? atlas;
    public Vector4 backgroundColor = Vector4.One, highlightColor = Vector4.One, textColor = Vector4.One;
    public int rowHeight = 40, fontSize = 18;
    public EventList onChange = new();

    [Kept] int chosen = -1;
    SceneObject? list, touched;

    /// <summary>The list whose events are currently being raised.</summary>
    public static PopupList? Current { get; private set; }
    public bool IsOpen => list.Alive();

    /// <summary>The index of the selected entry in this drop-down list, or -1 if none is selected.</summary>
    public int selection
    {
        get => chosen < items.Count ? chosen : -1;
        set => Choose(value);
    }

    public string value
    {
        get => selection < 0 ? "" : items[selection];
        set => Choose(items.IndexOf(value));
    }

    public void AddItem(string item)
    {
        items.Add(item);
        Show();
    }

    public void Clear()
    {
        items.Clear();
        chosen = -1;
        Close();
        Show();
    }

    public void Choose(int index, bool notify = true)
    {
        var changed = selection != index;
        chosen = index;
        Show();
        if (!changed || !notify)
            return;
        var before = Current;
        Current = this;
        onChange.Run();
        Current = before;
    }

    void Show()
    {
        if (label.Alive())
            label.text = value;
    }

    protected override void OnEnabled() => Show();
    protected override void OnDisabled() => Close();

    void OnClick()
    {
        if (IsOpen)
            Close();
        else if (items.Count > 0 && IsActiveAndEnabled)
            Open();
    }

    /// <summary>Closes the list when the player touches another object.</summary>
    protected override void OnUpdate()
    {
        if (!IsOpen || ReferenceEquals(Pointers.Selected, touched))
            return;
        touched = Pointers.Selected;
        for (var at = touched; at.Alive(); at = at.Parent)
            if (ReferenceEquals(at, Object))
                return;
        Close();
    }

    public void Close()
    {
        if (list.Alive())
            list.Destroy();
        list = null;
    }

    void Open()
    {
        var own = Object.GetComponent<Widget>() is { } widget ? widget.LocalBounds : default;
        var (width, height) = (own.Size.X, rowHeight * Math.Min(items.Count, RowsInView));
        var around = Panel.Above(Object);
        touched = Pointers.Selected;
        list = new SceneObject("List", Object, active: false);
        var panel = list.AddComponent<Panel>();
        (panel.depth, panel.sortingLayer) = (around.depth + 100, around.sortingLayer);
        panel.clipping = Clipping.Hard;
        panel.SetSize(width, height);
        var view = list.AddComponent<ScrollView>();
        list.AddComponent<BoxCollider>();
        list.Transform.LocalPosition = new(own.Center.X,
            HasRoomBelow(own, height) ? own.Min.Y - height / 2f : own.Max.Y + height / 2f, 0);
        AddSprite(new SceneObject("Background", list), backgroundSprite, backgroundColor,
            new(width, items.Count * rowHeight)).Transform.LocalPosition = new(0,
                (height - items.Count * rowHeight) / 2f, 0);
        for (var i = 0; i < items.Count; i++)
            AddRow(i, new(width, rowHeight), (height - rowHeight) / 2f - i * rowHeight);
        list.SetActive(true);
        if (selection >= RowsInView)
        {
            view.MoveRelative(new(0, (selection + 1) * rowHeight - height, 0));
            view.RestrictWithinBounds(instant: true);
        }
    }

    bool HasRoomBelow(in Bounds own, float height)
        => EventCamera.ToPixels(Transform.ToWorld(own.Min - new Vector3(0, height, 0)), Object.Layer).Y >= 0;

    Sprite AddSprite(SceneObject o, string name, Vector4 color, Vector2 size)
    {
        var sprite = o.AddComponent<Sprite>();
        (sprite.atlas, sprite.spriteName, sprite.color) = (atlas, name, color);
        sprite.SetSize(size.X, size.Y);
        return sprite;
    }

    void AddRow(int index, Vector2 size, float y)
    {
        var row = new SceneObject("Row" + index, list);
        row.Transform.LocalPosition = new(0, y, 0);
        row.AddComponent<Widget>().SetSize(size.X, size.Y);
        var highlight = AddSprite(new SceneObject("Highlight", row), highlightSprite, highlightColor, size);
        highlight.alpha = 0;
        var trigger = row.AddComponent<EventTrigger>();
        trigger.onClick.Add(() =>
        {
            Close();
            Choose(index);
        });
        trigger.onHoverOver.Add(() => highlight.alpha = highlightColor.W);
        trigger.onHoverOut.Add(() => highlight.alpha = 0);
        var text = new SceneObject("Text", row).AddComponent<Label>();
        (text.text, text.fontSize, text.color, text.overflow, text.markup) =
            (items[index], fontSize, textColor, Overflow.Ellipsis, false);
        text.alignment = WeftText.Alignment.Left;
        text.SetSize(size.X - 32, fontSize);
    }
}
