namespace Larkfield.Engine;

public static class UserFolder
{
    /// <summary>Returns the folder for a program's user data on this operating system. It may not exist yet.</summary>
    public static string Of(string program)
        => Path.Combine(Environment.GetFolderPath(Environment.SpecialFolder.LocalApplicationData,
            Environment.SpecialFolderOption.DoNotVerify), program);
}
