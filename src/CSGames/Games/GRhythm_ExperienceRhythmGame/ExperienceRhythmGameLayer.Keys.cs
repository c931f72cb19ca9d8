namespace CSGames;

// The groups of two and of three black keys.
public sealed partial class ExperienceRhythmGameLayer
{
    const int NoGroup = -1, Octaves = 7, Octave = 12;
    /// <summary>C sharp and F sharp of the lowest whole octave; a group goes up from there in whole steps.</summary>
    const int TwoBlackKeys = 25, ThreeBlackKeys = 30;

    /// <summary>Of the note that waits for an answer; none when it has been given.</summary>
    int[] curPitchArr;
    int litPitch, litKeys;
    /// <summary>A green key that is black is hard to see: these shine on it.</summary>
    [TemplateField] SceneObject[] lamps = [];

    static int LowestOf(int keys) => keys == 2 ? TwoBlackKeys : ThreeBlackKeys;

    /// <summary>The number of keys in the group that all these pitches belong to: 2, 3 or -1.</summary>
    public static int GetKeyType(int[] pitches) => pitches is not { Length: > 0 } ? NoGroup : IsInGroup(pitches, 2) ? 2 : IsInGroup(pitches, 3) ? 3 : NoGroup;

    static bool IsInGroup(int[] pitches, int keys)
    {
        for (int i = 0; i < pitches.Length; i++)
        {
            int above = pitches[i] - LowestOf(keys), step = above % Octave;
            if (above < 0 || above / Octave >= Octaves || step % 2 != 0 || step / 2 >= keys) return false;
            // The upper keys of a group follow their neighbour.
            if (i > 0 && step > 0 && Math.Abs(pitches[i] - pitches[i - 1]) is not (2 or 4)) return false;
        }
        return true;
    }

    void ShowHighLight()
    {
        if (curPitchArr == null) return;
        litKeys = Math.Max(0, GetKeyType(curPitchArr));
        if (litKeys == 0) return;
        int lowest = LowestOf(litKeys);
        litPitch = lowest + (curPitchArr[0] - lowest) / Octave * Octave;
        for (int i = 0; i < litKeys; i++)
        {
            keyboardManager.OnLightKeyForPitch(litPitch + 2 * i);
            lamps[i].Active = true;
            UiRect key = keyboardManager.GetKeyForPitch(litPitch + 2 * i).Rect;
            lamps[i].Transform.Position = key.ToWorldPoint(key.LocalRect.Center);
        }
    }

    void ClearHighLight()
    {
        for (int i = 0; i < litKeys; i++)
        {
            keyboardManager.OnClearLightKey(litPitch + 2 * i);
            lamps[i].Active = false;
        }
        litKeys = 0;
    }

    void OnKeyDownCallBack(int[] pitches)
    {
        if (pitches == null || curPitchArr == null || !isPlay) return;
        ClearHighLight();
        if (GetKeyType(pitches) != GetKeyType(curPitchArr))
        {
            ShowHighLight();
            AudioManager.Instance.PlayMp3(Platform.PackagedFolder + "/mp3/Game/PianoGame/uhOh.mp3");
            return;
        }
        curPitchArr = null;
        engine.onBeatTap();
    }
}
