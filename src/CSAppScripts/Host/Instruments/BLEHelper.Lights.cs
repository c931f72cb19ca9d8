using System.Collections;
using com.quorble.Audio;
using StageEngine;

namespace CSAppScripts;

/// <summary>The lights. Only an instrument of four strings has any; a soundArr holds flat pairs of string and fret.</summary>
public sealed partial class BLEHelper
{
    const float ShowQuietest = -40, ShowLoudest = -15, ShowInterval = 0.03f;

    static readonly int[] lettersAI = [1, 4, 1, 7, 1, 11, 2, 4, 2, 7, 2, 8, 2, 9, 2, 10, 2, 11, 3, 4, 3, 8, 3, 10, 4, 4, 4, 9];

    /// <summary>Shown by <see cref="TurnOnAILight"/> in place of the letters.</summary>
    public string customLightStr;
    public bool isVolumeCosplaMode, isRandomCosplaMode;

    int[] currentTurnOnLight = [];
    Routine randomCorou;
    bool allOff;

    public int[] GetCurrentTurnOnLight() => currentTurnOnLight;

    public void TurnAllLight(bool isTurnOn) => SendBytes(LedFrames.All(isTurnOn));
    public void TurnOnAllLight() => TurnAllLight(true);
    public void TurnOffAllLight() => TurnAllLight(false);

    /// <summary>The steady frame for <see cref="SendBytes"/>.</summary>
    /// <param name="emptyLightAllFlag">An open string is lit from end to end.</param>
    public static byte[] calLedData(int stringNum, int[] soundArr, bool emptyLightAllFlag) =>
        LedFrames.Of(stringNum, soundArr ?? [], emptyLightAllFlag);
    /// <summary>One whole string, counted from 1.</summary>
    public static byte[] calStringLedData(int stringNum, int stringIndex) => calLedData(stringNum, [stringIndex, 0], true);

    public void TurnOnLight(int stringNum, int[] soundArr, bool isFlash, bool emptyLightAllFlag)
    {
        if (stringNum != LedFrames.Strings) return;
        currentTurnOnLight = soundArr;
        byte[] frame = calLedData(stringNum, soundArr, emptyLightAllFlag);
        if (isFlash) frame[1] = LedFrames.Flashing;
        SendBytes(frame);
    }

    /// <param name="fretArr">A fret for each string from the first on: 0 open, negative not played.</param>
    public void TurnOnLight(int stringNum, sbyte[] fretArr, bool isFlash, int capo) => TurnOnLight(stringNum, fretArr, [], isFlash, capo);

    public void TurnOnLight(int stringNum, sbyte[] fretArr, int[] soundArr, bool isFlash, int capo) =>
        TurnOnLight(stringNum, [.. soundArr ?? [], .. LedFrames.Chord(stringNum, fretArr ?? [], capo)], isFlash, emptyLightAllFlag: false);

    /// <summary>One whole string, counted from 0.</summary>
    public void TurnOnLight(int stringNum, int lightIndex)
    {
        if (stringNum == LedFrames.Strings) SendBytes(calStringLedData(stringNum, lightIndex + 1));
    }

    void Show(int[] positions) => TurnOnLight(LedFrames.Strings, positions, false, false);

    public void TurnOnAILight(bool onlyAI)
    {
        if (onlyAI || string.IsNullOrEmpty(customLightStr)) Show([.. lettersAI]);
        else SendCaombination(customLightStr);
    }

    /// <summary>Strings and frets as "1-3,2-5". Other text throws a <see cref="FormatException"/>.</summary>
    public void SendCaombination(string lightStr)
    {
        static int[] Pair(string part) => part.Split('-') switch
        {
            ["", ..] => [0, 0],
            [string stringNumber, string fret, ..] => [int.Parse(stringNumber), int.Parse(fret)],
            _ => throw new FormatException($"'{part}' is not a string and a fret."),
        };
        Show([.. lightStr.Split(',').SelectMany(Pair)]);
    }

    /// <summary>The level meter, for decibels from about -40 to 0.</summary>
    public void doLedBlink(float volume)
    {
        bool isSilent = volume < LedFrames.Silence;
        if (!isSilent) Show(LedFrames.Meter(volume));
        else if (!allOff) TurnOffAllLight();
        allOff = isSilent;
    }

    /// <summary>The screen that has the microphone feeds <see cref="doLedBlink"/> then.</summary>
    public void VolumeCosplaMode(bool open)
    {
        isVolumeCosplaMode = open;
        AudioProcess.enableRecordVolumeCal(open);
    }

    public void RandomCosplaMode(bool open)
    {
        isRandomCosplaMode = open && isConnected;
        if (isRandomCosplaMode) randomCorou ??= StartRoutine(RandomShow());
        else if (randomCorou != null)
        {
            StopRoutine(randomCorou);
            randomCorou = null;
        }
    }

    IEnumerator RandomShow()
    {
        float current = ShowQuietest, target = current;
        while (isConnected)
        {
            if (MathF.Abs(current - target) <= 3) target = RandomSource.Range(ShowQuietest, ShowLoudest);
            current += target > current ? 1 : -1;
            doLedBlink(current);
            yield return Wait.Seconds(ShowInterval);
        }
        isRandomCosplaMode = false;
        randomCorou = null;
    }
}
