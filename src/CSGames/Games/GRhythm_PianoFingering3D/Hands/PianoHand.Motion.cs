using com.quorble.Midi;

namespace CSGames;

// How the hand gets from one fingering to the next.
public sealed partial class PianoHand
{
    const float LongestMove = 1.4f, ChordSeconds = 1.5f;
    /// <summary>In white keys. Over a smaller step the thumb and the other fingers go one after the other.</summary>
    const float SmallStep = 5;
    /// <summary>The share of a movement after which a finger is above its key.</summary>
    const float Above = 0.65f;

    CDelay secondPhase;

    /// <summary>The fingertips; the wrist on the front edge and its offset from there; how many white keys it has to go.</summary>
    readonly record struct Pose(Vector3[] Tips, Vector3 WristH, Vector3 Offset, float Travel, float Step)
    {
        public Vector3 Wrist => WristH + Offset;
    }

    /// <summary>Without an array the hand lets go and stays where it is; one in which no finger presses can't be posed.</summary>
    public void SetFingering(int[] keysArr, PianoFingeringType fingeringType, float beatTime, bool isPlaySound)
    {
        if (!root.Object.Active) return;
        if (keysArr == null)
        {
            ClickKeys(null, isPlaySound);
            return;
        }
        int unknown = keysArr.FirstOrDefault(key => key != 0 && !m_piano.key_objDic.ContainsKey(key));
        if (unknown != 0)
        {
            CLog.Ee(tag, $"不存在的钢琴键..........{unknown}");
            return;
        }
        try { PianoFingeringType2(keysArr, fingeringType, MathF.Min(beatTime, LongestMove), isPlaySound); }
        catch (Exception failure) { CLog.Ee(tag, "致命错误..", failure); }
    }

    Pose Classify(int[] keysArr)
    {
        EKeyType keyType = _GetKeyType(keysArr);
        currPressIsThumb = GetPressIsThumb(keysArr);
        currIsSingleFinger = IsSingleFinger(keysArr);
        currPalmOpenUnitLen = _CalcPalmOpenUnitLen(keysArr, currPressIsThumb);
        Vector3[] tips = _CalculationFingerTargetPos(keysArr, currPressIsThumb, keyType, currPalmOpenUnitLen);
        Vector3 wristH = _GetWristPosH(keysArr, currPressIsThumb);
        Vector3 offset = _CalcWristVOffect(wristH, tips, keysArr, keyType, out isNeedMoveWrist);
        (lastKeyType, lastFingerTargetPosArr) = (keyType, tips);
        float travel = Vector3.Distance(wristH, lastWristPosH);
        return new Pose(tips, wristH, offset, travel, travel / m_piano.whiteKeyH);
    }

    bool IsStaged(Pose pose) => lastWristPosH != Vector3.zero && pose.Step < SmallStep && currPressIsThumb != EFingerType.e03_all;
    /// <summary>In a staged movement the pressing side goes first: the thumb, or the four others.</summary>
    bool Leads(int finger) => finger == Thumb == (currPressIsThumb == EFingerType.e01_thumb);
    void LogStillWrist() => Trace(nameStr + "......不需要移动手腕........");
    /// <summary>Comes with every beat, so it goes without the costly stack.</summary>
    static void Trace(string line) => Platform.Note(line);

    /// <summary>One movement of the whole hand; the technique has no say in it.</summary>
    public void PianoFingeringType2(int[] keysArr, PianoFingeringType fingeringType, float _animTime, bool isPlaySound)
    {
        Pose pose = Classify(keysArr);
        float time = _animTime > 0.2f ? float.Lerp(0.1f, _animTime, pose.Step / (pose.Step + SmallStep)) : _animTime;
        Trace($"{nameStr}........keyNumber={pose.Step}........._animTime={_animTime}.......animTime={time}"
            + $".......whiteKeyH={pose.Travel}/{m_piano.whiteKeyH}......currPressIsThumb={currPressIsThumb}"
            + $"........currIsSingleFinger={currIsSingleFinger}.....fingerTargetPos={CString.ToStr(pose.Tips, tip => tip.y)}"
            + $"......currPalmOpenUnitLen={currPalmOpenUnitLen}");

        CAnim[] fingers = Array.ConvertAll(o_fingerArr, MovementOf);
        var wrist = new CAnim(m_wristCtr, 0, false, _WristAimRefresh2);
        _delay?.isStopDelay = true;
        FingerSetParent(root, null);
        bool isStaged = IsStaged(pose);
        if (isStaged) KeyStaged(pose, fingers, wrist);
        else KeyDirect(pose, fingers, wrist);

        var arm = new CAnim(root, 0, false, null);
        foreach (AnimKey key in wrist.keyList) arm.SetKey(key.timePoint, key.pos + wristToRootOffect);
        _delay = CTrans.Move([arm, wrist, .. fingers], isStaged ? 2 * time : time);
        Later(CDelay.Delay(0.85f * time), () => ClickKeys(keysArr, isPlaySound));
    }

    CAnim MovementOf(PianoFinger finger) => new(finger.ctr, 0, false, (callType, index, currPos) =>
    {
        finger.UpdateCall(callType, false, currPos);
        if (finger.index == Middle && callType == CAnim.Finished) AimNextFrame(index);
    });

