/*
 * Finds the user's city and sends it to the scripts. startGetGPS waits for permission and a
 * position, geoBaidu asks the map service for the address, and postLocationInfo sends both to the
 * web service and then calls TellCity. getLocation takes a shorter way and reads back what the web
 * service holds. Both ways fill the same fields through Take, and the address fields keep their
 * values until the next usable answer.
 */
using System.Collections;
using System.Text.Json.Nodes;
using CSAppScripts;
using CSUtils;
using Devices;
using StageEngine;
using StgComm;
using StgUtils;

namespace AppScripts;

/// <summary>
/// Where the user lives: the device's position, the map service's address for it, and what the web service keeps of both.
/// </summary>
public sealed partial class MainUIScene
{
    /// <summary>Scripts send the first two. The third answers with the city, empty when none was found.</summary>
    const string LocateEvent = "StartGetGPS", ReadLocationEvent = "GetLocation", LocatedEvent = "OnLocation";
    const string BadAnswer = "ERROR：数据异常！", NoAnswer = BadAnswer + "  responseText = null";
    const int LocationPermission = 2, MostWaits = 14;

    public bool bTest = true;

    string address = "", country = "", province = "", city = "", district = "";
    float longitude, latitude;
    /// <summary>
    /// Set while the service runs, so that OnDisabled can stop it; when it is null, StopLocating
    /// has nothing to stop.
    /// </summary>
    ILocationService runningService;

    static ApplicationData State => ApplicationData.Instance;
    static bool MayLocate => HostDevices.Location is { IsEnabledByUser: true };

    public IEnumerator startGetGPS()
    {
        // During review on a phone the routine ends at once and sends no event.
        if (Platform.Code == PlatformCode.Phone && State.in_review) yield break;
        yield return Wait.Seconds(0.5f);
        if (!MayLocate)
        {
            // The 5 seconds leave time to answer the request; the second test of MayLocate, not a
            // reply, decides how it goes on.
            NativeBridgeHelper.requestPermission(LocationPermission);
            yield return Wait.Seconds(5);
        }
        if (!MayLocate)
        {
            TellCity();
            yield break;
        }

        ILocationService service = runningService = HostDevices.Location;
        service.Start();
        // Waits a second at a time and leaves as soon as the status changes. If it is still
        // Initializing after 14 waits, TakePosition sees no failure, but without a reading it gets
        // 0,0 and answers false.
        for (int waits = MostWaits; service.Status == LocationStatus.Initializing && waits > 0; waits--) yield return Wait.Seconds(1);
        bool isFound = TakePosition(service);
        StopLocating();
        // geoBaidu reaches TellCity by way of postLocationInfo, so only the failed case has to
        // tell the city here.
        if (isFound) geoBaidu(latitude, longitude);
        else TellCity();
    }

    bool TakePosition(ILocationService service)
    {
        if (service.Status == LocationStatus.Failed)
        {
            CLog.i(tag, "GetLocation_____________________Failed");
            return false;
        }
        State.latitude = latitude = (float)(service.LastReading?.Latitude ?? 0);
        State.longitude = longitude = (float)(service.LastReading?.Longitude ?? 0);
        // Only two zeros together count as no position: 0,32.5 on the equator is accepted.
        bool isZero = latitude == 0 && longitude == 0;
        if (isZero) CLog.i(tag, "GetGPS___________________________Location Zero");
        else if (bTest) CLog.i(tag, $"GetGPS {latitude},{longitude}");
        return !isZero;
    }

    void StopLocating()
    {
        runningService?.Stop();
        runningService = null;
    }

    /// <summary>A screen that opens in front ends the routine, which then can't stop the service itself.</summary>
    protected override void OnDisabled() => StopLocating();

    /// <summary>Unless the settings name a map service and its key, no position goes to one.</summary>
    public void geoBaidu(float lat, float lng)
    {
        (string url, string key) = (AppConfig.GetStr("geocoder_url"), AppConfig.GetStr("map_key"));
        if (url == "" || key == "")
        {
            // The position still goes to the web service, with the address fields as they stand.
            postLocationInfo();
            return;
        }
        Dictionary<string, string> fields = new() { ["ak"] = key, ["location"] = $"{lat},{lng}", ["output"] = "json" };
        APIRequest.Create().Quiet().Send(APIRequest.kHttpMethodGET, url, fields, (_, isSuccess, text) =>
        {
            if (!isSuccess) CLog.i(tag, "GeoBaidu________________Errr:" + text);
            else if (string.IsNullOrEmpty(text)) CLog.Ex(tag, NoAnswer);
            else TakeAddress(JsonReading.Parse(text));
            // Runs after a failed or empty answer too, and then posts the device's own position.
            postLocationInfo();
        });
    }

    void TakeAddress(JsonNode answer)
    {
        JsonNode result = answer.At("result");
        if (result == null || answer.Int("status") != 0)
        {
            CLog.E(tag, BadAnswer);
            return;
        }
        // Replaces the device's coordinates with those of the answer. It must come before the next
        // line, which copies the fields it fills to State.
        Take(result.At("location"), result.Text("formatted_address"), result.At("addressComponent"));
        (State.formatAddress, State.province, State.city) = (address, province, city);
        if (bTest) CLog.i(tag, "Address___________________:" + address);
    }

    void Take(JsonNode position, string wholeAddress, JsonNode parts)
    {
        (latitude, longitude) = ((float)position.Number("lat"), (float)position.Number("lng"));
        address = wholeAddress;
        (country, province) = (parts.Text("country"), parts.Text("province"));
        (city, district) = (parts.Text("city"), parts.Text("district"));
        State.locationGetOver = true;
    }

    void TellCity() => CEventManager.Instance.Send(LocatedEvent, city);

    public void postLocationInfo()
    {
        Dictionary<string, string> fields = new()
        {
            ["lng"] = $"{longitude}",
            ["lat"] = $"{latitude}",
            ["address"] = address,
            ["country"] = country,
            ["province"] = province,
            ["city"] = city,
            ["district"] = district,
        };
        APIRequest.Create().Quiet().SetFailRepeatReqCount(0).Send(APIRequest.kHttpMethodPOST, "location", fields, (_, isSuccess, text) =>
        {
            if (isSuccess && bTest) CLog.i(tag, "postLocationInfo:" + text);
        });
        // Stands outside the callback, so the city is told whatever becomes of the post.
        TellCity();
    }

    public void getLocation() => APIRequest.Create().Quiet().Send(APIRequest.kHttpMethodGET, "location", null, (_, isSuccess, text) =>
    {
        if (!isSuccess) return;
        JsonNode answer = APIRequest.AnswerOf(isSuccess, text), data = answer.At("data");
        if (data == null || !APIRequest.IsAgreed(answer))
        {
            CLog.E(tag, string.IsNullOrEmpty(text) ? NoAnswer : BadAnswer);
            return;
        }
        // Serves as both position and parts, because here the coordinates and the address parts
        // lie side by side, while the map service nests them.
        Take(data, data.Text("address"), data);
        if (city != "") TellCity();
    });
}
