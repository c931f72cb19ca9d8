namespace CSGames;

// The groups of two and of three black keys.
public sealed partial class ExperienceRhythmGameLayer
{
    const int LowestKey = 60, HighestKey = 71;

    /// <summary>Of the note that waits for an answer; none when it has been given.</summary>
    int[] curPitchArr;
    int litPitch, litKeys;
    /// <summary>A green key that is black is hard to see: these shine on it.</summary>
    [TemplateField] SceneObject[] lamps = [];

    /// <summary>The number of keys in the group that all these pitches belong to: 2, 3 or -1.</summary>
    public static int GetKeyType(int[] pitches) => KeyData.Of(pitches).keyGroupType;

    /// <summary>For as long as a beat lasts. Each octave is right, and one is on the screen.</summary>
    public void ShowHighLight()
    {
        if (curPitchArr == null) return;
        litKeys = Math.Max(0, GetKeyType(curPitchArr));
        if (litKeys == 0) return;
        After(tempoTime, ClearHighLight);
        litPitch = KeyTouches.Shown(KeyData.LowestOf(litKeys), LowestKey, HighestKey);
        for (int i = 0; i < litKeys; i++)
        {
            keyboardManager.OnLightKeyForPitch(litPitch + 2 * i);
            lamps[i].Active = true;
            UiRect key = keyboardManager.GetKeyForPitch(litPitch + 2 * i).Rect;
            lamps[i].Transform.Position = key.ToWorldPoint(key.LocalRect.Center);
        }
    }

    public void ClearHighLight()
    {
        DropWaits(ClearHighLight);
        for (int i = 0; i < litKeys; i++)
        {
            keyboardManager.OnClearLightKey(litPitch + 2 * i);
            lamps[i].Active = false;
        }
        litKeys = 0;
    }

    public void OnKeyDownCallBack(int[] pitches)
    {
        if (pitches is not { Length: > 0 } || curPitchArr == null || !isPlay) return;
        ClearHighLight();
        if (GetKeyType(pitches[..1]) != GetKeyType(curPitchArr))
        {
            ShowHighLight();
            AudioManager.Instance.PlayMp3(Platform.PackagedFolder + "/mp3/Game/PianoGame/uhOh.mp3");
            return;
        }
        curPitchArr = null;
        engine.onBeatTap();
    }
}
