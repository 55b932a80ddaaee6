using System.Security.Cryptography;
using System.Security.Cryptography.X509Certificates;

namespace Larkfield;

/// <summary>The certificate of the game server, which comes from a setting. Its public key encrypts the key of each
/// session.</summary>
public static class Cert
{
    /// <summary>The server's X.509 certificate in DER or PEM format. Empty until it has been loaded.</summary>
    public static byte[] connectCert = [];

    /// <summary>Reads the certificate's public key. The caller must dispose it.</summary>
    public static RSA PublicKey()
    {
        if (connectCert.Length == 0)
            throw new CryptographicException("No certificate of the world is set: start with --certificate FILE.");
        using var certificate = X509CertificateLoader.LoadCertificate(connectCert);
        return certificate.GetRSAPublicKey()
            ?? throw new CryptographicException("The certificate of the world holds no RSA key.");
    }
}
