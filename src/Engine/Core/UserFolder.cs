namespace Larkfield.Engine;

public static class UserFolder
{
    /// <summary>Where this system keeps a program's data for its user. The folder need not exist yet.</summary>
    public static string Of(string program)
        => Path.Combine(Environment.GetFolderPath(Environment.SpecialFolder.LocalApplicationData,
            Environment.SpecialFolderOption.DoNotVerify), program);
}
