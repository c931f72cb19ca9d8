namespace CSRunTime;

public enum ELexType { e00_null, e01_Symbol, e02_Keyword, e03_strName, e04_str, e05_endLine }

/// <summary>One token of a list. Every list ends with a node that has no text.</summary>
public sealed class TokenNode(TokenNode parent)
{
    public TokenNode prevToken { get; set; } = parent;
    public TokenNode nextToken { get; set; }
    public int tokenIndex { get; set; } = parent == null ? 0 : parent.tokenIndex + 1;
    public string tokenStr { get; set; }
    public ELexType type { get; set; }

    /// <summary>Without a kind the text decides.</summary>
    public void SetData(string _tokenStr, ELexType _type, TokenNode _new)
    {
        tokenStr = _tokenStr;
        nextToken = _new;
        type = _type != ELexType.e00_null ? _type
            : CKeyword.dic.ContainsKey(_tokenStr) ? ELexType.e02_Keyword
            : CSymbol.dic.ContainsKey(_tokenStr) ? ELexType.e01_Symbol
            : ELexType.e03_strName;
    }

    internal TokenNode Step(bool isNext) => isNext ? nextToken : prevToken;

    public override string ToString() => tokenStr + "_" + GetHashCode();
}
