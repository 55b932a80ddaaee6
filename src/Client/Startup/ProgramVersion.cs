namespace Larkfield;

/// <summary>The version of this build, stored as the asset "ver" in the program's content.</summary>
[LayoutData]
public sealed class ProgramVersion
{
    public ProgramVersionModel model = new();

    static ProgramVersion? loaded;

    public static ProgramVersion Load() => loaded ??= Bundles.BuiltIn?.Load<ProgramVersion>("ver")
        ?? throw new InvalidOperationException(
            "The program's built-in content lacks its version record \"ver\": build the content again");

    [ResetAt(Moment.Exit)]
    internal static void Forget() => loaded = null;
}

[LayoutData]
public sealed class ProgramVersionModel
{
    public string bundleVersion = "";
    public string revision = "";

    /// <summary>The commit from which the content was built. It is part of the manifest's file name.</summary>
    public string commitHash = "";
    public string market = "";
}
