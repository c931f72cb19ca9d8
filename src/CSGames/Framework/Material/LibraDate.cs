/*
 * Parses the service's JSON reply into plain objects. LibraDate.Read takes the text from a
 * CallBackArgs and hands each item of the reply's data to Data.Read, which builds the nested
 * material_data list in the same way. HasError is not looked at here, and the reply's error number
 * is only passed on.
 */
namespace CSGames;

/// <summary>The service's reply to a request for a material. The fields are named as its keys.</summary>
public sealed class LibraDate
{
    public string msg;
    public int error;
    public List<Data> data = [];

    public static LibraDate Read(CallBackArgs reply)
    {
        JsonNode node = JsonReading.Parse(reply.Json);
        return new() { msg = node.Text("msg"), error = node.Int("error"), data = [.. node.At("data").Items().Select(Data.Read)] };
    }
}

public sealed class Data
{
    public int count, is_work, game_type, difficulty;
    public string name, material;
    public bool online;
    public List<material_data> material_data = [];

    /// <summary>
    /// Keys are matched by hand, so a new field also needs its own line here.
    /// </summary>
    public static Data Read(JsonNode node) => new()
    {
        count = node.Int("count"),
        is_work = node.Int("is_work"),
        name = node.Text("name"),
        game_type = node.Int("game_type"),
        difficulty = node.Int("difficulty"),
        material = node.Text("material"),
        online = node.Flag("online"),
        material_data = [.. node.At("material_data").Items().Select(item => new material_data { data = item.Text("data") })],
    };
}

public sealed class material_data
{
    /// <summary>The address of a file.</summary>
    public string data;
}

public sealed class CallBackArgs : EventArgs
{
    public bool HasError;
    public string Json, ErrorMsg;
}
