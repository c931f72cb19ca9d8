/*
 * Lists the words and operators that CKeyword reads by reflection into its table. The values count
 * there, not the constant names. A public field added here becomes a keyword by itself, and it
 * must be a string, since CKeyword casts each value.
 */
namespace CSRunTime;

public static class LexConst
{
    public const string kw_public = "public", kw_using = "using", kw_static = "static", kw_override = "override";
    public const string kw_virtual = "virtual", kw_volatile = "volatile", kw_unsafe = "unsafe", kw_sealed = "sealed";
    public const string kw_sizeof = "sizeof", kw_stackalloc = "stackalloc", kw_readonly = "readonly", kw_extern = "extern";
    public const string kw_finally = "finally", kw_abstract = "abstract", kw_private = "private", kw_protected = "protected";
    public const string kw_internal = "internal", kw_interface = "interface", kw_typeof = "typeof", kw_unchecked = "unchecked";
    public const string kw_operator = "operator", kw_namespace = "namespace", kw_class = "class", kw_where = "where";
    /// <summary>
    /// "if", "for" and "foreach" are also in CKeyword's Statements and end with priority 5; "else"
    /// is not and keeps 11.
    /// </summary>
    public const string kw_if = "if", kw_else = "else", kw_for = "for", kw_foreach = "foreach";
    public const string kw_implicit = "implicit", kw_goto = "goto", kw_as = "as", kw_while = "while";
    public const string kw_do = "do", kw_get = "get", kw_set = "set", kw_return = "return";
    public const string kw_try = "try", kw_catch = "catch", kw_throw = "throw", kw_checked = "checked";
    public const string kw_const = "const", kw_delegate = "delegate", kw_var = "var", kw_void = "void";
    public const string kw_true = "true", kw_false = "false", kw_object = "object", kw_event = "event";
    public const string kw_ref = "ref", kw_out = "out", kw_params = "params", kw_enum = "enum";
    public const string kw_struct = "struct", kw_explicit = "explicit", kw_property = "property", kw_string = "string";
    public const string kw_bool = "bool", kw_float = "float", kw_int = "int", kw_byte = "byte";
    /// <summary>
    /// An entry here doesn't make the lexer cut an operator as one token. A two-character one such
    /// as "+=" needs its place in CSLexer's Pairs as well.
    /// </summary>
    public const string kw_01 = ",", kw_02 = ".", kw_03 = "=", kw_04 = "+", kw_05 = "++", kw_06 = "+=", kw_07 = "-";
    public const string kw_08 = "--", kw_09 = "-=", kw_10 = "*", kw_11 = "*=", kw_12 = "/", kw_13 = "/=", kw_14 = "(";
    public const string kw_15 = ")", kw_16 = "{", kw_17 = "}", kw_18 = "<", kw_19 = ">";
}
