using System.Globalization;

namespace CServer;

/// <summary>An address and a port. The operators compare the values; as a key each object stands for itself.</summary>
public sealed class CIPPort
{
    public string o_ip;
    public ushort o_port;

    /// <summary>"host:port"; an IPv6 address stands in square brackets.</summary>
    public CIPPort(string zIP_Pot)
    {
        int colon = zIP_Pot.LastIndexOf(':');
        Init(zIP_Pot[..colon].Trim('[', ']'), ushort.Parse(zIP_Pot[(colon + 1)..], CultureInfo.InvariantCulture));
    }

    public CIPPort(string ip, ushort port) => Init(ip, port);

    public void Init(string ip, ushort port) => (o_ip, o_port) = (ip, port);

    public static bool operator ==(CIPPort a, CIPPort b) => a?.o_port == b?.o_port && a?.o_ip == b?.o_ip;
    public static bool operator !=(CIPPort a, CIPPort b) => !(a == b);

    public override bool Equals(object other) => ReferenceEquals(this, other);
    public override int GetHashCode() => base.GetHashCode();
    public override string ToString() => $"{o_ip}:{o_port}";
}
