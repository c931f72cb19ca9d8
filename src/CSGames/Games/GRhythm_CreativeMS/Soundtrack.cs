namespace CSGames;

/// <summary>
/// What a material offers for dressing a tune, and what the child has chosen: one main melody, and a sound for each measure.
/// </summary>
public sealed class Soundtrack
{
    public const int Melody = 0, Effect = 1;
    const int NeverChosen = -404, SilentAudio = 4;

    /// <summary>A performer's number is its place here.</summary>
    public static readonly string[] Performers =
    [
        "chan", "dalei", "fengling", "hema", "houzi", "huanxiong", "liushui", "mao", "niao",
        "qingwa", "shizi", "shuyeshasha", "tuzi", "xiayu",
        "xiongmao", "baozi", "gou_dianziqin", "gou_gangqin", "huanxiong_koufengqin",
    ];

    public sealed record Audio(string Path, int TypeId, string PresetKey);
    public sealed record Option(int Performer, int TypeId, int Status);
    sealed record SavedClip(string Path, int TypeId, int StyleId);

    sealed class Slot(JsonNode entry)
    {
        public readonly int TypeId = entry.Int("type_id"), Status = entry.Int("status");
        public readonly bool HasType = entry.Text("type") != "", HasPart = entry.Text("partType") != "";
        public bool IsSelected = entry.Int("isSelect") == 1;
    }

    readonly Audio[] audioDataArr;
    readonly int[] mainMelodyDataArr;
    readonly Option[][] optionsDataArr;
    readonly Slot[][] measureDataArr;
    readonly SavedClip[] saveAduioDataArr;

    public Soundtrack(JsonNode material)
    {
        static Option OptionOf(JsonNode entry) =>
            new(Array.IndexOf(Performers, entry.Text("type")), entry.Int("type_id"), entry.Int("status"));

        audioDataArr = [.. material.At("optionsAudios").Items()
            .Select(a => new Audio(a.Text("path"), a.Int("type_id"), a.Text("midiPresetKey")))];
        mainMelodyDataArr = [.. material.At("mainMelodys").Items().Select(melody => melody.Int("type_id"))];
        optionsDataArr = [.. material.At("selectOptions").Items()
            .Select(style => style.Items().Select(OptionOf).Where(o => o.Performer >= 0).ToArray())];
        measureDataArr = [.. material.At("measureOptions").Items()
            .Select(measure => measure.Items().Select(entry => new Slot(entry)).ToArray())];
        saveAduioDataArr = new SavedClip[measureDataArr.Length];
        Array.Fill(saveAduioDataArr, Silence);
    }

    public int curStyleIndex { get; set; }
    public int curMidiPresetId { get; private set; }
    public string curMidiPresetKey { get; private set; } = "";
    public bool HasMelody => curMidiPresetKey != "";
    public int MeasureCount => measureDataArr.Length;
    public Option[] Options => optionsDataArr.ElementAtOrDefault(curStyleIndex) ?? [];
    public int totalCount => 1 + measureDataArr.Count(slots => slots.Length > 0 && (slots[0].HasType || slots[0].HasPart));

    public int curCount => Slots.Count(slot => slot.IsSelected && slot.Status == Effect)
        + (Slots.Any(slot => slot.IsSelected && slot.Status == Melody && slot.TypeId != NeverChosen) ? 1 : 0);

    IEnumerable<Slot> Slots => measureDataArr.SelectMany(slots => slots);
    SavedClip Silence => new(AudioAt(SilentAudio).Path, AudioAt(SilentAudio).TypeId, curStyleIndex);

    public Audio AudioAt(int place) => audioDataArr.ElementAtOrDefault(place) ?? new Audio("", -1, "");
    public Audio AudioOf(int typeId) => Array.Find(audioDataArr, audio => audio.TypeId == typeId);
    public bool HasStage(int measure) => measureDataArr[measure] is not ([] or [{ HasType: false }]);
    public string ClipOf(int measure) => CreativeFiles.Find(saveAduioDataArr[measure].Path);

