using System.Reflection;
using System.Reflection.Emit;

namespace com.quorble.common;

/// <summary>
/// Copies what two records both have: fields of the same name. Small whole numbers fit into larger ones. Pointers, and arrays of
/// other items, are left to the caller; any other difference is a mistake. The copy is prepared once for each pair of records and then
/// costs what written lines would.
/// </summary>
public static class SharedFields
{
    public static unsafe void Copy<TFrom, TTo>(TFrom* from, ref TTo to) where TFrom : unmanaged => Pair<TFrom, TTo>.Copy(ref *from, ref to);
    public static void Copy<TFrom, TTo>(ref TFrom from, ref TTo to) => Pair<TFrom, TTo>.Copy(ref from, ref to);

    delegate void Copier<TFrom, TTo>(ref TFrom from, ref TTo to);

    static class Pair<TFrom, TTo>
    {
        public static readonly Copier<TFrom, TTo> Copy = Prepare();

        static Copier<TFrom, TTo> Prepare()
        {
            Type[] parameters = [typeof(TFrom).MakeByRefType(), typeof(TTo).MakeByRefType()];
            var method = new DynamicMethod("Copy", typeof(void), parameters, typeof(SharedFields).Module);
            ILGenerator code = method.GetILGenerator();
            foreach (FieldInfo target in typeof(TTo).GetFields())
            {
                if (typeof(TFrom).GetField(target.Name) is not FieldInfo source || source.FieldType.IsPointer) continue;
                if (!Fits(source.FieldType, target.FieldType))
                {
                    if (source.FieldType.IsArray) continue;
                    throw new InvalidOperationException($"{source.DeclaringType}.{source.Name} does not fit into {target.DeclaringType}");
                }
                code.Emit(OpCodes.Ldarg_1);
                code.Emit(OpCodes.Ldarg_0);
                code.Emit(OpCodes.Ldfld, source);
                code.Emit(OpCodes.Stfld, target);
            }
            code.Emit(OpCodes.Ret);
            return method.CreateDelegate<Copier<TFrom, TTo>>();
        }
    }

    static bool Fits(Type from, Type to) => from == to || from == typeof(byte) && to == typeof(int);
}
