namespace Larkfield;

/// <summary>A component that can be used as an `IXContext`, a lifetime. It ends when the component is destroyed.
/// Overrides of `OnDestroyed` must call the base method.</summary>
public class ContextBehaviour : Component, IXContext
{
    XContext? _context;

    public int contextId { get; } = XContext.NewContextId();
    public virtual bool isEnd => !this.Alive();

    public XContext context
    {
        get
        {
            _context ??= new();
            if (!this.Alive())
                _context.setEnd();
            return _context;
        }
    }

    public virtual IXContext Derive() => context.Derive();
    public virtual void onEnd(Action f) => context.onEnd(f);
    public virtual void AsDerive(IXContext child) => context.AsDerive(child);

    /// <summary>Ends this component's `context` and everything that depends on it. The component itself isn't
    /// destroyed.</summary>
    public virtual void setEnd() => _context?.setEnd();

    protected override void OnDestroyed() => _context?.setEnd();
}
