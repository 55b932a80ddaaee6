namespace Larkfield;

/// <summary>The version of this build; an asset of the program named "ver".</summary>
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

    /// <summary>The commit that the content was built from: a part of the manifest's file name.</summary>
    public string commitHash = "";
    public string market = "";
}
