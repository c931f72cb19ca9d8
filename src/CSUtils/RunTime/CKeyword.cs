/*
 * Fills a lookup from lower-case word to keyword entry, once, in the static constructor. Every
 * public constant of LexConst goes in first with priority 11, then the words in Statements with 5.
 */
namespace CSRunTime;

public delegate void CKeywordCall(CKeyword keyword, TokenNode token, Dictionary<string, int> usingDic, CSVm vm);

/// <summary>The table of keywords. Operators are in it too.</summary>
public sealed record CKeyword(string keyword, int priority, CKeywordCall call)
{
    const string Statements = "namespace class if for foreach implicit goto as get set return try catch throw checked const "
        + "delegate var void true false object event ref out params enum struct explicit property";

    public static readonly Dictionary<string, CKeyword> dic = [];

    static CKeyword()
    {
        foreach (var constant in typeof(LexConst).GetFields()) _Keyword((string)constant.GetValue(null), 11, null);
        // Must run second, since the later entry wins: "if" ends with 5, while "public" keeps 11.
        foreach (string word in Statements.Split(' ')) _Keyword(word, 5, null);
    }

    static void _Keyword(string keyword, int priority, CKeywordCall call)
    {
        string word = keyword.ToLowerInvariant();
        dic[word] = new(word, priority, call);
    }
}
