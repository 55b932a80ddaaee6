using System.Security.Cryptography;
using System.Security.Cryptography.X509Certificates;

namespace Larkfield.LocalWorld;

/// <summary>The proxy's RSA key pair, made at the first run. Clients encrypt their session keys with the public key in
/// the certificate.</summary>
sealed class ProxyKey : IDisposable
{
    const int Bits = 4096, SessionKeyLength = 16;
    readonly RSA rsa = RSA.Create();

    /// <summary>The path of the public certificate. Every client needs a copy of it.</summary>
    public string CertificateFile { get; }

    public string Fingerprint => Convert.ToHexStringLower(SHA256.HashData(rsa.ExportSubjectPublicKeyInfo()));

    public ProxyKey(string folder)
    {
        var keyFile = Path.Combine(folder, "proxy.key");
        CertificateFile = Path.Combine(folder, "proxy.cer");
        if (!TryLoad(keyFile))
        {
            rsa.Dispose();
            rsa = RSA.Create(Bits);
            AtomicFile.Write(keyFile, System.Text.Encoding.ASCII.GetBytes(rsa.ExportPkcs8PrivateKeyPem()), secret: true);
        }
        if (!HasCertificate())
            AtomicFile.Write(CertificateFile, MakeCertificate());
    }

    // Reads the key. Returns false when there is none or it is damaged. A new one then replaces it: the players'
    // progress doesn't depend on it.
    bool TryLoad(string keyFile)
    {
        if (!File.Exists(keyFile))
            return false;
        try
        {
            rsa.ImportFromPem(File.ReadAllText(keyFile));
            rsa.ExportRSAPrivateKey();   // throws for a public key alone
            return rsa.KeySize == Bits;
        }
        catch (Exception e) when (e is ArgumentException or CryptographicException)
        {
            Log.Warning($"{keyFile} is damaged; a new key is made. Players elsewhere need the new certificate.");
            return false;
        }
    }

    // Whether the certificate's file is whole and belongs to this key.
    bool HasCertificate()
    {
        try
        {
            using var certificate = X509CertificateLoader.LoadCertificate(File.ReadAllBytes(CertificateFile));
            return certificate.PublicKey.ExportSubjectPublicKeyInfo().SequenceEqual(rsa.ExportSubjectPublicKeyInfo());
        }
        catch (Exception e) when (e is FileNotFoundException or CryptographicException)
        {
            return false;
        }
    }

    /// <summary>Decrypts the session key in the key block of a SYN, which is a zero byte and then the encrypted key.
    /// Returns null for any other block.</summary>
    public byte[]? Unwrap(ReadOnlySpan<byte> block)
    {
        if (block.Length != 1 + Bits / 8 || block[0] != 0)
            return null;
        try
        {
            var key = rsa.Decrypt(block[1..], RSAEncryptionPadding.Pkcs1);
            return key.Length == SessionKeyLength ? key : null;
        }
        catch (CryptographicException)
        {
            return null;
        }
    }

    public void Dispose() => rsa.Dispose();

    byte[] MakeCertificate()
    {
        var request = new CertificateRequest("CN=Larkfield proxy", rsa, HashAlgorithmName.SHA256, RSASignaturePadding.Pkcs1);
        using var certificate = request.CreateSelfSigned(DateTimeOffset.UtcNow.AddDays(-1), DateTimeOffset.UtcNow.AddYears(50));
        return certificate.Export(X509ContentType.Cert);
    }
}
