/*
 * Makes the scope objects for namespaces, classes, functions and delegates, and hands each one to
 * CSParseUtil.Announce under the name of its maker. Functions and delegates get their name through
 * the same walk back from the brace.
 */
using CSUtils;

namespace CSRunTime;

public static class Parse_namespace
{
    public static CNamespace new_namespace() => CSParseUtil.Announce(nameof(Parse_namespace), new CNamespace());
}

public static class Parse_class
{
    public static CClass new_class(TokenNode curr)
    {
        if (CSParseUtil.NextBrace(curr?.nextToken?.nextToken) == null) CLog.Ex(nameof(Parse_class), "错误..........");
        return CSParseUtil.Announce(nameof(Parse_class), new CClass(""));
    }
}

public static class Parse_fun
{
    /// <summary>
    /// For Foo ( ) { the walk goes from the brace over both brackets to Foo. Near the start of the
    /// list it runs out and passes null on.
    /// </summary>
    public static CFun new_fun(TokenNode curr) => CSParseUtil.Announce(nameof(Parse_fun), Before(curr));

    /// <summary>The name stands before an empty pair of brackets.</summary>
    internal static CFun Before(TokenNode brace) => new(CSParseUtil.GetFullStrName(brace?.prevToken?.prevToken?.prevToken, false));
}

public static class Parse_delegate
{
    public static CFun new_fun(TokenNode curr) => CSParseUtil.Announce(nameof(Parse_delegate), Parse_fun.Before(curr));
}
