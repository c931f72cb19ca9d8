using System.Globalization;
using StageEngine;

namespace StgUtils;

/// <summary>Timed lines of a subtitle file. Blocks end with an empty line, lines with CR LF; one line of text a block counts, unless all are asked for.</summary>
public sealed class CSubtitle
{
    public sealed class CText
    {
        public int index;
        /// <summary>Seconds.</summary>
        public float startTime, endTime;
        public string text;

        /// <summary>Null when it has no number, time and text.</summary>
        public static CText Parse(string block, int index, bool isWhole = false)
        {
            string[] lines = block.Split("\r\n", StringSplitOptions.RemoveEmptyEntries);
            if (lines.Length < 3) return null;
            string[] times = lines[1].Split("-->", StringSplitOptions.RemoveEmptyEntries);
            return new CText
            {
                index = index,
                startTime = TimeParse(times[0]),
                endTime = times.Length < 2 ? -1 : TimeParse(times[1]),
                text = isWhole ? string.Join('\n', lines[2..]) : lines[2],
            };
        }

        /// <summary>"hh:mm:ss,mmm" in seconds, -1 for anything else.</summary>
        public static float TimeParse(string time)
        {
            string[] parts = time.Split(':', ',');
            if (parts.Length < 4) return -1;
            Span<float> n = stackalloc float[4];
            for (int i = 0; i < 4; i++)
                if (!float.TryParse(parts[i], NumberStyles.Float, CultureInfo.InvariantCulture, out n[i])) return -1;
            return n[0] * 3600 + n[1] * 60 + n[2] + n[3] / 1000;
        }

        public override string ToString() => string.Create(CultureInfo.InvariantCulture, $"{index}/({startTime}_{endTime})");
    }

    /// <summary>By start time.</summary>
    public CText[] textArr = [];
    public CText currText;

    /// <param name="isWhole">All lines of a block count.</param>
    public static CSubtitle Parse(string dataStr, bool isWhole = false)
    {
        CText[] texts =
        [
            .. dataStr.Split("\r\n\r\n", StringSplitOptions.RemoveEmptyEntries)
                .Select((block, i) => CText.Parse(block, i, isWhole))
                .Where(t => t != null)
                .OrderBy(t => t.startTime)
        ];
        for (int i = 0; i < texts.Length; i++) texts[i].index = i;
        return new CSubtitle { textArr = texts, currText = texts.FirstOrDefault() };
    }

    /// <summary>Writes the line of this moment, or none.</summary>
    public void IUpdate(Text m_text, double currPlayTime) => m_text.Value = LineAt(currPlayTime);

    string LineAt(double time)
    {
        if (currText == null) currText = _LoopGet(time, null, 1);
        if (currText == null) return "";
        if (currText.startTime <= time && time < currText.endTime) return currText.text;
        // At the very end nothing shows, but the search for the next line has not begun.
        if (time == currText.endTime) return "";
        currText = _LoopGet(time, currText, time > currText.endTime ? 1 : -1);
        return currText == null ? "" : currText.text;
    }

    /// <summary>From an entry forwards or backwards to the one that shows at a time; null between two lines.</summary>
    CText _LoopGet(double time, CText from, int diff)
    {
        int at = from == null ? 0 : from.index;
        if (diff > 0)
        {
            while (at < textArr.Length && time > textArr[at].endTime) at++;
            return at < textArr.Length && time >= textArr[at].startTime ? textArr[at] : null;
        }
        while (at >= 0 && time < textArr[at].startTime) at--;
        return at >= 0 && textArr[at].endTime >= time ? textArr[at] : null;
    }
}
