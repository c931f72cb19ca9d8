/*
 * Searches and reads along the token chain in either direction for CSParse. From yields the start
 * token and then its neighbours, and the other searches are built on it, so the start token itself
 * can be a match. Nodes are only read; what moves is the caller's cursor, passed by reference.
 */
using CSUtils;

namespace CSRunTime;

public static class CSParseUtil
{
    /// <summary>A name with dots, in the order of the source whichever way it is read.</summary>
    public static string GetFullStrName(TokenNode token, bool isNext)
    {
        if (token == null) return "";
        if (token.type != ELexType.e03_strName)
        {
            CLog.Ex("CSParserUtils", $"错误...{token.type}......{token.tokenStr}");
            return "";
        }
        string name = "";
        // Name and dot must alternate, and the first token that breaks this ends the name. From
        // "System" forwards or from "Text" backwards, both read System.Text.
        for (bool wantsDot = false; token != null; wantsDot = !wantsDot, token = token.Step(isNext))
        {
            if (wantsDot ? token.tokenStr != "." : token.type != ELexType.e03_strName) break;
            name = isNext ? name + token.tokenStr : token.tokenStr + name;
        }
        return name;
    }

    public static void LoopFindStr(ref TokenNode _token, string str, bool isNextFind, bool isNextToken, int limitFindDepth = 0) =>
        LoopFind(ref _token, token => token.tokenStr == str, isNextFind, isNextToken, limitFindDepth);

    public static void LoopFindType(ref TokenNode _token, ELexType lexType, bool isNextFind, bool isNextToken, int limitFindDepth = 0) =>
        LoopFind(ref _token, token => token.type == lexType, isNextFind, isNextToken, limitFindDepth);

    /// <summary>A search that fails counts as found at its start.</summary>
    static void LoopFind(ref TokenNode cursor, Func<TokenNode, bool> fits, bool isNext, bool stepsPast, int limit)
    {
        // The limit counts the start token too. Because a miss leaves the cursor where it was and
        // stepsPast still moves it, callers can't tell a miss from a hit by the result.
        cursor = From(cursor, isNext).Take(limit > 0 ? limit : int.MaxValue).FirstOrDefault(fits) ?? cursor;
        if (stepsPast) cursor = cursor?.Step(isNext);
    }

    /// <summary>
    /// The start is included and the end is not. With a null end, or one that is never met, the run
    /// goes on to the end of the chain.
    /// </summary>
    public static TokenNode[] _GetArr(TokenNode startToken, TokenNode endToken, bool isNext)
    {
        CLink<TokenNode> run = new();
        foreach (TokenNode token in From(startToken, isNext).TakeWhile(token => token != endToken)) run.Add(token);
        return run.ToArray();
    }

    internal static IEnumerable<TokenNode> From(TokenNode token, bool isNext)
    {
        for (; token != null; token = token.Step(isNext)) yield return token;
    }

    internal static TokenNode NextBrace(TokenNode token) => From(token, true).FirstOrDefault(each => each.tokenStr == "{");

    /// <summary>The line that every maker of a scope writes.</summary>
    internal static T Announce<T>(string tag, T scope)
    {
        CLog.E(tag, $"测试........{scope}");
        return scope;
    }
}
