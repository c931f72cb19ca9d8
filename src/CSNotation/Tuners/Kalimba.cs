using CSAppScripts;
using StageEngine;

namespace com.quorble.Tuner;

/// <summary>The kalimba as it is held: the lowest tine in the middle, the others in turn to both sides, shorter and shorter.</summary>
public sealed class Kalimba : Component
{
    /// <summary>The longest tine, what the shortest come near to, and how much shorter each is than the one before.</summary>
    const float modelHight = 290, headOff = 36, scale = 0.9438f;

    /// <summary>From the lowest tine up. Smaller kalimbas have the first of these.</summary>
    public static readonly TunerRule[] defaultRule =
    [
        new(0, "C4", 261.6f, 256, 268, 1, "1"), new(1, "D4", 293.6f, 288, 298, 1, "2"), new(2, "E4", 329.6f, 320, 340, 1, "3"),
        new(3, "F4", 349.2f, 341, 360, 1, "4"), new(4, "G4", 392, 361, 410, 1, "5"), new(5, "A4", 440, 420, 460, 1, "6"),
        new(6, "B4", 493.9f, 461, 510, 1, "7"), new(7, "C5", 523.2f, 511, 540, 1, "1_1"), new(8, "D5", 587.3f, 541, 620, 1, "2_1"),
        new(9, "E5", 659.3f, 621, 670, 1, "3_1"), new(10, "F5", 698.5f, 671, 740, 1, "4_1"), new(11, "G5", 784, 741, 830, 1, "5_1"),
        new(12, "A5", 880, 831, 930, 1, "6_1"), new(13, "B5", 987.8f, 931, 1000, 1, "7_1"), new(14, "C6", 1046.5f, 1001, 1100, 1, "1_2"),
        new(15, "D6", 1174.6f, 1101, 1240, 1, "2_2"), new(16, "E6", 1318.5f, 1241, 1390, 1, "3_2"),
    ];

    [TemplateField] SceneObject keyButtonObj, contentObj;

    public void setTunerInfo(TunerInfo info) => setTunerRule(PitchUtil.initSpecialTuner(info, 20));

    public void setTunerRule(TunerRule[] rules) => initItemUI(rules);

    protected override void OnCreated() => initItemUI(defaultRule);

    /// <summary>Without rules the keys stay as they are.</summary>
    public void initItemUI(TunerRule[] rules)
    {
        if (rules is not { Length: > 0 }) return;
        while (contentObj.Transform.ChildCount > 0) DestroyNow(contentObj.Transform.Child(0).Object);
        foreach (int number in reviseNew(rules.Length))
        {
            SceneObject key = Copy(keyButtonObj, contentObj.Transform);
            key.Name = "StringName" + number;
            key.Active = true;
            float part = MathF.Pow(scale, number - 1);
            key.setContentSizeY((int)(part * modelHight + (1 - part) * headOff));
            key.Get<KeyButton>().setStringName(rules[number - 1].name, rules[number - 1].resName);
        }
    }

    /// <summary>The numbers of the tines from left to right, 1 being the lowest.</summary>
    public static int[] reviseNew(int count) =>
        [.. Enumerable.Range(0, count).Select(i => count - 1 - 2 * i is > 0 and var left ? left : 2 * i - count + 2)];
}
