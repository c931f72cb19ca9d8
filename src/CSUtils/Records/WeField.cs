namespace CSUtils;

/// <summary>One field of one record.</summary>
public sealed class WeField(WeProto weProto, AField aField)
{
    public WeProto weProto { get; } = weProto;
    public AField aField { get; } = aField.BoundTo(weProto);
    public int index => aField.o_index;
    public object value { get => weProto[index]; set => weProto.Store(aField, value); }
    /// <summary>What the last binary file gave the field, whatever was done to it since.</summary>
    public object tempInitValue;
    /// <summary>Where the value began in the bytes last read or written.</summary>
    public int writeStartPos { get; internal set; }

    public override string ToString() => $"{index}/{aField.eFieldType}/{aField.fieldName}/{aField.chineseName}";
}
