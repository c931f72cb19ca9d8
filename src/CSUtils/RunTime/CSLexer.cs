/*
 * Scans the text once and returns the first node of a doubly linked chain of tokens. startPos
 * marks where the pending word began and currPos the character in hand; each separator cuts the
 * word before it and then becomes a token itself, is dropped, or starts a comment. The helpers
 * move both positions and the tail node by reference, so each must leave currPos on the last
 * character it used, because the loop steps on by itself.
 */
using CSUtils;

namespace CSRunTime;

/// <summary>Cuts a text that looks like C# into tokens. A word at the very end, with nothing behind it, is dropped.</summary>
public static class CSLexer
{
    static readonly string[] Pairs = ["&&", "||", "==", "~=", "++", "+=", "--", "-=", "**", "*=", "/="];

    public static TokenNode Lexer(string codeStr, bool isLog)
    {
        // The tail is a blank node waiting for data, so the chain ends with one, and an empty text
        // gives just that node.
        TokenNode first = new(null), curr = first;
        int startPos = 0;
        for (int currPos = 0; currPos < codeStr.Length; currPos++)
        {
            char c = codeStr[currPos];
            if (c == '"')
            {
                EndString(codeStr, ref startPos, ref currPos, ref curr);
                continue;
            }
            if (!"\t\r ;\n!#$%:(),.<>?[]{}&=~+-*|/".Contains(c)) continue;
            NewToken(codeStr, ref startPos, currPos, ref curr);
            // These characters cut the word before them but stay as the start of the next one:
            // "a:b;" gives "a" and ":b".
            if ("!#$%:".Contains(c)) continue;

            // Only one character is left at the end of the text, hence the Min.
            string pair = codeStr.Substring(currPos, Math.Min(2, codeStr.Length - currPos));
            if ("\t\r ;".Contains(c)) startPos = currPos + 1;
            else if (c == '\n') _NewToken(ref startPos, currPos + 1, ref curr, "\n", ELexType.e05_endLine);
            else if (pair is "/*" or "//") EndSlashotes(codeStr, ref startPos, ref currPos, ref curr);
            else if (Pairs.Contains(pair)) _NewToken(ref startPos, ++currPos + 1, ref curr, pair, ELexType.e00_null);
            else _NewToken(ref startPos, currPos + 1, ref curr, c.ToString(), ELexType.e00_null);
        }
        if (isLog) Log_token(first);
        return first;
    }

    static void NewToken(string codeStr, ref int startPos, int currPos, ref TokenNode curr)
    {
        // Two separators in a row leave nothing between them, and no empty token is made.
        if (startPos < currPos) _NewToken(ref startPos, currPos, ref curr, codeStr[startPos..currPos], ELexType.e00_null);
    }

    static void _NewToken(ref int startPos, int currPos, ref TokenNode curr, string tokenStr, ELexType _type)
    {
        curr.SetData(tokenStr, _type, new TokenNode(curr));
        curr = curr.nextToken;
        startPos = currPos;
    }

    static void EndString(string codeStr, ref int startPos, ref int currPos, ref TokenNode curr)
    {
        // The token holds the text between the quotes with its escapes unchanged. An unclosed
        // string runs to the end of the text.
        int first = ++currPos;
        while (currPos < codeStr.Length && (codeStr[currPos] != '"' || Tool_isExistChar(codeStr, currPos - 1, '\\'))) currPos++;
        _NewToken(ref startPos, currPos + 1, ref curr, codeStr[first..currPos], ELexType.e04_str);
    }

    static void EndSlashotes(string codeStr, ref int startPos, ref int currPos, ref TokenNode curr)
    {
        bool isLine = codeStr[currPos + 1] == '/';
        string end = isLine ? "\n" : "*/";
        int found = codeStr.IndexOf(end, currPos + 1, StringComparison.Ordinal);
        currPos = found < 0 ? codeStr.Length : found + end.Length - 1;
        startPos = currPos + 1;
        // The line comment swallowed its line break, so the token for it is put back; a block
        // comment leaves no token.
        if (isLine) _NewToken(ref startPos, startPos, ref curr, "\n", ELexType.e05_endLine);
    }

    /// <summary>Whether an odd number of this character ends there.</summary>
    public static bool Tool_isExistChar(string codeStr, int _endPos, char c)
    {
        // Backslashes pair up: after one the quote is escaped, after two it closes the string. The
        // bound on count keeps the index from falling below zero.
        int count = 0;
        while (count <= _endPos && codeStr[_endPos - count] == c) count++;
        return count % 2 == 1;
    }

    static void Log_token(TokenNode currLine)
    {
        string line = "";
        int number = 1;
        for (TokenNode token = currLine; token != null; token = token.nextToken)
        {
            if (token.type != ELexType.e05_endLine)
            {
                line += token.tokenStr + "   ";
                continue;
            }
            CLog.i("Lexer", $"分词器....{number++}...{line}");
            line = "";
        }
    }
}
