using System.Net;
using System.Net.Sockets;

namespace Larkfield.LocalWorld;

/// <summary>Tells apart the internet connections from which clients come. A home, a school or a café is one
/// household.</summary>
static class Household
{
    // A household has all IPv6 addresses with the same first half, so only that half counts.
    const int NetworkBytes = 8;

    public static string Of(IPAddress? address) => address switch
    {
        null => "",
        { IsIPv4MappedToIPv6: true } => $"{address.MapToIPv4()}",
        { AddressFamily: AddressFamily.InterNetworkV6 } => Convert.ToHexString(address.GetAddressBytes(), 0, NetworkBytes),
        _ => $"{address}",
    };
}
