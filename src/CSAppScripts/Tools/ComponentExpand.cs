using StageEngine;

namespace CSAppScripts;

public static class ComponentExpand
{
    public static void DropdownList(this Dropdown dropdown, List<string> itemList)
    {
        if (dropdown == null || itemList == null || itemList.Count == 0) return;
        dropdown.Options.Clear();
        dropdown.Options.AddRange(itemList);
        // The choice may lie beyond the new options, and its text is another one now.
        dropdown.SetSilently(dropdown.Value);
    }
}
