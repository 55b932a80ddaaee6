using System.Numerics;

namespace Larkfield;

/// <summary>A drop-down box. It shows the selected entry and opens the list of entries when touched.</summary>
[UnusedHere]
public class VLTabSelectBox : Component
{
    public enum BoxType { Vertical, Horizontal }

    /// <summary>The object that contains the list's entries.</summary>
    public SceneObject? SelectBox_Target;
    public Label? Selected_Label;

    /// <summary>The direction in which the list opens: 1 for up or right, -1 for down or left.</summary>
    public int Box_Direction = -1;
    public BoxType Box_Type;
    public int Cell_Width, Cell_Height;

    protected override void OnStarted()
    {
        if (Object.Find("SelectedTab") is not { } first || !SelectBox_Target.Alive())
        {
            Log.Error($"{Object.Path} needs a child SelectedTab and the entries in SelectBox_Target");
            return;
        }
        var start = first.Transform.Position;
        var scale = SelectBox_Target.Transform.WorldScale * Box_Direction;
        for (var i = 0; i < SelectBox_Target.Children.Count; i++)
        {
            var entry = SelectBox_Target.Children[i];
            entry.Transform.Position = start + (Box_Type == BoxType.Vertical
                ? new Vector3(0, Cell_Height * (i + 1) * scale.Y, 0) : new(Cell_Width * (i + 1) * scale.X, 0, 0));
            entry.GetOrAddComponent<UIButtonHandler>().handler = () => Selection(entry);
        }
        Object.GetOrAddComponent<UIButtonHandler>().handler = SelectBoxClose;
        if (Selected_Label.Alive() && Selected_Label.Object.Parent.Alive())
            Selected_Label.Object.Parent.GetOrAddComponent<UIButtonHandler>().handler = SelectBoxOpen;
    }

    /// <summary>Opens the list of entries, or closes it if it is open.</summary>
    public void SelectBoxOpen() => Open(Object.GetComponent<BoxCollider>() is not { Enabled: true });

    public void SelectBoxClose() => Open(false);

    // Opens or closes the list. While it is open, the collider catches touches outside the entries.
    void Open(bool open)
    {
        if (Object.GetComponent<BoxCollider>() is { } around)
            around.Enabled = open;
        if (SelectBox_Target.Alive())
            SelectBox_Target.SetActive(open);
    }

    public void Selection(SceneObject entry)
    {
        if (Selected_Label.Alive() && entry.GetComponentBelow<Label>(includeInactive: true) is { } label)
            Selected_Label.text = label.text;
        SelectBoxClose();
    }
}
