/*
 * Walks the IL of the program's assemblies and fails when a stored engine object meets a plain
 * null test. Search goes through one method body, instruction by instruction, and remembers the
 * name of the stored object just loaded; Stored decides from a member token whether there is one.
 * The opcode table gives Search the operand sizes it needs to find the next instruction. A second
 * test runs the same Search over Samples, so the rule itself is checked on known good and bad
 * code.
 */
using System.Reflection;
using System.Reflection.Emit;
using System.Runtime.CompilerServices;
using StageEngine;
using Xunit;

namespace Stage;

/// <summary>
/// A destroyed object equals null without being null: <c>?.</c>, <c>??</c>, <c>is null</c> and <c>is { }</c> go on with dead ones.
/// This reads the compiled program and finds where a stored object is tested that way.
/// </summary>
public class NullTestRules
{
    static readonly OpCode[] codes = [.. typeof(OpCodes).GetFields().Select(f => (OpCode)f.GetValue(null))];
    /// <summary>
    /// Keys are signed 16-bit values, so two-byte codes such as 0xFE01 are negative; Search makes
    /// its key with the same cast.
    /// </summary>
    static readonly Dictionary<short, OpCode> byValue = codes.ToDictionary(c => c.Value);

    [Fact]
    public void Stored_engine_objects_are_compared_with_null_by_their_own_operator()
    {
        List<string> found = [];
        // The flags 62 are 2+4+8+16+32: declared only, instance, static, public and non-public.
        // Inherited methods are therefore not searched again under each subclass.
        foreach (string floor in (string[])["StgUtils", "StageCommon", "native", "CSAppScripts",
            "CSNotation", "CSGames", "AppScripts", "Desktop"])
            foreach (Type type in Assembly.Load(floor).GetTypes())
                foreach (MethodBase method in type.GetMembers((BindingFlags)62).OfType<MethodBase>()) Search(method, found);
        Assert.True(found.Count == 0, "Compare these with == or != instead of ?. ?? or is:\n" + string.Join("\n", found.Distinct()));
    }

    /// <summary>
    /// Only the IL of these methods matters; they are not run. The digit after Bad is what the test
    /// compares, so a new bad sample needs its number in that list too.
    /// </summary>
    sealed class Samples : Component
    {
        SceneObject stored;
        SceneObject Kept { get; set; }
        public void Bad1() => stored?.Deliver("x");
        public SceneObject Bad2() => stored ??= new SceneObject();
        public bool Bad3() => stored is null;
        public bool Bad4() => Kept is { } o && o.Active;
        public bool Bad5() => Kept is not null;
        public bool Good1() => stored == null || Kept != null && stored;
        public void Good2() { if (Kept) Kept.Deliver("x"); }
        public string Good3() => Transform.Find("a")?.Name ?? Kept.Name;
    }

    [Fact]
    public void The_search_tells_good_from_bad()
    {
        List<string> found = [];
        foreach (MethodInfo method in typeof(Samples).GetMethods((BindingFlags)62)) Search(method, found);
        // A reported Good method has no "Bad" in its text: IndexOf gives -1, so the 'a' of "Stage"
        // is read as 49 and the lists differ.
        Assert.Equal([1, 2, 3, 4, 5], found.Select(f => f[f.IndexOf("Bad") + 3] - '0').Order());
    }

    static void Search(MethodBase method, List<string> found)
    {
        // Abstract and external methods have no body and are passed over.
        byte[] il = method.GetMethodBody()?.GetILAsByteArray();
        if (il == null) return;
        string stored = null, local = null;
        for (int at = 0; at < il.Length;)
        {
            short value = il[at++];
            if (value == 0xFE) value = (short)(0xFE00 | il[at++]);
            OpCode code = byValue[value];
            int operand = at;
            // A wrong size here would make operand bytes look like opcodes. A switch holds a count
            // and then one 4-byte target for each case: three cases take 4 + 4 * 3 = 16 bytes.
            at += code.OperandType switch
            {
                OperandType.InlineNone => 0,
                OperandType.ShortInlineBrTarget or OperandType.ShortInlineI or OperandType.ShortInlineVar => 1,
                OperandType.InlineVar => 2,
                OperandType.InlineI8 or OperandType.InlineR => 8,
                OperandType.InlineSwitch => 4 + 4 * BitConverter.ToInt32(il, at),
                _ => 4,
            };
            string name = code.Name;
            if (name is "ldfld" or "ldsfld" or "call" or "callvirt") stored = Stored(method, BitConverter.ToInt32(il, operand));
            else if (name.StartsWith("brtrue") || name.StartsWith("brfalse") || name == "ldnull")
            {
                // A branch directly on the reference is what ?. and ?? compile to. With == a call
                // to the operator comes in between, and that call has already replaced stored by
                // null.
                if (stored != null && (name != "ldnull" || IsReferenceTest(il, at)))
                    found.Add($"{method.DeclaringType}.{method.Name}: {stored}");
                stored = null;
            }
            // A value that is only passed on through a local is still the stored one.
            else if (name.StartsWith("stloc")) local = stored == null ? null : Local(name, il[operand]);
            else if (name.StartsWith("ldloc")) stored = Local(name, il[operand]) == local ? stored : null;
            else if (name != "dup") stored = null;
        }
    }

    static string Local(string name, byte operand) => name.EndsWith(".s") ? operand.ToString() : name[^1..];
    /// <summary>
    /// Matches ceq (FE 01) and cgt.un (FE 03) right after ldnull, the forms of "is null" and "is
    /// not null".
    /// </summary>
    static bool IsReferenceTest(byte[] il, int at) => at + 1 < il.Length && il[at] == 0xFE && il[at + 1] is 0x01 or 0x03;

    /// <summary>The name of a field or simple property that keeps an engine object.</summary>
    static string Stored(MethodBase method, int token)
    {
        // Tokens inside generic code resolve only with the type arguments of their surroundings.
        Type[] ofType = method.DeclaringType.IsGenericType ? method.DeclaringType.GetGenericArguments() : null;
        MemberInfo member = method.Module.ResolveMember(token, ofType, method.IsGenericMethod ? method.GetGenericArguments() : null);
        // Only auto-property getters outside the engine's assembly count as storage; a getter with
        // its own body gives null.
        Type kind = member switch
        {
            FieldInfo f => f.FieldType,
            MethodInfo m when m.IsDefined(typeof(CompilerGeneratedAttribute))
                && m.Name.StartsWith("get_")
                && m.Module.Assembly != typeof(EngineObject).Assembly =>
                m.ReturnType,
            _ => null,
        };
        return kind != null && kind.IsAssignableTo(typeof(EngineObject)) ? member.Name.Replace("get_", "") : null;
    }
}
