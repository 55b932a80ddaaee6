using RC;

namespace Larkfield;

// Lists the titles that a hero can wear, and changes the hero's title. The callbacks also run if the server refuses the
// change.
public partial class UnitDataManager
{
    const int NoTitle = 0;

    // The title that the player has requested and the server hasn't confirmed yet. Null if there is none.
    int? openTitle;

    public List<rk.Title> getUserTitleList()
        => [.. (MainDataProvider.getTitleProvider()?.getUserTitleList() ?? []).OrderBy(title => title.TITLE_NAME)];

    /// <summary>Returns all titles; those that the player owns come first.</summary>
    public List<rk.Title> getAllTitleList() => [.. (MainDataProvider.getTitleProvider()?.list ?? [])
        .OrderBy(title => title.SORT_VALUE).ThenBy(title => title.TITLE_NAME)];

    public void setUnitTitle(int title_idx, Action? cb)
        => ChangeTitle(title_idx, done => unit.set_unit_title(Server, title_idx, (reply, _) => done(reply.ret)), cb);

    public void relieveUnitTitle(Action? cb)
        => ChangeTitle(NoTitle, done => unit.relieve_unit_title(Server, (reply, _) => done(reply.ret)), cb);

    // Sends a request to change the title. Ignores a request for the current title, or for one that is already
    // requested.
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
