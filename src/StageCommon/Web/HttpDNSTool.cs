using System.Net;
using CSUtils;
using StageEngine;
using StgUtils;

namespace StgComm;

/// <summary>
/// Finds the service's hosts when the usual name service fails: asks a resolver over HTTPS, keeps the quickest address of each.
/// Off unless the settings name a resolver and switch it on.
/// </summary>
public sealed class HttpDNSTool : Singleton<HttpDNSTool>
{
    const int MostQueries = 6;
    const float ShortestPause = 5;

    readonly Dictionary<string, string> cachedDomainIp = [];
    readonly Dictionary<string, int> testedDomainTime = [];
    int queryTimes;
    double lastReqTime;
    string lastReqLocalIp;

    static string ServerUrl => AppConfig.GetStr("httpDNS_url", "");
    /// <summary>The names to ask for follow, with commas between them.</summary>
    static string dnsServerUrl => $"{ServerUrl}/d?token={AppConfig.GetStr("httpDNS_token", "")}&clientip=1&query=1&dn=";
    static string[] domainList =>
        AppConfig.GetStr("httpDNS_domains", "")
            .Split(',', StringSplitOptions.RemoveEmptyEntries | StringSplitOptions.TrimEntries);

    static void DebugLog(string text) => Platform.Log(LogKind.Error, "HTTPDNS : " + text);

    public string getHostName(string url) => Uri.TryCreate(url, UriKind.Absolute, out Uri uri) ? uri.IdnHost : "";
    public string getIp(string domain) => cachedDomainIp.GetValueOrDefault(domain);
    public bool hasCachedDoaminIP(string url) => cachedDomainIp.ContainsKey(getHostName(url));

    public void StartCheckDNS(string log)
    {
        CLog.E("HttpDNSTool", "开始解析ip......" + Secrets.Hide(log));
        cachedDomainIp.Clear();
        testedDomainTime.Clear();
        QueryDomain(string.Join(',', domainList));
    }

    /// <summary>Only after the network has changed, and not too often.</summary>
    public void ResetCheckDNS(string log)
    {
        if (!APIRequest.bUseHttpDNS || Time.RealNow - lastReqTime < ShortestPause) return;
        string address = LocalIP.GetLocalIP();
        if (address == lastReqLocalIp) return;
        (lastReqLocalIp, lastReqTime) = (address, Time.RealNow);
        StartCheckDNS(log);
    }

    public void QueryDomain(string domains)
    {
        if (ServerUrl == "" || domains == "" || Platform.Network == NetworkKind.None) return;
        queryTimes = 0;
        Query(domains);
    }

    void Query(string domains)
    {
        string address = dnsServerUrl + domains;
        DebugLog("GET " + Secrets.Hide(address));
        new WebCall("GET", address) { Timeout = 5, ConnectTimeout = 5 }.Send(call =>
        {
            if (call.IsSuccess && call.Text != "")
            {
                TakeAnswer(call.Text, address);
                return;
            }
            DebugLog($"DNS request faild {call.State}");
            LogTracker.LogWithURL(address, $"DNS request faild {call.State}", LogTrackerType.NetworkError);
            if (++queryTimes < MostQueries) Query(domains);
            else DebugLog("DNS request faild 6次都失败 ");
        });
    }

    void TakeAnswer(string text, string address)
    {
        if (text.Contains('\n') || text.Contains(':'))
        {
            foreach (string line in text.Split('\n')) dealDomainResult(line);
            return;
        }
        string error = $"dns query error, responseText = {text} - {Secrets.Hide(address)}";
        DebugLog(error);
        LogTracker.LogWithURL(address, error, LogTrackerType.NetworkError);
    }

    /// <summary>"name.:address;address|own address"</summary>
    void dealDomainResult(string line)
    {
        DebugLog("dealDomainResult -> " + line);
        string[] parts = line.Trim().Split(':', 2);
        string[] addresses = parts.Length < 2 ? [] : [.. parts[1].Split('|')[0].Split(';').Where(a => IPAddress.TryParse(a, out _))];
        if (parts[0].Length < 2 || addresses.Length == 0)
        {
            DebugLog("dns dealDomainResult error, domain : " + line);
            return;
        }
        string domain = parts[0].TrimEnd('.');
        cachedDomainIp[domain] = addresses[0];
        if (addresses.Length == 1) DebugLog($"域名只有一个IP: {domain} -> {addresses[0]}");
        else Array.ForEach(addresses, address => StagePingTool.Instance.SendPing(domain, address, testIpCallback));
    }

    void testIpCallback(string domain, string ip, int time)
    {
        DebugLog($"域名测速结果: {domain} -> {ip} -> {time}ms");
        if (testedDomainTime.TryAdd(domain, time)
            || time == -1
            || testedDomainTime[domain] != -1 && time >= testedDomainTime[domain])
            return;
        testedDomainTime[domain] = time;
        cachedDomainIp[domain] = ip;
        DebugLog($"{domain}->{ip} 这个速度比较快！");
    }
}
