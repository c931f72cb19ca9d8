namespace Devices;

/// <summary>Finds the channel messages in the bytes of one MIDI cable: status, first and second data byte.</summary>
public sealed class MidiParser(Action<int, int, int> found)
{
    const int FirstStatus = 0x80, FirstSystem = 0xF0, FirstRealTime = 0xF8, None = -1;

    int status = None, first = None;

    /// <summary>Bytes of the message that begins with this status, itself included.</summary>
    public static int LengthOf(int status) => status switch
    {
        >= 0xC0 and < 0xE0 or 0xF1 or 0xF3 => 2,
        < FirstSystem or 0xF2 => 3,
        _ => 1,
    };

    public void Take(ReadOnlySpan<byte> bytes)
    {
        foreach (byte next in bytes)
        {
            // Clock and keep-alive bytes may stand in the middle of a message.
            if (next >= FirstRealTime) continue;
            if (next >= FirstStatus) (status, first) = (next < FirstSystem ? next : None, None);
            else if (status != None) TakeData(next);
        }
    }

    /// <summary>The status stays, since a device need not repeat it.</summary>
    void TakeData(int data)
    {
        if (LengthOf(status) == 2) found(status, data, 0);
        else if (first == None) first = data;
        else
        {
            found(status, first, data);
            first = None;
        }
    }
}
