using System.Numerics;

namespace Larkfield.Engine;

/// <summary>Values for shader properties. When set on a renderer, they override the values of its materials.</summary>
public sealed class PropertyBlock
{
    internal struct Entry
    {
        public int Id;
        /// <summary>The value as a vector. A single number fills all four components.</summary>
        public Vector4 Value;
        public Texture? Texture;
    }

    Entry[] entries = [];

    public int Count { get; private set; }
    public bool IsEmpty => Count == 0;
    internal ReadOnlySpan<Entry> Entries => entries.AsSpan(0, Count);

    public void SetFloat(int id, float value) => Find(id).Value = new(value);
    public void SetColor(int id, Vector4 color) => Find(id).Value = color;
    public void SetVector(int id, Vector4 value) => Find(id).Value = value;
    public void SetTexture(int id, Texture? texture) => Find(id).Texture = texture;

    public void SetFloat(string name, float value) => SetFloat(ShaderProperty.Id(name), value);
    public void SetColor(string name, Vector4 color) => SetColor(ShaderProperty.Id(name), color);
    public void SetTexture(string name, Texture? texture) => SetTexture(ShaderProperty.Id(name), texture);

    public bool TryGet(int id, out Vector4 value)
    {
        var index = IndexOf(id);
        value = index < 0 ? default : entries[index].Value;
        return index >= 0;
    }

    public Texture? GetTexture(int id) => IndexOf(id) is >= 0 and var index ? entries[index].Texture : null;

    public void Clear()
    {
        Array.Clear(entries, 0, Count);
        Count = 0;
    }

    public void CopyFrom(PropertyBlock other)
    {
        Clear();
        if (entries.Length < other.Count)
            entries = new Entry[Math.Max(4, other.Count)];
        other.Entries.CopyTo(entries);
        Count = other.Count;
    }

    int IndexOf(int id)
    {
        for (var i = 0; i < Count; i++)
            if (entries[i].Id == id)
                return i;
        return -1;
    }

    ref Entry Find(int id)
    {
        var index = IndexOf(id);
        if (index >= 0)
            return ref entries[index];
        if (Count == entries.Length)
            Array.Resize(ref entries, Math.Max(4, Count * 2));
        entries[Count].Id = id;
        return ref entries[Count++];
    }
}