    void AimNextFrame(int index) => Later(CDelay.WaitFrame(1), () => _WristAimRefresh2(CAnim.Finished, index, lastWristCtrsPos));

    /// <summary>Nothing happens when the hand is gone by then, or its scene is hidden.</summary>
    CDelay Later(CDelay delay, Action action)
    {
        delay.onDelayCallback = _ =>
        {
            if (root != null && root.Parent.Object.ActiveInScene) action();
        };
        return delay;
    }

    Vector3 LiftOf(int finger) => (m_piano.pianoVDirection * -0.12f + Vector3.up * (finger == Thumb ? 0 : 1.2f)) * palmLen;

    void KeyDirect(Pose pose, CAnim[] fingers, CAnim wrist)
    {
        (lastWristPosH, lastWristCtrsPos) = (pose.WristH, pose.Wrist);
        SetKeys(wrist, (Above, pose.Wrist), (1, pose.Wrist));
        for (int i = 0; i < Fingers; i++) SetKeys(fingers[i], (Above, LiftOf(i) + pose.Tips[i]), (1, pose.Tips[i]));
    }

    /// <summary>Keyed from 0 to 2: the pressing side has landed at 1, and the rest of the hand follows.</summary>
    void KeyStaged(Pose pose, CAnim[] fingers, CAnim wrist)
    {
        if (isNeedMoveWrist)
        {
            (lastWristPosH, lastWristCtrsPos) = (Vector3.Lerp(lastWristPosH, pose.WristH, 0.5f), pose.Wrist);
            Vector3 halfWay = lastWristPosH + pose.Offset;
            SetKeys(wrist, (Above, halfWay), (1.2f, halfWay), (2, pose.Wrist));
        }
        else LogStillWrist();

        for (int i = 0; i < Fingers; i++)
        {
            Vector3 from = TargetOf(i), to = pose.Tips[i], lift = LiftOf(i);
            if (Leads(i) && isNeedMoveWrist) SetKeys(fingers[i], (Above, lift + to), (1, to), (2, to));
            else if (Leads(i)) SetKeys(fingers[i], (Above, to), (2, to));
            else if (isNeedMoveWrist)
                SetKeys(fingers[i], (1.2f, from), (1.4f, lift + Vector3.Lerp(from, to, 0.0002f)), (1.75f, lift + to), (2, to));
            fingers[i].TimeScale(0.5f);
        }
        wrist.TimeScale(0.5f);
    }

    static void SetKeys(CAnim anim, params ReadOnlySpan<(float Time, Vector3 Place)> keys)
    {
        foreach ((float time, Vector3 place) in keys) anim.SetKey(time, place);
    }

    /// <summary>Another way to the same pose, in which each finger moves by itself.</summary>
    public void PianoFingeringType(int[] keysArr, PianoFingeringType fingeringType, float animTime, bool isPlaySound)
    {
        Pose pose = Classify(keysArr);
        float time = float.Lerp(0.01f, animTime, MathF.Min(pose.Step / 15, 1));
        FingerSetParent(root.Parent, null);
        bool isStaged = IsStaged(pose);
        ILookup<bool, PianoFinger> goesFirst = o_fingerArr.ToLookup(finger => !isStaged || Leads(finger.index));
        void MoveFingers(bool first)
        {
            foreach (PianoFinger finger in goesFirst[first])
                finger.SetPos(pose.Tips[finger.index], time, false, keysArr[finger.index] != 0);
        }

        MoveFingers(first: true);
        Vector3 wrist = (isStaged ? Vector3.Lerp(lastWristPosH, pose.WristH, 0.5f) : pose.WristH) + pose.Offset;
        if (isNeedMoveWrist)
        {
            CTrans.Move_FixedTime(root, wrist + wristToRootOffect, time, false, null);
            CTrans.Move_FixedTime(m_wristCtr, wrist, time, false, _WristAimRefresh);
        }
        else LogStillWrist();
        lastWristPosH = pose.WristH;
        secondPhase?.isStopDelay = true;
        secondPhase = Later(CDelay.Delay(time), () =>
        {
            ClickKeys(keysArr, isPlaySound);
            if (!isStaged) return;
            MoveFingers(first: false);
            CTrans.Move_FixedTime(m_wristCtr, pose.Wrist, time, false, _WristAimRefresh);
        });
    }

    /// <summary>The chord always sounds; with isPlaySound each key sounds by itself too. Null lets go.</summary>
    public void ClickKeys(int[] _keyArr, bool isPlaySound)
    {
        foreach (PianoKey key in lastPressPianoKey ?? []) key.ClearClickKey();
        lastPressPianoKey = null;
        if (_keyArr == null) return;

        int[] pitches = Array.FindAll(_keyArr, key => key != 0);
        MidiToolbox.midiToolbox_playNode(pitches, Array.ConvertAll(pitches, _ => 127), 0, ChordSeconds);
        lastPressPianoKey = Array.ConvertAll(pitches, pitch => m_piano.key_objDic[pitch]);
        foreach (PianoKey key in lastPressPianoKey) key.ClickKey(isPlaySound, isRight);
    }
}
