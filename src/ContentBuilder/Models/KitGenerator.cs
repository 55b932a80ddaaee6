using Larkfield.Engine;

namespace Larkfield.ContentBuilder;

/// `<Kit name="People">` has colours and pieces that several models share. It becomes no asset of its own.
sealed class KitGenerator() : Generator("Kit")
{
    protected override IEnumerable<BundledFile> Make(SourceFile source) => [];
}
