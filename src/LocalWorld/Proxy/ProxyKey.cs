using System.Security.Cryptography;
using System.Security.Cryptography.X509Certificates;

namespace Larkfield.LocalWorld;

/// <summary>The proxy's RSA key pair, which is created when the server first runs. Clients encrypt their session keys
/// with the public key from the certificate.</summary>
sealed class ProxyKey : IDisposable
{
    const int Bits = 4096, SessionKeyLength = 16;
    readonly RSA rsa = RSA.Create();

    /// <summary>The path of the public certificate, which every client needs.</summary>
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

    // Loads the private RSA key with which the proxy decrypts session keys. Returns false if the file is missing or
    // damaged.
    bool TryLoad(string keyFile)
    {
        if (!File.Exists(keyFile))
            return false;
        try
        {
            rsa.ImportFromPem(File.ReadAllText(keyFile));
            rsa.ExportRSAPrivateKey();   // throws an exception if the file contains only a public key
            return rsa.KeySize == Bits;
        }
        catch (Exception e) when (e is ArgumentException or CryptographicException)
        {
            Log.Warning($"{keyFile} is damaged; a new key is made. Players elsewhere need the new certificate.");
            return false;
        }
    }

    // Whether the certificate file is valid and belongs to this key.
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

    /// <summary>Decrypts the session key from the key block of a SYN frame. The block consists of a zero byte and the
    /// encrypted key. Returns null if it is invalid.</summary>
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
