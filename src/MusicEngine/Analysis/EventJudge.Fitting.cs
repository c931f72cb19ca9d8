namespace MusicEngine.Analysis;

public sealed partial class EventJudge
{
    bool Fits(Attack attack, ExpectedEvent expected)
    {
        var partials = attack.Partials.AsSpan(0, attack.Count);
        var fresh = attack.Fresh.AsSpan(0, attack.FreshCount);
        float loudest = ToneMatcher.Loudest(partials);
        if (loudest < Gate * Gate) return false;
        if (expected.Tones.Length == 0) return true;

        if (expected.Tones.Length >= ChordTones) return FitsChord(attack, expected);
        if (attack.Looks is StrumLook or > StrumLook + 1 || IsRestOfAnswered(attack, expected) || IsOvertaken(attack)) return false;
        // The first look is too short to tell a low note from the octave below.
        if (attack.Looks == 1 && expected.Tones[0] < LowNote) return false;
        bool isSounding = Recognition == Recognition.Sounding, isStruckAgain = IsStruckAgain(attack, expected);
        bool hasGrown = HasGrown(expected, partials, attack.Before) || !isSounding && isStruckAgain;
        if (!attack.IsSure && (!hasGrown || OnlyBeats(expected))) return false;
        if (isSounding && expected.Tones is [float bell] && ToneMatcher.Leads(bell, partials, fresh, loudest, attack.IsSure)) return true;
        if (isSounding && !hasGrown) return false;
        foreach (float tone in expected.Tones)
            if (!ToneMatcher.Hears(tone, expected.Tones, partials, fresh, loudest, isSounding)) return false;
        // A lower note that only rings on is not what was played.
        if (IsPartialOfLower(expected, attack.IsSure || isStruckAgain ? fresh : partials, fresh, loudest)) return false;
        // A note that is struck again while it rings may come out no louder; then little else must sound.
        return Explained(expected, partials, attack.Before) >= OwnShare
            || attack.IsSure && Explained(expected, partials, silence) >= AloneShare;
    }

    /// <summary>
    /// A key or string that is struck while it rings comes out no louder, but its
    /// upper partials, which had died away, are back.
    /// </summary>
    static bool IsStruckAgain(Attack attack, ExpectedEvent expected)
    {
        int own = 0;
        foreach (Partial partial in attack.Fresh.AsSpan(0, attack.FreshCount))
            if (partial.OverFloor >= 2 * PartialFinder.StandsOut && ToneMatcher.IsPartialOfAny(partial.Hertz, expected.Tones)) own++;
        return own >= 3 && 2 * own > attack.FreshCount;
    }

    /// <summary>What is heard after a flicker belongs to the clear blow that has come since, and has that one's time.</summary>
    bool IsOvertaken(Attack attack)
    {
        if (attack.IsSure) return false;
        foreach (Attack later in attacks.AsSpan(0, attackCount))
            if (later.IsSure && later.Time - attack.Time > SoftLead) return true;
        return false;
    }

    /// <summary>A note still grows for a moment after its attack. That is not the same note once more.</summary>
    bool IsRestOfAnswered(Attack attack, ExpectedEvent expected)
    {
        foreach (Attack earlier in attacks.AsSpan(0, attackCount))
        {
            if (earlier.Answered == null || !earlier.Answered.Tones.AsSpan().SequenceEqual(expected.Tones)) continue;
            double after = attack.Time - earlier.Time;
            if (after > 0 && after < Math.Min(Strum, (expected.Time - earlier.Answered.Time) / 2)) return true;
        }
        return false;
    }

    /// <summary>What passes for an expected tone belongs to a lower one, which was played in its place.</summary>
    bool IsPartialOfLower(ExpectedEvent expected, ReadOnlySpan<Partial> partials, ReadOnlySpan<Partial> fresh, float loudest)
    {
        foreach (float tone in expected.Tones)
        {
            bool isLower = Recognition == Recognition.Sounding
                ? ToneMatcher.IsFifthBelow(tone, expected.Tones, partials, loudest)
                : ToneMatcher.IsOctaveBelow(tone, expected.Tones, partials, fresh, loudest) && !MusicHasOctaveBelow(tone, expected.Tones);
            if (isLower) return true;
        }
        return false;
    }

    /// <summary>
    /// The bass of the program's own music plays an octave below: what is left of that
    /// in the microphone tells nothing about the player.
    /// </summary>
    bool MusicHasOctaveBelow(float tone, ReadOnlySpan<float> expected)
    {
        const float Audible = 0.1f;
        if (echoLeft == 0 || Loudest(NewestEcho(deep.Length)) < Audible * Loudest(Newest(deep.Length))) return false;
        deep.Look(Newest(playedRing, scratch, deep.Length, 0));
        return ToneMatcher.IsOctaveBelow(tone, expected, deep.Found, deep.Found, ToneMatcher.Loudest(deep.Found));
    }

