using System.Reflection;

namespace CSUtils;

/// <summary>Finds types by name across modules, and describes members in the words that generated source needs.</summary>
public static class CBaseType_WeProtoExtend
{
    const string tag = "CBaseType_Extend";
    /// <summary>The kinds of a signature; only plain ones can be wrapped as they are.</summary>
    public const int Plain = 1, Generic = 2, ByReference = 4, Pointer = 8;

    public static readonly Type objectType0 = typeof(object), objectType1 = typeof(WeProto), voidType = typeof(void);
    public static Assembly[] envAssemblyArr { get; private set; } = [];

    public static void AddAssembly(params Assembly[] assemblyArr) => envAssemblyArr = [.. envAssemblyArr.Union(assemblyArr ?? [])];

    /// <summary>Looks in the given modules, then in all known ones. The given ones are known from then on.</summary>
    public static Type GetType(string typeName, params Assembly[] assemblyArr)
    {
        AddAssembly(assemblyArr);
        Assembly[] modules = [.. assemblyArr ?? [], .. envAssemblyArr, objectType1.Assembly, objectType0.Assembly];
        foreach (Assembly module in modules)
            if (!string.IsNullOrEmpty(typeName) && module.GetType(typeName) is { } found) return found;
        CLog.Ee(tag, "错误.获取WeProto类型失败........-->" + typeName);
        return null;
    }

    public static Type GetArraySubType(Type type, params Assembly[] assemblyArr) =>
        GetArraySubType(type.FullName, assemblyArr is { Length: > 0 } ? assemblyArr : [type.Assembly]);

    public static Type GetArraySubType(string typeName, params Assembly[] assemblyArr) => GetType(typeName.Replace("[]", ""), assemblyArr);
    public static Type[] GetSubTypeArr(Type type) => type.IsArray ? [CBaseType.GetSubType(type)] : type.GetGenericArguments();

    /// <summary>The type of a field or a property; null for other members.</summary>
    public static Type GetCurrType(MemberInfo member, out bool isPrivate)
    {
        (Type type, isPrivate) = member switch
        {
            FieldInfo field => (field.FieldType, field.IsPrivate),
            PropertyInfo property => (property.PropertyType, property.GetAccessors(true).All(accessor => accessor.IsPrivate)),
            _ => (null, false),
        };
        return type;
    }

    /// <summary>What a callback takes; when it takes nothing, what it gives.</summary>
    public static Type[] GetDelegateSubType(Type type, out bool isHasReturnParam)
    {
        MethodInfo invoke = type?.GetMethod("Invoke");
        Type[] taken = [.. invoke?.GetParameters().Select(parameter => parameter.ParameterType) ?? []];
        isHasReturnParam = invoke != null && taken.Length == 0 && invoke.ReturnType != voidType;
        return isHasReturnParam ? [invoke.ReturnType] : taken;
    }

    public static bool IsStatic(Type type) => type.IsAbstract && type.IsSealed && type.GetConstructor([]) == null;
    public static string GetOutRef(ParameterInfo parameter) => parameter.IsOut ? "out " : parameter.ParameterType.IsByRef ? "ref " : null;

    public static string GetTypeDefValueStr(ParameterInfo parameter, bool isShowOutRef)
    {
        string passing = isShowOutRef ? GetOutRef(parameter) : null;
        Type type = parameter.ParameterType.IsByRef ? parameter.ParameterType.GetElementType() : parameter.ParameterType;
        return CBaseType.GetEType(type) switch
        {
            EBaseType.e001_bool => passing + "false",
            >= EBaseType.e002_sbyte and <= EBaseType.e011_ulong => passing + "0",
            EBaseType.e012_string => passing + " \"\"",
            // An array can't be made without a length.
            _ when type.IsArray => passing + "null",
            >= EBaseType.e017_Enum and <= EBaseType.e037_dic or EBaseType.e041_struct =>
                CBaseType._structTypeName_structDefValueDic.GetValueOrDefault(type.FullName) ?? $"new {CBaseType.GetCSClassName(type)}()",
            _ => passing + "null",
        };
    }