    /// <summary>-1 when nobody stands there.</summary>
    public int PerformerOn(int measure, bool isEffect) =>
        Array.FindLast(measureDataArr[measure], slot => slot.IsSelected && (slot.Status == Effect) == isEffect)?.TypeId ?? -1;

    public bool Accepts(int measure, bool isEffect, Option option) => isEffect
        ? option.Status == Effect && measureDataArr[measure].Any(slot => slot.TypeId == option.TypeId)
        : option.Status == Melody && mainMelodyDataArr.Contains(option.TypeId);

    /// <summary>Null takes the melody away.</summary>
    public void SetMelody(Audio audio)
    {
        (curMidiPresetKey, curMidiPresetId) = (audio?.PresetKey ?? "", audio?.TypeId ?? -1);
        ResetMeasureDataSelect(-1, Melody);
        for (int measure = 0; measure < MeasureCount; measure++) Mark(measure, audio?.TypeId);
    }

    /// <summary>Null takes the measure's sound away.</summary>
    public void SetEffect(int measure, Audio audio)
    {
        ResetMeasureDataSelect(measure, Effect);
        Mark(measure, audio?.TypeId);
        saveAduioDataArr[measure] = audio == null ? Silence with { TypeId = -1 } : new SavedClip(audio.Path, audio.TypeId, curStyleIndex);
    }

    /// <summary>Of the sounds only this measure is emptied, of the melody all measures are.</summary>
    public void ResetMeasureDataSelect(int index, int status)
    {
        IEnumerable<Slot> emptied = status == Effect ? measureDataArr[index] : Slots;
        foreach (Slot slot in emptied.Where(slot => slot.Status == status)) slot.IsSelected = false;
    }

    void Mark(int measure, int? typeId)
    {
        if (Array.Find(measureDataArr[measure], slot => slot.TypeId == typeId) is { } chosen) chosen.IsSelected = true;
    }

    /// <summary>Empties the stages. The melody's instrument stays.</summary>
    public void Clear()
    {
        foreach (Slot slot in Slots) slot.IsSelected = false;
        Array.Fill(saveAduioDataArr, Silence);
    }

    public void ForgetMelody() => curMidiPresetKey = "";

    public string ToJson() => new JsonObject
    {
        ["style_id"] = curStyleIndex,
        ["type_id"] = curMidiPresetId,
        ["midiPresetKey"] = curMidiPresetKey,
        ["insertAduioPaths"] = new JsonArray(
            [.. saveAduioDataArr.Select(clip => new JsonObject
            {
                ["path"] = clip.Path,
                ["type_id"] = clip.TypeId,
                ["style_id"] = clip.StyleId,
            })]),
    }.ToJsonString();

    /// <summary>Takes what <see cref="ToJson"/> wrote. What the material does not know is left out.</summary>
    public void Restore(JsonNode saved, bool showsEffects)
    {
        Clear();
        curStyleIndex = saved.Int("style_id") is >= 0 and int style && style < optionsDataArr.Length ? style : 0;
        (curMidiPresetKey, curMidiPresetId) = (saved.Text("midiPresetKey"), saved.Int("type_id"));
        if (curMidiPresetId >= 1) SetMelody(curMidiPresetId < Performers.Length ? new Audio("", curMidiPresetId, curMidiPresetKey) : null);
        foreach ((int measure, JsonNode clip) in saved.At("insertAduioPaths").Items().Take(MeasureCount).Index())
        {
            int typeId = clip.Int("type_id");
            if (clip.Text("path") == "" || typeId >= Performers.Length) continue;
            // The material knows best where a sound lies today.
            string path = AudioOf(typeId) is { } audio && typeId >= 0 ? audio.Path : clip.Text("path");
            saveAduioDataArr[measure] = new SavedClip(path, typeId, clip.Int("style_id"));
            if (showsEffects && typeId >= 0) Mark(measure, typeId);
        }
    }
}