    /// <summary>A chord is judged when its last string sounds; only one that is over by then must do with less.</summary>
    bool FitsChord(Attack attack, ExpectedEvent expected)
    {
        if (attack.Looks < FirstLookAt(expected)) return false;
        Attack first = attack;
        bool isStruck = false, isLate = attack.Looks > StrumLook + 1;
        for (int a = attackCount - 1; a >= 0; a--)
        {
            Attack other = attacks[a];
            // What sounds by then may be the next stroke, which has its own looks.
            if (isLate && other.IsSure && other.Time - attack.Time > Strum) return false;
            if (!other.IsSure || Math.Abs(other.Time - attack.Time) > Math.Min(Strum, expected.Duration / 2)) continue;
            if (other.Time < attack.Time) first = other;
            else if (!attack.IsSure && other.Time - attack.Time > SoftLead) return false;
            else isStruck = true;
        }
        var partials = attack.Partials.AsSpan(0, attack.Count);
        ChordCheck check = Check(expected, partials, first.Before);
        if (!isLate) attack.WasCovered |= check.IsComplete && check.Foreign > 1;
        return (isStruck || first.IsSure || HasGrown(expected, partials, first.Before))
            && Explained(expected, partials, first.Before) >= OwnShare
            && check.IsRight && (!isLate || check.Foreign < 0.08f && attack.Time - Delay > expected.Time - SoftLead
                && (expected.Tones.Length == 4 || attack.WasCovered || glances.HearsTalk));
    }

    static int FirstLookAt(ExpectedEvent chord) => chord.Duration switch
    {
        < 0.2f => DeepLook - 1,
        < 0.3f => DeepLook,
        _ => StrumLook,
    };

    static ChordCheck Check(ExpectedEvent expected, ReadOnlySpan<Partial> partials, ReadOnlySpan<float> before)
    {
        Span<float> added = stackalloc float[partials.Length], allowed = stackalloc float[expected.Tied.Length + expected.Allowed.Length];
        for (int i = 0; i < added.Length; i++) added[i] = Added(partials[i], before);
        expected.Tied.CopyTo(allowed);
        expected.Allowed.CopyTo(allowed[expected.Tied.Length..]);
        return ChordCheck.Of(expected.Tones, allowed, partials, added);
    }

    static float Added(Partial partial, ReadOnlySpan<float> before) =>
        MathF.Sqrt(Math.Max(0, partial.Power - PowerBefore(before, partial.Hertz)));

    /// <summary>The expected tones are stronger than they were: they do not only ring on.</summary>
    static bool HasGrown(ExpectedEvent expected, ReadOnlySpan<Partial> partials, ReadOnlySpan<float> before)
    {
        float whole = 0, added = 0, highest = 0;
        foreach (float tone in expected.Tones) highest = Math.Max(highest, tone);
        foreach (var partial in partials)
        {
            if (partial.Hertz > (highest < 500 ? 6.2f : 3.2f) * highest) break;
            if (partial.IsEcho || !ToneMatcher.IsPartialOfAny(partial.Hertz, expected.Tones)) continue;
            whole += MathF.Sqrt(partial.Power);
            added += Added(partial, before);
        }
        return added > Grown * whole;
    }

    /// <summary>The share of what is new in the sound that belongs to the expected tones.</summary>
    static float Explained(ExpectedEvent expected, ReadOnlySpan<Partial> partials, ReadOnlySpan<float> before)
    {
        float whole = 0, explained = 0;
        foreach (var partial in partials)
        {
            if (partial.IsEcho || partial.OverFloor < PartialFinder.StandsOut) continue;
            float added = Added(partial, before);
            whole += added;
            if (Explains(expected, partial.Hertz)) explained += added;
        }
        return whole > 0 ? explained / whole : 0;
    }

    static float PowerBefore(ReadOnlySpan<float> spectrum, float hertz)
    {
        int bin = Math.Min((int)MathF.Round(hertz / (Rate / 4096f)), PartialFinder.Bins - 2);
        return Math.Max(spectrum[bin], Math.Max(spectrum[bin - 1], spectrum[bin + 1]));
    }

    static bool Explains(ExpectedEvent expected, float hertz) =>
        ToneMatcher.IsPartialOfAny(hertz, expected.Tones)
            || ToneMatcher.IsPartialOfAny(hertz, expected.Tied)
            || ToneMatcher.IsPartialOfAny(hertz, expected.Allowed);
}
