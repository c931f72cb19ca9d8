namespace StageEngine;

/// <summary>Listeners in order of arrival. The array is replaced on change, so raising walks a safe copy for free.</summary>
[TemplateField]
public abstract class ListenerList<T> where T : Delegate
{
    /// <summary>Handlers named in a template. They come first, and <see cref="RemoveAll"/> leaves them.</summary>
    public List<TemplateBinding> Bindings { get; } = [];

    private protected T[] listeners = [];

    public void Add(T listener) { if (listener != null) listeners = [.. listeners, listener]; }
    public void Remove(T listener) => listeners = Array.FindAll(listeners, l => !l.Equals(listener));
    public void RemoveAll() => listeners = [];
    public int Count => listeners.Length;

    private protected static void Report(Exception fault) =>
        Platform.Log(LogKind.Exception, "A listener of a UI event failed: " + fault.Message, fault);
}

/// <summary>Listeners in order; one that throws is logged and the rest still hear. Listeners may change the list.</summary>
[TemplateField]
public sealed class UiEvent : ListenerList<Action>
{
    public void Raise()
    {
        for (int i = 0; i < Bindings.Count; i++)
            try { Bindings[i].Invoke(); } catch (Exception fault) { Report(fault); }
        foreach (Action listener in listeners)
            try { listener(); } catch (Exception fault) { Report(fault); }
    }
}

[TemplateField]
public class UiEvent<T> : ListenerList<Action<T>>
{
    public void Raise(T value)
    {
        for (int i = 0; i < Bindings.Count; i++)
            try { Bindings[i].Invoke(value); } catch (Exception fault) { Report(fault); }
        foreach (Action<T> listener in listeners)
            try { listener(value); } catch (Exception fault) { Report(fault); }
    }
}
