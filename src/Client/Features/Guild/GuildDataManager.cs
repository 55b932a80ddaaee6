using RC;

namespace Larkfield;

/// The player's guild.
public partial class GuildDataManager : DataManager
{
    rk.Guild? userGuild;
    rk.GuildMember? userGuildMember;

    public event EventManager.VoidDelegate? onMyGuildUpdated;

    public List<rk.GuildMember> Members { get; private set; } = [];

    /// None for a player without one.
    public rk.Guild? getUserGuild() => userGuild;
    public rk.GuildMember? getUserGuildMember() => userGuildMember;

    public override Type getDataType() => typeof(rk.Guild);

    public override void InitUser() => loadGuildInfo(base.InitUser, loadMember: true);

    public void loadGuildInfo(Action? cb, bool loadMember)
        => guild.get_guild_info(Server, OnReply<guild.get_guild_info_res>(reply =>
    {
        (userGuild, userGuildMember) = (reply.guildInfo, reply.myGuildMemberInfo);
        if (loadMember && userGuild is { GUILD_SEQ: > 0 })
            loadMemberList(null);
        onMyGuildUpdated.Raise();
        cb?.Invoke();
    }));

    public void loadMemberList(Action? cb)
        => guild.get_member_list(Server, userGuild?.GUILD_SEQ ?? 0, OnReply<guild.get_member_list_res>(reply =>
    {
        Members = [.. reply.list ?? []];
        cb?.Invoke();
    }));
}
