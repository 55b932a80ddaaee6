using System.Diagnostics;
using Larkfield.ContentBuilder;

if (args.Length != 3)
{
    Console.Error.WriteLine(
        "ContentBuilder CONTENT TARGET ART: builds the folder CONTENT into TARGET; fonts and icons come from ART");
    return 2;
}
Larkfield.Engine.Culture.Fix();   // Numbers in the content have a point, whatever the system's language.
Larkfield.ProgramContent.DefineNames();
var since = Stopwatch.GetTimestamp();
var isFirst = !File.Exists(Path.Combine(args[1], ContentBuild.BuiltInFile));   // Later builds take seconds.
// The full path, because the builder compares paths as text, and on Windows a short one can have two kinds of slashes.
var build = new ContentBuild(args[0], Path.GetFullPath(args[1]), args[2]) { Tell = isFirst ? Console.Error.WriteLine : _ => { } };
var problems = build.Run();
foreach (var problem in problems)
    Console.Error.WriteLine(problem);
Console.Error.WriteLine(problems.Count > 0 ? $"The content has {problems.Count} errors; what was built before stays"
    : isFirst ? "The content is ready."
    : $"Content: {build.FileCount} files in {build.BundleCount} bundles, {build.Written} new, {Stopwatch.GetElapsedTime(since).TotalSeconds:0.0} s");
return problems.Count > 0 ? 1 : 0;
