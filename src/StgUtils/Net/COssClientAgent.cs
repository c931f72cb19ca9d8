using Amazon.Runtime;
using Amazon.S3;
using Amazon.S3.Model;

namespace StgUtils;

/// <summary>Objects in the buckets of a storage service that speaks the S3 protocol. Its errors are the caller's.</summary>
public sealed class COssClientAgent(Uri endpoint, string accessKeyId, string accessKeySecret)
{
    public readonly IAmazonS3 ossClient = NewClient(endpoint, accessKeyId, accessKeySecret);

    /// <param name="endpoint">A host, or a whole address.</param>
    public COssClientAgent(string endpoint, string accessKeyId, string accessKeySecret)
        : this(new Uri(endpoint.Contains("://") ? endpoint : "https://" + endpoint), accessKeyId, accessKeySecret) { }

    static AmazonS3Client NewClient(Uri endpoint, string accessKeyId, string accessKeySecret)
    {
        if (!WebCall.IsSafeSource(endpoint.AbsoluteUri))
            throw new ArgumentException("Storage is reached over https only, not at " + endpoint);
        return new AmazonS3Client(new BasicAWSCredentials(accessKeyId, accessKeySecret), new AmazonS3Config
        {
            ServiceURL = endpoint.AbsoluteUri,
            // An address has no room for a bucket's name in front of it.
            ForcePathStyle = endpoint.IsLoopback || endpoint.HostNameType != UriHostNameType.Dns,
            // Not every service knows the newer checksums and chunks.
            RequestChecksumCalculation = RequestChecksumCalculation.WHEN_REQUIRED,
            ResponseChecksumValidation = ResponseChecksumValidation.WHEN_REQUIRED,
        });
    }

    /// <summary>Blocks until the object is stored, then says so.</summary>
    public void S_PutObject(string bucketName, string key, Stream content, Action<bool> callback = null)
    {
        Await(ossClient.PutObjectAsync(new() { BucketName = bucketName, Key = key, InputStream = content, UseChunkEncoding = false }));
        callback?.Invoke(true);
    }

    /// <summary>The callback comes on another thread; <see cref="TaskToAsyncResult.End(IAsyncResult)"/> tells how it went.</summary>
    public IAsyncResult S_BeginPutObject(string bucketName, string key, string fileToUpload, AsyncCallback callback, object state)
    {
        PutObjectRequest request = new() { BucketName = bucketName, Key = key, FilePath = fileToUpload, UseChunkEncoding = false };
        return TaskToAsyncResult.Begin(ossClient.PutObjectAsync(request), callback, state);
    }

    public Stream S_GetObject(string bucketName, string key) => Await(ossClient.GetObjectAsync(bucketName, key)).ResponseStream;

    public Stream S_GetObject(Uri signedUrl)
    {
        var call = new WebCall("GET", signedUrl.AbsoluteUri) { Timeout = 0 };
        call.SendAndWait();
        return call.IsSuccess ? new MemoryStream(call.Bytes) : throw new IOException($"{call.Code} {call.ErrorStr()}", call.Error);
    }

    public void S_DeleteObject(string bucketName, string key) => Await(ossClient.DeleteObjectAsync(bucketName, key));

    public bool S_DoesObjectExist(string bucketName, string key)
    {
        try { return Await(ossClient.GetObjectMetadataAsync(bucketName, key)) != null; }
        catch (AmazonS3Exception e) when (e.StatusCode == System.Net.HttpStatusCode.NotFound) { return false; }
    }

    /// <summary>The keys are taken with <see cref="S_EndListObjects"/>.</summary>
    public IAsyncResult S_BeginListObjects(string bucketName, string prefix, AsyncCallback callback, object state) =>
        TaskToAsyncResult.Begin(ossClient.ListObjectsAsync(bucketName, prefix), callback, state);

    public static List<string> S_EndListObjects(IAsyncResult listing) =>
        [.. TaskToAsyncResult.End<ListObjectsResponse>(listing).S3Objects?.Select(entry => entry.Key) ?? []];

    static T Await<T>(Task<T> task) => task.GetAwaiter().GetResult();
}
