namespace common.miniproto;

/// <summary>What lists, sets and maps share. While absent, a container counts as empty whatever it holds.</summary>
abstract class ContainerField<C, T>(uint number, string name, MemberOf<C> member, FieldCodec<C> codec)
    : MessageField<C>(number, ProtoWireType.PWT_LengthDelimited, member, codec, () => new C()) where C : class, ICollection<T>, new()
{
    public int Count(TableMessage message) => IsWritten(message) ? Member(message).Count : 0;

    public IEnumerable<T> Elements(TableMessage message) =>
        IsWritten(message) ? Member(message) : throw new NullReferenceException("has not " + name);

    public void Add(TableMessage message, T element)
    {
        Made(message).Add(element);
        SetHas(message);
    }

    public override void Clear(TableMessage message)
    {
        ClearHas(message);
        Member(message)?.Clear();
    }

    protected C Made(TableMessage message)
    {
        if (Member(message) == null) Assign(message, new C());
        return Member(message);
    }

    protected void WithdrawIfEmpty(TableMessage message)
    {
        if (Member(message)?.Count == 0) ClearHas(message);
    }
}

sealed class ListField<T>(uint number, string name, MemberOf<List<T>> member, FieldCodec<List<T>> codec)
    : ContainerField<List<T>, T>(number, name, member, codec)
{
    public T Get(TableMessage message, int index) => IsWritten(message) && index < Count(message) ? Member(message)[index] : default;

    /// <summary>Replaces an element; the list never grows by it.</summary>
    public void Set(TableMessage message, int index, T value)
    {
        List<T> list = Made(message);
        if (Has(message) && index < list.Count) list[index] = value;
    }
}

sealed class SetField<C, T>(uint number, string name, MemberOf<C> member, FieldCodec<C> codec)
    : ContainerField<C, T>(number, name, member, codec) where C : class, ISet<T>, new()
{
    public bool Contains(TableMessage message, T value) => IsWritten(message) && Member(message).Contains(value);

    public void Remove(TableMessage message, T value)
    {
        Member(message)?.Remove(value);
        WithdrawIfEmpty(message);
    }
}

sealed class MapField<K, V>(uint number, string name, MemberOf<Dictionary<K, V>> member, FieldCodec<Dictionary<K, V>> codec)
    : ContainerField<Dictionary<K, V>, KeyValuePair<K, V>>(number, name, member, codec)
{
    public bool Contains(TableMessage message, K key) => IsWritten(message) && Member(message).ContainsKey(key);
    public V Find(TableMessage message, K key) => IsWritten(message) ? Member(message)[key] : throw new KeyNotFoundException();

    public void Remove(TableMessage message, K key)
    {
        Member(message)?.Remove(key);
        WithdrawIfEmpty(message);
    }
}
