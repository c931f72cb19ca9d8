/*
 * Holds MIME type names as compile-time constants, so they can also serve in switch patterns and
 * attribute arguments.
 */
namespace CSWeb;

public static class HttpContentType
{
    public const string TEXT_PLAIN = "text/plain";
    public const string APPLICATION_JSON = "application/json";
    public const string APPLICATION_OCTET_STREAM = "application/octet-stream";
    public const string WWW_FORM_URLENC = "application/x-www-form-urlencoded";
    public const string MULTIPART_FORM_DATA = "multipart/form-data";
}
