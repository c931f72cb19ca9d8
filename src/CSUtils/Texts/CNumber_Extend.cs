using System.Globalization;
using System.Text;
using System.Text.Json;
using System.Xml.Serialization;

namespace CSUtils;

public static class CNumber_Extend
{
    public static int Min(this int[] arr) => arr.Length == 0 ? int.MaxValue : Enumerable.Min(arr);
}
