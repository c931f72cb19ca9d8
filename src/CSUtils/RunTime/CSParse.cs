using CSUtils;
using static CSRunTime.CSParseUtil;

namespace CSRunTime;

/// <summary>Builds the tree of scopes from tokens. The cursor is shared by all levels and is null past the end.</summary>
public static class CSParse
{
    static readonly Dictionary<string, (string Name, EScopeType Type)> Blocks = new()
    {
        ["if"] = ("if", EScopeType.If),
        ["else"] = ("else", EScopeType.If),
        ["for"] = ("for", EScopeType.For),
        ["foreach"] = ("foreach", EScopeType.Foreach),
        ["while"] = ("whileDo", EScopeType.WhileDo),
        ["do"] = ("whileDo", EScopeType.WhileDo),
        ["try"] = ("try", EScopeType.TryCatch),
        ["catch"] = ("try", EScopeType.TryCatch),
        ["delegate"] = ("delegate", EScopeType.Fun),
    };

    /// <summary>Leaves the cursor on the brace that closes the scope.</summary>
    public static CScope Parse(CScope currSp, ref TokenNode curr, CSVm vm)
    {
        while (curr != null && !_Parse(currSp, ref curr, vm)) curr = curr?.nextToken;
        return currSp;
    }

    public static bool _Parse(CScope currSp, ref TokenNode curr, CSVm vm)
    {
        switch (curr.tokenStr)
        {
            case "}":
                return true;
            case "{":
                CScope braces = NewScope("({)", currSp, curr, CalcScopeType(currSp, curr));
                curr = curr.nextToken;
                Parse(braces, ref curr, vm);
                break;
            case "namespace":
                kw_namespace(ref curr, currSp, vm);
                break;
            case "class":
                kw_class(ref curr, currSp, vm);
                break;
            case "using":
                kw_using(ref curr, currSp);
                break;
            case "where":
                kw_where(ref curr);
                break;
            case "get" or "set":
                kw_getSet(ref curr, currSp, vm);
                break;
            case string word when Blocks.TryGetValue(word, out var block):
                LoopFindStr(ref curr, "{", true, true);
                NewScopeParser(block.Name, currSp, ref curr, vm, block.Type);
                break;
        }
        return false;
    }

    static void kw_namespace(ref TokenNode curr, CScope currSp, CSVm vm)
    {
        string name = GetFullStrName(curr.nextToken, true);
        curr = NextBrace(curr.nextToken)?.nextToken;
        if (curr == null) CLog.Ex(nameof(CSParse), "错误..........");
        else NewScopeParser(name, currSp, ref curr, vm, EScopeType.NameSpace);
    }

    static void kw_class(ref TokenNode curr, CScope currSp, CSVm vm)
    {
        CScope body = NewScope("", currSp, curr, EScopeType.Class);
        curr = NextBrace(curr)?.nextToken;
        Parse(body, ref curr, vm);
    }

    static void kw_using(ref TokenNode curr, CScope currSp)
    {
        curr = curr.nextToken;
        currSp.usingDic[GetFullStrName(curr, true)] = 1;
    }

    /// <summary>Opens no scope, so the body's closing brace ends the scope around it.</summary>
    static void kw_where(ref TokenNode curr)
    {
        TokenNode method = curr.prevToken;
        LoopFindStr(ref method, "(", false, true);
        // Read for its complaint alone.
        GetFullStrName(method, true);
        LoopFindStr(ref curr, "{", true, true);
    }

    static void kw_getSet(ref TokenNode curr, CScope currSp, CSVm vm)
    {
        currSp.type = EScopeType.GetSet;
        string other = curr.tokenStr == "get" ? "set" : "get";
        Accessor(ref curr, currSp, vm);
        LoopFindStr(ref curr, other, true, false, 2);
        if (curr?.tokenStr == other) Accessor(ref curr, currSp, vm);
    }

    static void Accessor(ref TokenNode curr, CScope currSp, CSVm vm)
    {
        CScope accessor = NewScope(curr.tokenStr, currSp, curr, EScopeType.GetSet);
        if (curr.nextToken?.tokenStr != "{") return;
        curr = curr.nextToken.nextToken;
        Parse(accessor, ref curr, vm);
    }

    public static EScopeType CalcScopeType(CScope parent, TokenNode curr)
    {
        if (parent == null || curr.prevToken == null) return EScopeType.Null1;
        if (curr.prevToken.tokenStr == ")") return EScopeType.Fun;
        TokenNode keyword = From(curr.nextToken, true).FirstOrDefault(token => token.type == ELexType.e02_Keyword);
        return keyword?.tokenStr is "get" or "set" ? EScopeType.GetSet : EScopeType.Null1;
    }

    /// <summary>The child of this name, made if need be. It takes the type of its latest opening.</summary>
    public static CScope NewScope(string _name, CScope parent, TokenNode curr, EScopeType scopeType)
    {
        if (!parent.name_scopeDic.TryGetValue(_name, out CScope scope))
            parent.name_scopeDic[_name] = scope = scopeType switch
            {
                EScopeType.NameSpace => Parse_namespace.new_namespace(),
                EScopeType.Class => Parse_class.new_class(curr),
                EScopeType.Fun => Parse_fun.new_fun(curr),
                EScopeType.Delegate => Parse_delegate.new_fun(curr),
                _ => new CScope(),
            };
        (scope.parent, scope.type, scope.name, scope.depth) = (parent, scopeType, _name, parent.depth + 1);
        return scope;
    }

    public static CScope NewScopeParser(string _name, CScope parent, ref TokenNode curr, CSVm vm, EScopeType scopeType) =>
        Parse(NewScope(_name, parent, curr, scopeType), ref curr, vm);
}