    /// <param name="outInitStr">Statements that give every out parameter a value.</param>
    /// <param name="varTypeArr">The list of types; the next has types and names, the last names.</param>
    public static int Fun_GetPara(ParameterInfo[] paraArr, out string outInitStr, out string varTypeArr,
        out string varType_VarArr, out string varArr)
    {
        paraArr ??= [];
        static string Typed(ParameterInfo p) => GetOutRef(p) + CBaseType.GetCSClassName(p.ParameterType).Replace("&", "");
        varTypeArr = string.Join(", ", paraArr.Select(Typed));
        varType_VarArr = string.Join(", ", paraArr.Select(p => Typed(p) + " " + p.Name));
        varArr = string.Join(", ", paraArr.Select(p => GetOutRef(p) + p.Name));
        outInitStr = string.Concat(paraArr.Where(p => p.IsOut).Select(p => $"{p.Name}={GetTypeDefValueStr(p, false)}; "));

        int kind = Plain;
        foreach (ParameterInfo parameter in paraArr)
            if (GetOutRef(parameter) != null) kind = ByReference;
            else if (parameter.ParameterType.FullName == null) kind = Generic;
        return kind == Plain && varType_VarArr.Contains('*') ? Pointer : kind;
    }

    public static int Fun_GetParaBase(MethodBase method, out ParameterInfo[] paraArr, out string outInitStr,
        out string varTypeArr, out string varType_VarArr, out string varArr)
    {
        paraArr = method.GetParameters() is { Length: > 0 } parameters ? parameters : null;
        return Fun_GetPara(paraArr, out outInitStr, out varTypeArr, out varType_VarArr, out varArr);
    }

    /// <param name="varRunTypeArr">The types of the parameters and of the result.</param>
    public static int Fun_GetPara(
        MethodInfo method, out ParameterInfo[] paraArr, out Type returnType, out string outInitStr,
        out string varTypeArr, out string varType_VarArr, out string varArr, out string varRunTypeArr)
    {
        returnType = method.ReturnType == voidType ? null : method.ReturnType;
        int kind = Fun_GetParaBase(method, out paraArr, out outInitStr, out varTypeArr, out varType_VarArr, out varArr);
        varRunTypeArr = varTypeArr;
        if (returnType != null) varRunTypeArr += (paraArr == null ? "" : ", ") + CBaseType.GetCSClassName(returnType);

        if (kind != Plain) return kind;
        if (method.ReturnType.IsByRef) return ByReference;
        if (method.IsGenericMethod) return Generic;
        if (varRunTypeArr.Contains('*')) return Pointer;
        return method.ReturnType.FullName == null ? Generic : Plain;
    }

    public static string Fun_GetPublicStr(MethodBase method, out string log)
    {
        log = $"//IsPrivate={method.IsPrivate}..IsConstructor={method.IsConstructor}..IsFamily={method.IsFamily}..IsFinal={method.IsFinal}"
            + $"..IsGenericMethod={method.IsGenericMethod}..IsSecurityCritical={method.IsSecurityCritical}"
            + $"..IsSecurityTransparent={method.IsSecurityTransparent}..IsSpecialName={method.IsSpecialName}";
        return method switch
        {
            { IsPublic: true } => "public",
            { IsFamily: true } or { IsFamilyOrAssembly: true } => "protected",
            { IsAssembly: true } => "internal",
            { IsFamilyAndAssembly: true } => "private protected",
            { IsFinal: true } => "sealed",
            _ => "private",
        };
    }

    /// <summary>Describes the constructor with the fewest parameters that is not private.</summary>
    /// <param name="baseC">The call of it with default values, for a derived class.</param>
    public static void Class_GetConstructors(
        Type type, out bool isPublic, out ParameterInfo[] paraArr, out string outInitStr, out string baseC,
        out string varTypeArr, out string varType_VarArr, out string varArr)
    {
        ConstructorInfo[] all = type.GetConstructors(BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic);
        ConstructorInfo chosen = all.Where(each => !each.IsPrivate).MinBy(each => each.GetParameters().Length);
        isPublic = chosen == null ? all.Length == 0 : !chosen.IsAssembly;
        paraArr = chosen?.GetParameters();
        Fun_GetPara(paraArr, out outInitStr, out varTypeArr, out varType_VarArr, out varArr);
        baseC = paraArr is { Length: > 0 } ? $":base({string.Join(',', paraArr.Select(p => GetTypeDefValueStr(p, true)))})" : "";
    }
}
