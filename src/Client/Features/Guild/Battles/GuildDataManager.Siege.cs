using RC;

namespace Larkfield;

// Sieges: castles with their defenders and attackers, and the guild's own bid.
public partial class GuildDataManager
{
    const int EastRegion = 1, WestRegion = 2, DefendingCamp = 1;

    readonly Dictionary<int, List<rk.GuildSiege>> dicSiege = [];
    readonly rk.GuildSiege userGuildSiege = new();
    int _selected_castle_idx;
    List<rk.GuildSiegeCastleInfo>? castleProvList, listCastle_East, listCastle_West;
    Dictionary<int, rk.GuildSiegeCastleInfo>? dicCastle;
    Dictionary<long, int>? dicGuildCastleIdx;
    rk.GuildSiegeCastleInfo? ownCastle;
    List<rk.GuildSiege>? siegeGuilds;
    rk.GuildSiege? mySiegeInfo;
    rk.GuildSiegeBidInfo? bidInfo;

    public event EventManager.VoidDelegate? onSelectedCastleChanged, onSiegeListUpdate, onSiegeBidInfoUpdate;

    // --- The castles that guilds can besiege, and the guilds that hold them

    public int SELECTED_CASTLE_IDX
    {
        get => _selected_castle_idx;
        set
        {
            _selected_castle_idx = value;
            onSelectedCastleChanged.Raise();
        }
    }

    public void loadSiegeCastleList(Action? cb)
        => guild.get_siege_castle_list(Server, OnReply<guild.get_siege_castle_list_res>(reply =>
    {
        castleProvList ??= [.. (MainDataProvider.getGuildCastleProvider()?.getList() ?? [])
            .Select(row => new rk.GuildSiegeCastleInfo { CASTLE_IDX = row.CASTLE_IDX })];
        (ownCastle, dicGuildCastleIdx) = (null, []);
        dicCastle = castleProvList.ToDictionary(castle => castle.CASTLE_IDX);
        foreach (var held in reply.list ?? [])
        {
            dicCastle[held.CASTLE_IDX] = held;
            dicGuildCastleIdx[held.GUILD_SEQ] = held.CASTLE_IDX;
            if (held.GUILD_SEQ == userGuild.GUILD_SEQ)
                ownCastle = held;
        }
        (listCastle_East, listCastle_West) = (In(EastRegion), In(WestRegion));
        cb?.Invoke();
    }));

    List<rk.GuildSiegeCastleInfo> In(int region)
        => [.. dicCastle!.Values.Where(castle => castle.CASTLE?.REGION == region).OrderBy(castle => castle.CASTLE!.CAMP)];

    public rk.GuildSiegeCastleInfo? GetSiegeCastleInfo(int castle_idx) => dicCastle?.GetValueOrDefault(castle_idx);
    public int GetCastleIdxBySiegeGuild(long guild_seq) => dicGuildCastleIdx?.GetValueOrDefault(guild_seq) ?? 0;
    public rk.GuildSiegeCastleInfo? GetOwnCastle() => ownCastle;
    public List<rk.GuildSiegeCastleInfo>? GetCastleOwnGuildListEast() => listCastle_East?.ToList();
    public List<rk.GuildSiegeCastleInfo>? GetCastleOwnGuildListWest() => listCastle_West?.ToList();

    public List<rk.GuildCastle> getGuildCastleList(string side)
    {
        var region = side.ToUpperInvariant() == "EAST" ? EastRegion : WestRegion;
        return [.. (MainDataProvider.getGuildCastleProvider()?.getList() ?? []).Where(row => row.REGION == region)
            .OrderBy(row => row.CAMP)];
    }

    // --- Guilds admitted to the sieges

    public void loadAttendGuildSiegeList(Action? cb)
        => guild.get_join_siege_guilds_list(Server, OnReply<guild.get_join_siege_guilds_list_res>(reply =>
    {
        if (!reply.result)
            return;
        dicSiege.Clear();
        foreach (var (castle, guilds) in reply.dic ?? [])
            dicSiege[castle] = [.. guilds];
        siegeGuilds = [.. dicSiege.Values.SelectMany(guilds => guilds)];
        mySiegeInfo = siegeGuilds.FindLast(entry => entry.GUILD_SEQ == userGuild.GUILD_SEQ);
        cb?.Invoke();
        onSiegeListUpdate.Raise();
    }));

    public List<rk.GuildSiege>? GetJoinSiegeGuilds() => siegeGuilds;
    public List<rk.GuildSiege>? GetSiegeGuildList(int castle_idx) => dicSiege.GetValueOrDefault(castle_idx);
    public rk.GuildSiege? GetMySiegeInfo() => mySiegeInfo;
    public rk.GuildSiege getUserGuildSiege() => userGuildSiege;

    /// <summary>The guild that defends the selected castle.</summary>
    public rk.GuildSiege? GetDefSiegeGuild() => GetSiegeGuildList(SELECTED_CASTLE_IDX) is { } guilds
        ? guilds.Find(entry => entry.CAMP == DefendingCamp) : new() { NAME = L.T("없음") };
    public List<rk.GuildSiege> GetAttSiegeGuildList()
        => GetSiegeGuildList(SELECTED_CASTLE_IDX)?.FindAll(entry => entry.CAMP != DefendingCamp) ?? [];

    // --- Bidding the guild's gold for a place in the siege of a castle

    public void SiegeBidding(int value, int castle_idx, Action? cb)
        => guild.siege_bidding(Server, userGuild.GUILD_SEQ, castle_idx, value, OnCoveredReply<guild.siege_bidding_res>(reply =>
    {
        if (reply.result)
            LoadResource(() => LoadBid(cb, isCovered: true), isCovered: true);   // Until then, the page asks for a bid again.
    }));

    public void loadSiegeBidInfo(Action? cb) => LoadBid(cb);

    void LoadBid(Action? cb, bool isCovered = false)
    {
        // The castles' page may still be open when the guild has removed the player.
        if (userGuild.GUILD_SEQ == 0)
            return;
        guild.get_siege_bid_info(Server, userGuild.GUILD_SEQ, OnCoveredReply<guild.get_siege_bid_info_res>(reply =>
        {
            if (!reply.result)
                return;
            bidInfo = reply.bidInfo;
            onSiegeBidInfoUpdate.Raise();
            cb?.Invoke();
        }, isCovered: isCovered));
    }

    public rk.GuildSiegeBidInfo? GetSiegeBidInfo() => bidInfo;
}
