using System.Security.Cryptography;
using System.Security.Cryptography.X509Certificates;
using System.Text;

namespace Larkfield.LocalWorld;

/// <summary>The proxy's RSA key pair, which is created when the server first runs. Clients encrypt their session keys
/// with the public key from the certificate.</summary>
sealed class ProxyKey : IDisposable
{
    public const string FileName = "proxy.key";
    const int Bits = 4096, SessionKeyLength = 16;

    readonly RSA rsa;

    /// <summary>The path of the public certificate, which every client needs.</summary>
    public string CertificateFile { get; }

    public string Fingerprint => Convert.ToHexStringLower(SHA256.HashData(rsa.ExportSubjectPublicKeyInfo()));

    public ProxyKey(string folder)
    {
        var keyFile = Path.Combine(folder, FileName);
        CertificateFile = Path.Combine(folder, "proxy.cer");
        rsa = SafeFile.Read(keyFile, Load, out var damaged, secret: true) ?? Create(keyFile);
        if (damaged != null)
            Log.Warning($"The world's key was damaged. If players elsewhere can't connect, they need the certificate {CertificateFile}");
        if (!HasCertificate())
            AtomicFile.Write(CertificateFile, MakeCertificate());
    }

    // Reads the private key with which the proxy decrypts session keys.
    static RSA Load(string pem)
    {
        var key = RSA.Create();
        key.ImportFromPem(pem);
        key.ExportRSAPrivateKey();   // throws an exception if the file contains only a public key
        return key.KeySize == Bits ? key : throw new CryptographicException($"The key must have {Bits} bits.");
    }

    static RSA Create(string keyFile)
    {
        var key = RSA.Create(Bits);
        SafeFile.Write(keyFile, Encoding.ASCII.GetBytes(key.ExportPkcs8PrivateKeyPem()), secret: true);
        return key;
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
