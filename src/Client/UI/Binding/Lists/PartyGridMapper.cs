/*
 * Turns a party list into grid children in a fixed order: head children, one slot per member, tail
 * children, then the invitation button. setData drives it all: it binds a new slot for each member
 * through AddMember, then rebuilds finalList, which ShowInvitation completes before the grid
 * receives it. The member slots live in drawed_list, whose count also decides whether the button
 * appears.
 */
using System.Collections;

namespace Larkfield;

/// <summary>Shows the members of a party, and an invitation button while there is room for more. The prefab of each
/// slot depends on the member's hero.</summary>
[UnusedHere]
public class PartyGridMapper : GridMapper
{
    const int MembersAtMost = 4;

    public Transform?[]? headChildren, tailChildren;

    /// <summary>The prefab for each hero's slot. Heroes without one of their own use the first.</summary>
    public KeyUnitTemplateItem[]? templates;
    public SceneObject? inviteButton;
    [State] public SceneObject? invBtn;
    /// <summary>
    /// Filled on the first lookup and then kept, so later changes to `templates` don't reach it.
    /// </summary>
    Dictionary<string, XUIHero?>? templateTable;
    readonly List<Transform> finalList = [];

    public override void setData(IEnumerable? list, bool add)
    {
        InitGrid();
        if (!grid.Alive())
        {
            Log.Error("No Grid");
            return;
        }
        useManualPosition = true;
        drawed_list ??= new(5);
        if (!add)
        {
            // A null list without `add` thus still removes the old slots.
            foreach (var slot in drawed_list)
                slot.Object.Destroy();
            drawed_list.Clear();
        }
        foreach (var member in list?.OfType<rk.PartyUserInfo>() ?? [])
            AddMember(member);
        // Rebuilt even when adding, because drawed_list still holds the earlier slots.
        finalList.Clear();
        finalList.AddRange(Present(headChildren));
        finalList.AddRange(drawed_list.Select(slot => slot.Transform));
        finalList.AddRange(Present(tailChildren));
        ShowInvitation();
        grid.SetCustomSortedList(finalList);
        RepositionAndResetPosition(false);
    }

    static IEnumerable<Transform> Present(Transform?[]? children) => (children ?? []).OfType<Transform>().Where(c => c.Alive());

    void AddMember(rk.PartyUserInfo member)
    {
        // A member with no usable template gets no slot and so doesn't count towards
        // MembersAtMost.
        if (FindTemplate(member.LEADER_HERO?.HERO_IMG_SPRITE ?? "") is not { } template)
            return;
        // Created inactive, so that the slot is bound to its member before it is shown.
        var slot = template.Object.Instantiate(grid!.Object, active: false);
        if (slot.GetComponent<DataMapper>() is not { } mapper)
        {
            slot.Destroy();
            return;
        }
        mapper.setData(member);
        drawed_list!.Add(mapper);
        slot.SetActive(true);
    }

    XUIHero? FindTemplate(string key)
    {
        if (templateTable == null)
        {
            templateTable = new(StringComparer.Ordinal);
            // If a key occurs twice, the last row wins.
            foreach (var row in templates ?? [])
                templateTable[row.KEY] = row.TEMPLATE;
        }
        return templateTable.GetValueOrDefault(key).OrNull()
            ?? (templates is { Length: > 0 } ? templates[0].TEMPLATE.OrNull() : null);
    }

    void ShowInvitation()
    {
        // The button is created once and reused by later calls.
        if (!invBtn.Alive() && inviteButton.Alive())
            invBtn = inviteButton.Instantiate(grid!.Object);
        if (!invBtn.Alive())
            return;
        // With 3 slots the button shows; with 4 it is hidden and left out of finalList.
        var hasRoom = drawed_list!.Count < MembersAtMost;
        invBtn.SetActive(hasRoom);
        if (hasRoom)
            finalList.Add(invBtn.Transform);
    }
}
