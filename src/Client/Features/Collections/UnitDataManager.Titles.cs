using RC;

namespace Larkfield;

// The titles that heroes wear. The caller loads the hero anew when the server has answered, whatever it says.
public partial class UnitDataManager
{
    const int NoTitle = 0;

    // The title of the request that the server hasn't answered yet; null without one.
    int? openTitle;

    public List<rk.Title> getUserTitleList()
        => [.. (MainDataProvider.getTitleProvider()?.getUserTitleList() ?? []).OrderBy(title => title.TITLE_NAME)];

    /// <summary>All titles, those of the player first.</summary>
    public List<rk.Title> getAllTitleList() => [.. (MainDataProvider.getTitleProvider()?.list ?? [])
        .OrderBy(title => title.SORT_VALUE).ThenBy(title => title.TITLE_NAME)];

    public void setUnitTitle(int title_idx, Action? cb)
        => ChangeTitle(title_idx, done => unit.set_unit_title(Server, title_idx, (reply, _) => done(reply.ret)), cb);

    public void relieveUnitTitle(Action? cb)
        => ChangeTitle(NoTitle, done => unit.relieve_unit_title(Server, (reply, _) => done(reply.ret)), cb);

    // Asks the server for another title. A second click is ignored until the hero has been loaded anew.
    void ChangeTitle(int title, Action<Action<bool>> ask, Action? cb)
    {
        if (openTitle == title || MAIN_UNIT?.TITLE_IDX == title)
            return;
        openTitle = title;
        ask(isDone =>
        {
            openTitle = null;
            if (isDone && MAIN_UNIT is { } hero)
                hero.TITLE_IDX = title;
            cb?.Invoke();
        });
    }
}
