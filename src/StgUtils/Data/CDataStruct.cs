using System.Numerics;
using CSUtils;

namespace StgUtils;

/// <summary>
/// A value under a key of the player's data that tells its listeners about
/// every assignment. Without a key it lives in memory.
/// </summary>
public abstract class CDataStruct<T>(string tag, T defaultValue)
{
    public string tag = tag;
    public event Action<T> d_ChangleEvent;
    T defaultValue = defaultValue;

    protected abstract string ListenerError { get; }
    protected abstract T Read(string key, T defaultValue);
    protected abstract void Write(string key, T value);
    protected virtual bool Accepts(T value) => true;

    protected void Seed()
    {
        if (!string.IsNullOrEmpty(tag) && !CPlayerPrefs.HasKey(tag)) Write(tag, defaultValue);
    }

    public T Value
    {
        get => tag == null ? defaultValue : Read(tag, defaultValue);
        set
        {
            if (!Accepts(value)) return;
            if (tag == null) defaultValue = value;
            else Write(tag, value);
            try { d_ChangleEvent?.Invoke(value); }
            catch (Exception e) { CLog.Ex(tag, ListenerError, e); }
        }
    }
}

/// <summary>A number that refuses what lies below zero, unless it may.</summary>
public abstract class CNumberData<T> : CDataStruct<T> where T : INumber<T>
{
    readonly bool isCanLessThanZero;

    protected CNumberData(string tag, T defaultValue, bool isCanLessThanZero) : base(tag, defaultValue)
    {
        this.isCanLessThanZero = isCanLessThanZero;
        Seed();
    }

    protected abstract string Refusal { get; }

    protected override bool Accepts(T value)
    {
        if (isCanLessThanZero || !(value < T.Zero)) return true;
        CLog.E(tag, $"{Refusal}{tag}___{value}");
        return false;
    }
}

public sealed class CLongData(string tag = null, long defaultValue = 0, bool isCanLessThanZero = true)
    : CNumberData<long>(tag, defaultValue, isCanLessThanZero)
{
    protected override string ListenerError => "LongData改变事件出错___";
    protected override string Refusal => "LongData数据存储出错____";
    protected override long Read(string key, long defaultValue) => CPlayerPrefs.GetLong(key, defaultValue);
    protected override void Write(string key, long value) => CPlayerPrefs.SetLong(key, value);
}

public sealed class CDoubleData(string tag = null, double defaultValue = 0, bool isCanLessThanZero = true)
    : CNumberData<double>(tag, defaultValue, isCanLessThanZero)
{
    protected override string ListenerError => "floatData改变事件出错____";
    protected override string Refusal => "floatData数据存储出错____";
    protected override double Read(string key, double defaultValue) => CPlayerPrefs.GetDouble(key, defaultValue);
    protected override void Write(string key, double value) => CPlayerPrefs.SetDouble(key, value);
}

public sealed class CStringData : CDataStruct<string>
{
    public CStringData(string tag = null, string defaultValue = "") : base(tag, defaultValue) => Seed();
    protected override string ListenerError => "StringData改变事件出错____";
    protected override string Read(string key, string defaultValue) => CPlayerPrefs.GetString(key, defaultValue);
    protected override void Write(string key, string value) => CPlayerPrefs.SetString(key, value);
}

/// <summary>Stored as 1 and 0.</summary>
public sealed class CBoolData : CDataStruct<bool>
{
    public CBoolData(string tag = null, bool defaultValue = false) : base(tag, defaultValue) => Seed();
    protected override string ListenerError => "LongData改变事件出错___";
    protected override bool Read(string key, bool defaultValue) => CPlayerPrefs.GetLong(key, defaultValue ? 1 : 0) == 1;
    protected override void Write(string key, bool value) => CPlayerPrefs.SetLong(key, value ? 1 : 0);
}
