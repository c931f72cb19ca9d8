/*
 * Hands out the object released last; on an empty stack Get gives null and the caller has to make
 * one.
 */
namespace DanceLineGame;

/// <summary>A stack of idle objects. It makes none itself.</summary>
public sealed class VDObjectPool<T> where T : class
{
    readonly Stack<T> m_Stack = new();

    /// <summary>
    /// Neither Get nor Release changes it, so countActive is right only while the owner keeps it
    /// current.
    /// </summary>
    public int countAll { get; set; }
    public int countInactive => m_Stack.Count;
    public int countActive => countAll - countInactive;

    public T Get() => m_Stack.TryPop(out T element) ? element : null;

    public void Release(T element)
    {
        if (m_Stack.TryPeek(out T top) && ReferenceEquals(top, element))
            Platform.Log(LogKind.Error, "Internal error. Trying to destroy object that is already released to pool.");
        else m_Stack.Push(element);
    }
}
