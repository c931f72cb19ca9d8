/*
 * Maps operators, brackets and comment marks to entries of priority 5, filled by the static
 * constructor before dic is first read.
 */
namespace CSRunTime;

public sealed record CSymbol(string symbol, int priority)
{
    public static readonly Dictionary<string, CSymbol> dic = [];

    static CSymbol()
    {
        foreach (string symbol in ", . = + ++ += - -- -= * *= / /= ( ) { } < > /* */ //".Split(' ')) _Symbol(symbol, 5);
    }

    static void _Symbol(string symbol, int priority) => dic[symbol] = new(symbol, priority);
}
