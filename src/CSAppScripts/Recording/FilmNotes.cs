using System.Text.Json;
using StageEngine;

namespace CSAppScripts;

/// <summary>Notes on films that wait on this device, one for each, until the film is gone.</summary>
/// <param name="key">The preference that keeps them.</param>
sealed class FilmNotes<T>(string key) where T : class
{
    Dictionary<string, T> All => JsonSerializer.Deserialize<Dictionary<string, T>>(Preferences.GetText(key, "{}"))
        .ToDictionary(noted => Take.PlaceOf(noted.Key), noted => noted.Value);

    /// <summary>Null for a film of which nothing is noted.</summary>
    public T Find(string film) => All.GetValueOrDefault(film);

    /// <param name="film">It may still be being made.</param>
    public void Keep(string film, T note) =>
        Write(All.Where(other => File.Exists(other.Key) && other.Key != film).Append(KeyValuePair.Create(film, note)));

    public void Forget(Predicate<T> isOver) => Write(All.Where(noted => !isOver(noted.Value)));

    void Write(IEnumerable<KeyValuePair<string, T>> notes)
    {
        Preferences.Set(key, JsonSerializer.Serialize(notes.ToDictionary()));
        Preferences.Save();
    }
}
