namespace DravikMusical;

public sealed class Piano() : GuidedMusical(EMusicalType.Piano, 0)
{
    const float ClosestZoom = 6.5f, KeysMargin = 0.12f, ApproachSeconds = 0.8f;

    protected override void StartUp()
    {
        Keys = Get<PianoScript>().listKeys;
        base.StartUp();
    }

    /// <summary>88 keys side by side are too narrow for a finger: the piano comes as close as its tune allows.</summary>
    public override void OnArrived()
    {
        HashSet<int> tune = [.. curBeatRenderArrArr.SelectMany(beats => beats).SelectMany(beat => beat.pitchArr ?? [])];
        List<Transform> played = Keys.FindAll(key => tune.Contains(PitchOf(key) ?? 0));
        if (played.Count == 0) return;
        float needed = played.Max(key => MathF.Abs(key.LocalPosition.x)) + KeysMargin;
        float seen = curCamera.ScreenToWorld(new Vector3(Platform.ScreenWidth * 0.92f, 0, -curCamera.Transform.Position.z)).x;
        float zoom = Math.Clamp(seen / needed, 1, ClosestZoom), keysHeight = played[0].Parent.LocalPosition.y;
        StartRoutine(Approach(zoom, Vector3.up * (keysHeight * (1 - zoom))));
    }

    System.Collections.IEnumerator Approach(float zoom, Vector3 place)
    {
        for (float share = 0; share < 1;)
        {
            share = MathF.Min(1, share + Time.Delta / ApproachSeconds);
            float eased = share * share * (3 - 2 * share);
            Transform.LocalScale = Vector3.one * float.Lerp(1, zoom, eased);
            Transform.LocalPosition = place * eased;
            yield return null;
        }
    }

    protected override void Drag(Transform[] parts, TouchFinger[] fingers)
    {
        if (!Array.Exists(fingers, finger => finger.HasReachedPart)) return;
        if (parts.Length == 1) SlideTo(parts[0], fingers);
        else Strike([.. parts.Select(PitchOf).OfType<int>()]);
    }
}
