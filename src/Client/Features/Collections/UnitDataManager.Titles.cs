using RC;

namespace Larkfield;

// The titles that heroes wear. The caller loads the hero anew when the server has answered, whatever it says.
public partial class UnitDataManager
{
    /// The one that the server has been asked for and hasn't answered yet.
    int? openTitle;

    public List<rk.Title> getUserTitleList()
        => [.. (MainDataProvider.getTitleProvider()?.getUserTitleList() ?? []).OrderBy(title => title.TITLE_NAME)];

    /// Those that the player has come first.
    public List<rk.Title> getAllTitleList() => [.. (MainDataProvider.getTitleProvider()?.list ?? [])
        .OrderBy(title => title.SORT_VALUE).ThenBy(title => title.TITLE_NAME)];

    public void setUnitTitle(int title_idx, Action? cb)
    {
        if (openTitle == title_idx)   // a second click
            return;
        openTitle = title_idx;
        unit.set_unit_title(Server, title_idx, (_, _) =>
        {
            openTitle = null;
            cb?.Invoke();
        });
    }
    public void relieveUnitTitle(Action? cb) => unit.relieve_unit_title(Server, (_, _) => cb?.Invoke());
}
