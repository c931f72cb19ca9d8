/*
 * Pins down how source text is cut into tokens and how these become a tree of scopes. Each test
 * writes the result as one short string, so a case shows text and outcome side by side. Broken
 * text is among the cases: it must give a result and not an error.
 */
using CSRunTime;
using Xunit;

namespace Developer;

[Collection("stage")]
public sealed class SourceParserTests
{
    /// <summary>Keywords are marked with K, strings with S; a line end is written as a slash and n.</summary>
    [Theory]
    [InlineData("a += b;\n", @"a K+= b \n")]
    [InlineData("i++;", "i K++")]
    [InlineData("x==y&&z;\n", @"x == y && z \n")]
    [InlineData("a~=b;\n", @"a ~= b \n")]
    [InlineData("a /* c */ b /*/ c;\n", @"a b c \n")]
    [InlineData("a:b c;\n", @"a :b c \n")]
    [InlineData("Class class;\n", @"Class Kclass \n")]
    [InlineData("x.y(1.5f);\n", @"x K. y K( 1 K. 5f K) \n")]
    [InlineData("// note\n\tint v;\n", @"\n Kint v \n")]
    [InlineData("if (a) { } b", "Kif K( a K) K{ K}")]
    [InlineData("""x $"a\"b" "c\\" "open""", """x Sa\"b Sc\\ Sopen""")]
    [InlineData("\"", "S")]
    public void Text_is_cut_into_tokens(string text, string expected)
    {
        List<string> tokens = [];
        for (TokenNode token = CSLexer.Lexer(text, false); token.tokenStr != null; token = token.nextToken)
            tokens.Add(token.type switch
            {
                ELexType.e02_Keyword => "K" + token.tokenStr,
                ELexType.e04_str => "S" + token.tokenStr,
                ELexType.e05_endLine => @"\n",
                _ => token.tokenStr,
            });
        Assert.Equal(expected, string.Join(' ', tokens));
    }

    [Theory]
    [InlineData("", "CSVm(.Unknown.){ }")]
    [InlineData("namespace A.B {\nclass C {\nvoid F() {\nif (x) { }\n}\n}\n}\n",
        "CSVm(..Unknown..){|___.A.B(..NameSpace..){|___.___.(..Class..){|___.___.___.({)(..Fun..){"
        + "|___.___.___.___.if(.If.){ }|___.___.___.}|___.___.}|___.}|}")]
    [InlineData("class C { int P { get; set; } void F() { try { } catch { } } }",
        "CSVm(..Unknown..){|___.(..Class..){|___.___.({)(..Fun..){|___.___.___.get(.GetSet.){ }|___.___.___.set(.GetSet.){ }"
        + "|___.___.___.try(.TryCatch.){ }|___.___.}|___.}|}")]
    [InlineData("where using namespace ", "CSVm(.Unknown.){ }")]
    [InlineData("){ get ", "CSVm(..Unknown..){|___.({)(..GetSet..){|___.___.get(.GetSet.){ }|___.}|}")]
    [InlineData("class ", "CSVm(..Unknown..){|___.(.Class.){ }|}")]
    public void Tokens_become_a_tree_of_scopes(string text, string lines)
    {
        CSVm vm = new();
        vm.Parse(text, "");
        // Each bar stands for a line end. A scope with nothing in it is closed on its own line
        // with single dots, as "if(.If.){ }"; one with scopes inside has double dots. A property's
        // get and set are listed in the same Fun scope as the try that follows them.
        Assert.Equal("\n" + lines.Replace("|", "\r\n") + "\r\n", vm.ToString());
    }
}
