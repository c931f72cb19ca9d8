namespace SampleService;

/// <summary>A file that came with a request: a stretch of its body, for as long as the request lasts.</summary>
public sealed class FilePart(string field, Stream body, long offset, int length)
{
    public string Field { get; } = field;

    public void SaveTo(string path)
    {
        using FileStream file = File.Create(path);
        body.Position = offset;
        body.CopyTo(file);
        file.SetLength(length);
        // The child's own copy is deleted as soon as the service has answered.
        file.Flush(flushToDisk: true);
    }
}
