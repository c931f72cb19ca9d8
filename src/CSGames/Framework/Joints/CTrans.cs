using System.Collections;

namespace CSGames;

/// <summary>Plays keyed movements. Setting isStopDelay on the answer stops one at its next frame.</summary>
public static class CTrans
{
    public static CDelay Move_FixedTime(Transform root, Vector3 targetPos, float time, bool isLocal, Action<byte, int, Vector3> call)
    {
        var anim = new CAnim(root, time, isLocal, call);
        anim.SetKey(1, targetPos);
        return Move(anim);
    }

    public static CDelay Move(CAnim anim) => Move([anim], -1);

    /// <summary>All together, by the clock of the first.</summary>
    public static CDelay Move(CAnim[] animArr, float time)
    {
        foreach (CAnim anim in animArr) anim.Init_Data(time);
        var handle = new CDelay();
        CDelayMono.mono.StartRoutine(_Move(animArr, handle));
        return handle;
    }

    public static IEnumerator _Move(CAnim[] animArr, CDelay cde)
    {
        CAnim first = animArr[0];
        while (true)
        {
            yield return null;
            // Looked at after the wait: a run that was replaced meanwhile must not move the nodes once more.
            bool isReplaced = first.root == null || !CTransform.MoveIdIsEqual(first.root, first._moveId);
            if (isReplaced || cde.isStopDelay)
            {
                string reason = isReplaced ? "没法继续播放...被打断........" : "没法继续播放...被打断..isStop......";
                Platform.Note($"{reason}{first._currIndex}/{first._totalCount}.....{first._totalTime}");
                yield break;
            }

            int due = first._currIndex;
            while (due < first._timeArr.Length && first._timeArr[due] < Time.Now - first._startTime) due++;
            bool isOver = due >= first._timeArr.Length;
            foreach (CAnim anim in animArr)
            {
                if (!isOver) anim._currIndex = due;
                anim._NextPos(isOver ? CAnim.Finished : CAnim.Stepped);
            }
            if (isOver) yield break;
        }
    }
}
