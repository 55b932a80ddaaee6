using System.Net;
using System.Net.Sockets;

namespace Larkfield.LocalWorld;

/// <summary>Limits how often an address may do something: `atOnce` times without a pause, and then once in each
/// `interval`.</summary>
sealed class RateLimit(int atOnce, TimeSpan interval)
{
    // A household has all IPv6 addresses with the same first half, so only that half counts.
    const int HouseholdBytes = 8, SweepFrom = 1000;

    // When each address may use all its `atOnce` times again, in milliseconds.
    readonly Dictionary<string, long> restedAt = [];

    /// <summary>Counts a use and returns true, or returns false if it comes too soon.</summary>
    public bool TryTake(IPAddress? address)
    {
        var (key, now) = (Household(address), Environment.TickCount64);
        lock (restedAt)
        {
            if (restedAt.Count >= SweepFrom)
                foreach (var rested in restedAt.Where(one => one.Value <= now).ToList())
                    restedAt.Remove(rested.Key);
            var next = Math.Max(now, restedAt.GetValueOrDefault(key)) + (long)interval.TotalMilliseconds;
            if (next - now > atOnce * interval.TotalMilliseconds)
                return false;
            restedAt[key] = next;
            return true;
        }
    }

    static string Household(IPAddress? address) => address switch
    {
        null => "",
        { IsIPv4MappedToIPv6: true } => $"{address.MapToIPv4()}",
        { AddressFamily: AddressFamily.InterNetworkV6 } => Convert.ToHexString(address.GetAddressBytes(), 0, HouseholdBytes),
        _ => $"{address}",
    };
}
