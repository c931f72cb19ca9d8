using static pianoFinger.code.Constant;

namespace pianoFinger.code.mode;

/// <summary>A hand at one moment. It covers five neighbouring white keys; fingers count from 0 (thumb).</summary>
public sealed class HandEvent(int handleType)
{
    public const int HANDLE_TYPE_LEFT = 1, HANDLE_TYPE_RIGHT = 2;
    public const int FINGER_TYPE_ACROSS = 1, FINGER_TYPE_STRIDE = 2, FINGER_TYPE_EXPEND = 3, FINGER_TYPE_SHRINK = 4,
        FINGER_TYPE_EXCHANGE = 5, FINGER_TYPE_MOVE = 6;

    static readonly string[] names = ["default", "穿", "跨", "扩", "缩", "换", "移"];

    public readonly int handleType = handleType;
    /// <summary>The pitch under each finger, 0 for one in the air. Null while the hand rests.</summary>
    public int[] keyArr;
    /// <summary>The move that led here.</summary>
    public int type;

    public static string GetName(int type) => names[type];

    public int[] keyDownArr => Array.ConvertAll(keyArr ?? new int[5], key => key != 0 ? 1 : 0);
    public int[] GetDownThumbArr() => [.. Enumerable.Range(0, 5).Where(IsDown)];
    public int[] GetDownKeys() => Array.ConvertAll(GetDownThumbArr(), finger => keyArr[finger]);
    public int DownLocation => GetDownThumbArr().FirstOrDefault();
    public bool IsMultitone => GetDownThumbArr().Length > 1;
    public bool IsDown(int finger) => keyArr != null && keyArr[finger] != 0;

    public HandEvent Press(int finger, int key)
    {
        (keyArr ??= new int[5])[Math.Clamp(finger, 0, 4)] = key;
        return this;
    }

    /// <summary>By how many white keys a key lies above the hand, or below it when negative; 0 under it.</summary>
    public int getDistance(int key)
    {
        if (handleType is not (HANDLE_TYPE_LEFT or HANDLE_TYPE_RIGHT)) throw new InvalidOperationException("没有初始化左右手");
        bool isLeft = handleType == HANDLE_TYPE_LEFT;
        int finger = DownLocation, held = keyArr[finger];
        int start = WhiteAbove(held) - (isLeft ? 4 - finger : finger);
        int lowest = Math.Max(start, 0), highest = Math.Min(start + 4, LastWhite);
        if (key < WhiteKeyAt(lowest)) return WhiteAbove(key) - lowest;
        if (key <= WhiteKeyAt(highest)) return 0;
        return (isLeft && !KeyIsWhite(held) ? WhiteAbove(key) : BasePianoFingerProcess.getKeyIndexOfWhite(key)) - highest;
    }
}
