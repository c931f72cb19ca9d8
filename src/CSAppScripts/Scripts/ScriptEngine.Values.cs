/*
 * Moves values between the program and the Lua stack: Push puts one host value on top, and Read
 * turns the slot at an index into a host value and leaves the stack as it was. Plain values are
 * copied, lists and dictionaries become new tables, delegates become Lua functions, and other
 * objects travel as boxes, userdata that hold only a number. That number leads through objects
 * back to the object until Release clears it. All of it works on the field lua, which Home points
 * at the calling script's thread.
 */
using System.Collections;
using System.Runtime.InteropServices;
using System.Text;
using System.Text.Json;
using System.Text.Json.Nodes;
using KeraLua;
using StageEngine;

namespace CSAppScripts;

// How values go to the scripts and come back.
public sealed partial class ScriptEngine
{
    void Push(object value)
    {
        switch (value)
        {
            case null: lua.PushNil(); break;
            // The type test has already ruled out a null reference, so this catches an object that
            // only compares equal to null; otherwise it would be boxed.
            case EngineObject o when o == null: lua.PushNil(); break;
            case string s: lua.PushBuffer(Encoding.UTF8.GetBytes(s)); break;
            case bool b: lua.PushBoolean(b); break;
            case float f: lua.PushNumber(f); break;
            case double d: lua.PushNumber(d); break;
            case Enum or int or long or short or byte or sbyte or ushort or uint or char: lua.PushInteger(Convert.ToInt64(value)); break;
            // Goes back as the very same Lua value. A reference of another engine means nothing in
            // this registry and ends up as a box.
            case ScriptReference r when r.Engine == this: lua.RawGetInteger(LuaRegistry.Index, r.Reference); break;
            case JsonNode json: PushJson(json); break;
            case Delegate d: PushFunction(HostFunction.Of(d)); break;
            case HostFunction f: PushFunction(f); break;
            case IDictionary pairs:
                lua.NewTable();
                lua.CheckStack(8);
                foreach (DictionaryEntry pair in pairs)
                    if (pair.Value != null) SetField(pair.Key, pair.Value);
                break;
            case IList or ISet<string>: PushList((IEnumerable)value); break;
            default: PushBox(value); break;
        }
    }

    void PushList(IEnumerable items)
    {
        lua.NewTable();
        // Nested values pile up, as each level keeps its table on the stack while its items are
        // pushed.
        lua.CheckStack(8);
        int index = 0;
        // A null item still uses its number: "a", null, "c" fills keys 1 and 3.
        foreach (object item in items)
        {
            Push(item);
            lua.RawSetInteger(-2, ++index);
        }
    }

    void PushJson(JsonNode json)
    {
        switch (json)
        {
            case JsonArray array: PushList(array); break;
            case JsonObject fields: Push(fields.ToDictionary(f => f.Key, f => (object)f.Value)); break;
            default:
                switch (json.GetValueKind())
                {
                    case JsonValueKind.True or JsonValueKind.False: lua.PushBoolean(json.GetValue<bool>()); break;
                    case JsonValueKind.Number:
                        // 3 becomes a Lua integer; 3.5 is no long and becomes a float.
                        if (json.AsValue().TryGetValue(out long whole)) lua.PushInteger(whole); else lua.PushNumber((double)json);
                        break;
                    default: Push(json.ToString()); break;
                }
                break;
        }
    }

    void PushFunction(HostFunction function)
    {
        lua.RawGetInteger(LuaRegistry.Index, wrap);
        PushBox(function);
        lua.Call(1, 1);
    }

    void PushBox(object value)
    {
        lua.RawGetInteger(LuaRegistry.Index, boxes);
        if (ids.TryGetValue(value, out int id))
        {
            lua.RawGetInteger(-1, id);
            if (!lua.IsNil(-1))
            {
                lua.Remove(-2);
                return;
            }
            // The old box is on its way out and takes its number with it.
            lua.Pop(1);
        }
        // If box 5 is dead but not yet finalized, the object gets number 6. Release(5) then finds
        // 6 in ids and leaves that entry alone.
        ids[value] = id = ++lastId;
        objects[id] = value;
        Marshal.WriteInt32(lua.NewUserData(sizeof(int)), id);
        lua.RawGetInteger(LuaRegistry.Index, objectKind);
        lua.SetMetaTable(-2);
        lua.PushCopy(-1);
        lua.RawSetInteger(-3, id);
        lua.Remove(-2);
    }

    object Read(int index)
    {
        switch (lua.Type(index))
        {
            case LuaType.Boolean: return lua.ToBoolean(index);
            case LuaType.Number: return lua.IsInteger(index) ? (object)lua.ToInteger(index) : lua.ToNumber(index);
            case LuaType.String: return lua.ToString(index, false);
            case LuaType.Table: return new LuaTable(this, Hold(index));
            case LuaType.Function: return new LuaFunction(this, Hold(index), lua.ToPointer(index));
            case LuaType.UserData: return Unbox(index);
            default: return null;
        }
    }

    /// <summary>Null for a destroyed object.</summary>
    object Unbox(int index) =>
        objects.TryGetValue(Marshal.ReadInt32(lua.ToUserData(index)), out object value) && value.IsAlive() ? value : null;

    /// <summary>
    /// Ref pops what it stores, so a copy is given to it and the caller's slot stays.
    /// </summary>
    int Hold(int index)
    {
        lua.PushCopy(index);
        return lua.Ref(LuaRegistry.Index);
    }
}
