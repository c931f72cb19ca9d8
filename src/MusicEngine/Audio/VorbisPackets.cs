using NVorbis;
using NVorbis.Contracts;
using NVorbis.Ogg;
using IPacketProvider = NVorbis.Contracts.IPacketProvider;

namespace MusicEngine.Audio;

/// <summary>
/// The packets of the first sound in an Ogg file, none of them marked as the last: the decoder shortens that one by the length that the
/// file gives, and with a damaged length it never comes to an end. Whoever reads must stop at the length.
/// </summary>
sealed class VorbisPackets(IPacketProvider packets) : IPacketProvider
{
    public static StreamDecoder Open(Stream file)
    {
        IPacketProvider first = null;
        var container = new ContainerReader(file, false)
        {
            NewStreamCallback = found =>
            {
                first ??= found;
                return true;
            },
        };
        return container.TryInit() && first != null
            ? new StreamDecoder(new VorbisPackets(first))
            : throw new InvalidDataException("It holds no sound.");
    }

    public bool CanSeek => packets.CanSeek;
    public int StreamSerial => packets.StreamSerial;
    public long GetGranuleCount() => packets.GetGranuleCount();
    public long SeekTo(long position, int preRoll, GetPacketGranuleCount count) => packets.SeekTo(position, preRoll, count);
    public IPacket GetNextPacket() => Unmarked(packets.GetNextPacket());
    public IPacket PeekNextPacket() => Unmarked(packets.PeekNextPacket());

    static IPacket Unmarked(IPacket packet)
    {
        if (packet is DataPacket data) data.IsEndOfStream = false;
        return packet;
    }
}
