namespace Larkfield;

/// <summary>A component that is a context: it ends when the component is destroyed.
/// Subclasses that override `OnDestroyed` must call the base.</summary>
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

    /// <summary>Ends what hangs on the component. The component itself stays.</summary>
    public virtual void setEnd() => _context?.setEnd();

    protected override void OnDestroyed() => _context?.setEnd();
}
