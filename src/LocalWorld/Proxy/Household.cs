using System.Net;
using System.Net.Sockets;

namespace Larkfield.LocalWorld;

/// <summary>Identifies the internet connection from which a client comes. All clients that share a connection, for
/// example in a home, school or café, form one household.</summary>
static class Household
{
    // With IPv6, all addresses of a household have the same first 8 bytes, so ignore the rest.
    const int NetworkBytes = 8;

    public static string Of(IPAddress? address) => address switch
    {
        null => "",
        { IsIPv4MappedToIPv6: true } => $"{address.MapToIPv4()}",
        { AddressFamily: AddressFamily.InterNetworkV6 } => Convert.ToHexString(address.GetAddressBytes(), 0, NetworkBytes),
        _ => $"{address}",
    };
}
