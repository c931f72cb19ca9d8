/*
 * Walks the token chain once and hangs a CScope under its parent for the braces and keywords it
 * knows; other tokens are passed over. Parse loops over _Parse until a closing brace, and _Parse
 * hands keywords to a handler, which mostly opens a scope and calls Parse again for the body.
 * Every level moves the same cursor by reference. A nested Parse stops on its closing brace and
 * the loop around it steps past that brace, so a handler must not step past it itself.
 */
using CSUtils;
using static CSRunTime.CSParseUtil;

namespace CSRunTime;

/// <summary>Builds the tree of scopes from tokens. The cursor is shared by all levels and is null past the end.</summary>
public static class CSParse
{
    delegate void Handler(ref TokenNode curr, CScope currSp, CSVm vm);

    static readonly Dictionary<string, Handler> Keywords = new()
    {
        ["namespace"] = kw_namespace,
        ["class"] = kw_class,
        ["using"] = kw_using,
        ["where"] = kw_where,
        ["get"] = kw_getSet,
        ["set"] = kw_getSet,
        ["if"] = kw_if,
        ["else"] = kw_else,
        ["for"] = kw_for,
        ["foreach"] = kw_foreach,
        ["while"] = kw_whileDo,
        ["do"] = kw_whileDo,
        ["try"] = kw_try,
        ["catch"] = kw_catch,
        ["delegate"] = kw_delegate,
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
                // Braces without a keyword share the name "({)", so those in one parent end up in
                // one scope. The type is worked out while the cursor is still on the brace, as
                // CalcScopeType looks at its neighbours.
                CScope braces = NewScope("({)", currSp, curr, CalcScopeType(currSp, curr));
                curr = curr.nextToken;
                Parse(braces, ref curr, vm);
                break;
            case string word when Keywords.TryGetValue(word, out Handler handler):
                handler(ref curr, currSp, vm);
                break;
        }
        return false;
    }

    /// <summary>The scope is the next pair of braces, wherever it stands.</summary>
    static void Block(string name, EScopeType type, ref TokenNode curr, CScope currSp, CSVm vm)
    {
        // Moves the cursor to the first token inside the braces, past any condition. For "else if
        // (x) {" it also jumps over the if, so that block becomes a single "else" scope.
        LoopFindStr(ref curr, "{", true, true);
        NewScopeParser(name, currSp, ref curr, vm, type);
    }

    public static void kw_if(ref TokenNode curr, CScope currSp, CSVm vm) => Block("if", EScopeType.If, ref curr, currSp, vm);
    public static void kw_else(ref TokenNode curr, CScope currSp, CSVm vm) => Block("else", EScopeType.If, ref curr, currSp, vm);
    public static void kw_for(ref TokenNode curr, CScope currSp, CSVm vm) => Block("for", EScopeType.For, ref curr, currSp, vm);
    public static void kw_foreach(ref TokenNode curr, CScope currSp, CSVm vm) => Block("foreach", EScopeType.Foreach, ref curr, currSp, vm);
    public static void kw_whileDo(ref TokenNode curr, CScope currSp, CSVm vm) => Block("whileDo", EScopeType.WhileDo, ref curr, currSp, vm);
    public static void kw_try(ref TokenNode curr, CScope currSp, CSVm vm) => Block("try", EScopeType.TryCatch, ref curr, currSp, vm);
    /// <summary>
    /// Uses the name "try", so the scopes in a catch body join those of the try before it.
    /// </summary>
    public static void kw_catch(ref TokenNode curr, CScope currSp, CSVm vm) => Block("try", EScopeType.TryCatch, ref curr, currSp, vm);
    public static void kw_delegate(ref TokenNode curr, CScope currSp, CSVm vm) => Block("delegate", EScopeType.Fun, ref curr, currSp, vm);

    public static void kw_namespace(ref TokenNode curr, CScope currSp, CSVm vm)
    {
        string name = GetFullStrName(curr.nextToken, true);
        // Null when there is no brace or nothing behind it. Unlike LoopFindStr, NextBrace shows a
        // failed search, and so it can be logged here.
        curr = NextBrace(curr.nextToken)?.nextToken;
        if (curr == null) CLog.Ex(nameof(CSParse), "错误..........");
        else NewScopeParser(name, currSp, ref curr, vm, EScopeType.NameSpace);
    }

    public static void kw_class(ref TokenNode curr, CScope currSp, CSVm vm)
    {
        // Made before the cursor moves, because new_class is given the class token itself.
        CScope body = NewScope("", currSp, curr, EScopeType.Class);
        curr = NextBrace(curr)?.nextToken;
        Parse(body, ref curr, vm);
    }

    public static void kw_using(ref TokenNode curr, CScope currSp, CSVm vm)
    {
        // The cursor stays on the first part of the name; the loop in Parse passes over the rest,
        // as no case matches it. usingDic serves as a set, so a repeated using changes nothing.
        curr = curr.nextToken;
        currSp.usingDic[GetFullStrName(curr, true)] = 1;
    }

    /// <summary>Opens no scope, so the body's closing brace ends the scope around it.</summary>
    public static void kw_where(ref TokenNode curr, CScope currSp, CSVm vm)
    {
        // A second cursor walks back to the token before the parenthesis, and curr still stands on
        // where when the brace is sought.
        TokenNode method = curr.prevToken;
        LoopFindStr(ref method, "(", false, true);
        // Read for its complaint alone.
        GetFullStrName(method, true);
        LoopFindStr(ref curr, "{", true, true);
    }

    public static void kw_getSet(ref TokenNode curr, CScope currSp, CSVm vm)
    {
        // The braces around an accessor were opened before their content was known, so the scope's
        // type is set here again.
        currSp.type = EScopeType.GetSet;
        string other = curr.tokenStr == "get" ? "set" : "get";
        Accessor(ref curr, currSp, vm);
        // The limit of 2 covers the cursor's own token and the next one. In "get; set;" the
        // semicolons leave no tokens, so set is found; when it stands further off the cursor stays
        // put, and Parse meets the keyword later by itself.
        LoopFindStr(ref curr, other, true, false, 2);
        if (curr?.tokenStr == other) Accessor(ref curr, currSp, vm);
    }

    static void Accessor(ref TokenNode curr, CScope currSp, CSVm vm)
    {
        CScope accessor = NewScope(curr.tokenStr, currSp, curr, EScopeType.GetSet);
        // An accessor without a body keeps its empty scope, and the cursor stays on the keyword.
        if (curr.nextToken?.tokenStr != "{") return;
        curr = curr.nextToken.nextToken;
        Parse(accessor, ref curr, vm);
    }

    public static EScopeType CalcScopeType(CScope parent, TokenNode curr)
    {
        if (parent == null || curr.prevToken == null) return EScopeType.Null1;
        if (curr.prevToken.tokenStr == ")") return EScopeType.Fun;
        // The search is lazy and ends at the first keyword after the brace, whichever it is; only
        // get or set makes this a property.
        TokenNode keyword = From(curr.nextToken, true).FirstOrDefault(token => token.type == ELexType.e02_Keyword);
        return keyword?.tokenStr is "get" or "set" ? EScopeType.GetSet : EScopeType.Null1;
    }

    /// <summary>The child of this name, made if need be. It takes the type of its latest opening.</summary>
    public static CScope NewScope(string _name, CScope parent, TokenNode curr, EScopeType scopeType)
    {
        // A maker runs only for a new name. The assignment below it runs each time and replaces
        // any name or type that the maker set.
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

    /// <summary>
    /// The cursor must already be inside the braces. If it stood on the opening one, Parse would
    /// add a "({)" scope in between.
    /// </summary>
    public static CScope NewScopeParser(string _name, CScope parent, ref TokenNode curr, CSVm vm, EScopeType scopeType) =>
        Parse(NewScope(_name, parent, curr, scopeType), ref curr, vm);
}
