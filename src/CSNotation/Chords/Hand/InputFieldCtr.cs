using StageEngine;

namespace CSNotation;

/// <summary>For developers: poses the hand with the frets and fingers that were typed.</summary>
public sealed class InputFieldCtr : Component
{
    [TemplateField] ScorePracticeHandCtr handCtr;
    /// <summary>The special value of <see cref="LeftHandGestureMgr.SetHandPosition"/>.</summary>
    [TemplateField] InputField ipf;
    [TemplateField] Toggle[] viewToggles;

    [NotCopied] readonly int[,] inputFields = new int[NeckHandView.MostStrings, 2];

    protected override void OnFirstFrame()
    {
        handCtr.ShowHand();
        handCtr.cameraPointSet.FollowToggles(viewToggles);
    }

    /// <summary>What is no number stays as it was.</summary>
    public void TextButton()
    {
        foreach (MyInputField row in Object.GetAllInChildren<MyInputField>())
        {
            if (!int.TryParse(row.inp[0].Value, out int fret)) continue;
            inputFields[row.stringIndex, 0] = fret;
            if (int.TryParse(row.inp[1].Value, out int finger)) inputFields[row.stringIndex, 1] = finger;
        }
        if (int.TryParse(ipf.Value, out int special)) handCtr.leftHandGestureMgr.SetHandPosition(inputFields, special);
    }

    public void OnInstrument(int kind) => handCtr.leftHandGestureMgr.SetGuitaType((GuitaType)kind);
}
