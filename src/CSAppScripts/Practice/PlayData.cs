/*
 * Holds plain fields that other code sets as a play goes on, and turns them into one JSON object
 * on request. The constructor runs clearAll, which sets the score and settings back and then calls
 * resetPlayInfo for the result, so a new instance starts with empty strings, not nulls. To play
 * the same score again, resetPlayInfo alone is enough. toJson changes nothing, so it must be
 * called before either reset wipes the result.
 */
using System.Text.Json.Nodes;
using CSUtils;
using StageEngine;

namespace CSAppScripts;

/// <summary>The last play of a score: which one, with which settings, and how it went beat by beat. It is sent for statistics.</summary>
public sealed class PlayData : Singleton<PlayData>
{
    public int type;
    public string id, title, bgt_src;
    public int diff, tempo, measures_count, beats_count, instrument, total_time, track_index, game_mode;
    public bool game_repeat_on, game_music_on, game_metronome_on;
    public float game_speed;
    public int play_duration, play_score;
    public string play_level;
    public int play_measure_start_index, play_beat_in_measure_index, play_beat_start, play_beat_end, play_beats_count;
    public readonly List<int> play_beats_status_arr = [];

    /// <summary>
    /// The handler looks up Instance each time the event fires, so it holds on to no particular
    /// object.
    /// </summary>
    static PlayData() => FrameLoop.Beginning += () => Instance._Release();

    public PlayData() => clearAll();

    /// <summary>All but the type.</summary>
    public void clearAll()
    {
        id = title = bgt_src = "";
        diff = tempo = measures_count = beats_count = total_time = track_index = 0;
        // These two start at -1, since 0 would read as a value that was set.
        instrument = game_mode = -1;
        game_repeat_on = game_music_on = game_metronome_on = false;
        game_speed = 1;
        resetPlayInfo();
    }

    /// <summary>The result only; score and settings stay.</summary>
    public void resetPlayInfo()
    {
        play_duration = play_score = play_measure_start_index = play_beat_in_measure_index = 0;
        play_beat_start = play_beat_end = play_beats_count = 0;
        play_level = "";
        // The list is emptied in place, so whoever holds a reference to it loses the entries too.
        play_beats_status_arr.Clear();
    }

    public string toJson()
    {
        // The instrument type is read from the application at the moment of the call, not kept
        // with the play. The speed is widened to double, so 0.8f is written as 0.800000011920929.
        var json = new JsonObject
        {
            ["type"] = type,
            ["id"] = id,
            ["title"] = title,
            ["bgt_src"] = bgt_src,
            ["diff"] = diff,
            ["tempo"] = tempo,
            ["measures_count"] = measures_count,
            ["beats_count"] = beats_count,
            ["instrument"] = instrument,
            ["total_time"] = total_time,
            ["track_index"] = track_index,
            ["game_mode"] = game_mode,
            ["game_repeat_on"] = game_repeat_on,
            ["game_speed"] = (double)game_speed,
            ["game_music_on"] = game_music_on,
            ["game_metronome_on"] = game_metronome_on,
            ["play_duration"] = play_duration,
            ["play_score"] = play_score,
            ["play_level"] = play_level,
            ["play_measure_start_index"] = play_measure_start_index,
            ["play_beat_in_measure_index"] = play_beat_in_measure_index,
            ["play_beat_start"] = play_beat_start,
            ["play_beat_end"] = play_beat_end,
            ["play_beats_count"] = play_beats_count,
            ["instrument_type"] = (int)ApplicationData.Instance.instrumentType,
        };
        // With no judged beats the key is left out altogether; statuses 1 and 0 give [1,0], in
        // list order.
        if (play_beats_status_arr.Count > 0)
            json["play_beats_status_arr"] = new JsonArray([.. play_beats_status_arr.Select(status => (JsonNode)status)]);
        return json.ToJsonString();
    }
}
