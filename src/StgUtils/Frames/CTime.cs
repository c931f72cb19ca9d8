/*
 * Counts seconds on from the start of 1970, with no time zone applied.
 */
namespace StgUtils;

public static class CTime
{
    public static DateTime GetDateTime(long timestamp) => new DateTime(1970, 1, 1).AddSeconds(timestamp);
}
