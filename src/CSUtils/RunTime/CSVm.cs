using System.Text;

namespace CSRunTime;

/// <summary>The root of a tree of scopes. Every parsed text adds to it; nothing is run.</summary>
public sealed class CSVm : CScope
{
    public CSVm() => name = "CSVm";

    public void Parse(string fullPath) => Parse(File.ReadAllText(fullPath), Path.GetFileName(fullPath));

    public void Parse(string codeStr, string fileName)
    {
        TokenNode curr = CSLexer.Lexer(codeStr, true);
        CSParse.Parse(this, ref curr, this);
    }

    public override string ToString()
    {
        StringBuilder dump = new("\n");
        ToString(dump, "");
        return dump.ToString();
    }
}
