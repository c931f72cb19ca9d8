using System.Net;
using StageEngine;

namespace StgUtils;

/// <summary>The proxy of all web calls: the one that the host has named, else that of the system.</summary>
public sealed class AppProxy : IWebProxy
{
    static volatile WebProxy named;

    static AppProxy() => FrameLoop.Beginning += () => named = null;

    static IWebProxy Current => named ?? HttpClient.DefaultProxy;

    /// <summary>An empty address takes it back. False for one that is no address.</summary>
    public static bool Use(string address)
    {
        Uri uri = null;
        if (!string.IsNullOrEmpty(address) && !Uri.TryCreate(address, UriKind.Absolute, out uri)) return false;
        named = uri == null ? null : new WebProxy(uri);
        return true;
    }

    public ICredentials Credentials
    {
        get => Current.Credentials;
        set => Current.Credentials = value;
    }

    public Uri GetProxy(Uri destination) => Current.GetProxy(destination);

    /// <summary>The service on this machine is out of any other machine's reach.</summary>
    public bool IsBypassed(Uri host) => host.IsLoopback || Current.IsBypassed(host);
}
