namespace common.miniproto;

/// <summary>Which fields of a message are present. Bits beyond the last byte read as clear and are never stored.</summary>
public class ProtoBitMap(uint count)
{
    readonly byte[] m_Bits = new byte[count == 0 ? 1 : (count - 1) / 8 + 1];

    public bool HasBit(uint index) => Holds(index) && (m_Bits[index >> 3] & Mask(index)) != 0;

    public void SetBit(uint index)
    {
        if (Holds(index)) m_Bits[index >> 3] |= Mask(index);
    }

    public void ClearBit(uint index)
    {
        if (Holds(index)) m_Bits[index >> 3] &= (byte)~Mask(index);
    }

    public void Clear() => Array.Clear(m_Bits);

    bool Holds(uint index) => index >> 3 < m_Bits.Length;
    static byte Mask(uint index) => (byte)(1 << (int)(index & 7));
}
