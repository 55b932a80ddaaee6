using System.Text.RegularExpressions;

namespace Larkfield;

// Parties that look for members through chat messages.
public partial class PartyDataManager
{
    const int MostListed = 10;
    const float SecondsUntilStale = 5;

    readonly Dictionary<string, rk.PartyInfo> advertised = [];
    double advertsLoadedAt = double.NegativeInfinity;

    [GeneratedRegex(@"^\[url=(?<party>[^\]_]+)_\d+\]")]
    private static partial Regex PartyLink { get; }

    /// <summary>Returns the parties that advertise in the chat. Also starts a reload when the list is outdated;
    /// `onPartyUpdated` reports the changes.</summary>
    public List<rk.PartyInfo> getAdvertisedPartyList()
    {
        if (CURRENT_PARTY == null && Clock.RealTime > advertsLoadedAt + SecondsUntilStale)
            LoadAdverts();
        return [.. advertised.Values];
    }

    void LoadAdverts()
    {
        advertsLoadedAt = Clock.RealTime;
        var lines = MainDataManager.getChatDataManager()?.message_list.ToArray() ?? [];
        foreach (var id in lines.Where(line => line.CHANNEL == "ADS").Select(line => PartyLink.Match(line.MESSAGE_URL ?? ""))
            .Where(link => link.Success).Select(link => link.Groups["party"].Value).Distinct().TakeLast(MostListed))
            RC.party.get_invited_party_info(Server, id, 0, (reply, error) => Keep(id, error == null ? ReadParty(reply.result) : null));
    }

    void Keep(string id, rk.PartyInfo? party)
    {
        var isListed = party is { AUTO_JOIN: true, PARTY_MEMBER_CNT: < MAX_PARTY_USER };
        if (!isListed && !advertised.ContainsKey(id))
            return;
        if (isListed)
            advertised[id] = party!;
        else
            advertised.Remove(id);
        onPartyUpdated.Raise();
    }
}
