namespace Larkfield;

// The parties that matchmaking has put into the player's match, and their members.
public partial class MatchDataManager
{
    // Number of party members in the left column of the list.
    const int ColumnLength = 5;

    List<rk.PartyInfo>? partyList;
    readonly List<rk.PartyInfo> oppParties = [];

    public List<rk.PartyInfo>? GetPartyList() => partyList;
    public List<rk.PartyUserInfo>? getPartyMembers() => MembersOf(matchedParty);
    public List<rk.PartyUserInfo>? getLeftPartyMembers() => getPartyMembers()?.Take(ColumnLength).ToList();
    public List<rk.PartyUserInfo>? getRightPartyMembers()
        => getPartyMembers() is { Count: > ColumnLength } members ? [.. members.Skip(ColumnLength)] : null;
    public List<rk.PartyUserInfo>? getOppMembers() => MembersOf(oppParties.FirstOrDefault());

    public int GetMyCamp() => matchedParty?.CAMP ?? 0;
    public int GetOppCamp() => oppParties.FirstOrDefault()?.CAMP ?? 0;
    public string GetMyCampName() => PvpProvider.GetCampName(GetMyCamp());
    public string GetOppCampName() => PvpProvider.GetCampName(GetOppCamp());

    static List<rk.PartyUserInfo>? MembersOf(rk.PartyInfo? party) => party == null ? null : [.. party.MEMBERS ?? []];

    // Reads the parties of a match from JSON, and separates the player's own from those of the opponents. Returns false
    // if there are none.
    bool SplitParties(string? json)
    {
        partyList = Read<List<rk.PartyInfo>>(json);
        if (partyList is not { Count: > 0 })
            return false;
        var own = Server.userInfo?.USER_SEQ ?? 0;
        oppParties.Clear();
        foreach (var party in partyList)
            if (party.Has(own))
                matchedParty = party;
            else
                oppParties.Add(party);
        return true;
    }

    public void RemoveOppPartyUser(long user_seq)
    {
        if (user_seq == 0 || oppParties.Find(party => party.Has(user_seq)) is not { } left)
            return;
        left.MEMBERS = [.. left.MEMBERS!.Where(member => member.USER_INFO?.USER_SEQ != user_seq)];
        onOppPartyUpdate.Raise();
    }
}
