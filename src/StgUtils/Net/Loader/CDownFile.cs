using System.Collections;
using CSUtils;
using StageEngine;

namespace StgUtils.Loader;

/// <summary>Routines that fetch one answer as bytes; the callback gets null when that fails.</summary>
public sealed class CDownFile : Component
{
    public IEnumerator I_HttGet(string url, int timeout, Action<byte[]> callback) => Fetch(new("GET", url) { Timeout = timeout }, callback);

    public IEnumerator I_HttpGet3(string url, byte[] data, Action<byte[]> callback) => I_HttGet(url, 0, callback);

    /// <summary>Despite its name a GET, with the data as its body: its peers expect it so.</summary>
    public IEnumerator I_HttpPost3(string url, byte[] data, Action<byte[]> callback) =>
        Fetch(new("GET", url) { Timeout = 0, RawBytes = data }, callback);

    IEnumerator Fetch(WebCall call, Action<byte[]> callback) => call.SendInRoutine(this, () =>
    {
        if (call.IsError()) CLog.E("CDownFile2", "服务器列表获取失败______");
        callback(call.IsSuccess ? call.Bytes : null);
    });
}
