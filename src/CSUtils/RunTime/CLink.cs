/*
 * Keeps items in the order they were added: root is the head and currNode the last node, so Add
 * links behind it without walking the chain.
 */
namespace CSRunTime;

/// <summary>A singly linked list.</summary>
public sealed class CLink<T>
{
    public sealed class Node(T data)
    {
        public T data = data;
        public Node next;
    }

    public Node root, currNode;

    public void Add(T data)
    {
        Node node = new(data);
        if (root == null) root = node;
        else currNode.next = node;
        currNode = node;
    }

    public T[] ToArray()
    {
        List<T> all = [];
        for (Node node = root; node != null; node = node.next) all.Add(node.data);
        return [.. all];
    }
}
