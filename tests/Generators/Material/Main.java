package WeProto.dto.Sample;

import java.util.*;
import java_util.WeProto.*;

public class Main {
    static BinaryWriter printed(Song song) {
        BinaryWriter writer = new BinaryWriter();
        song.SerializeDataByte(writer);
        System.out.println(HexFormat.of().withUpperCase().formatHex(writer.bytes.array(), 4, writer.bytes.position()));
        return writer;
    }

    public static void main(String[] arguments) {
        WeProto_RegisterWeProto.S_RegisterWeProtoType();
        Song s = new Song(), read = new Song(), copy = new Song();
        s.SerializeDataByte(new BinaryWriter());
        s.DeSerializationDataString(new String[] { "250= 4" }, null);
        Object[] values = { true, (byte) 200, (short) -3, 60000, -5, 4000000000L, 1.5f, 2.5, -9L, 10L, "la", -2, new Integer[] { 1, 2 },
            Collections.singletonList(new Integer[] { 3 }), new CNote() };
        for (int i = 0; i < values.length; i++) s.S_IndexField(i + 1, false, values[i]);
        s.first.m__serializeId = 2;

        BinaryReader reader = new BinaryReader();
        reader.bytes = printed(s).bytes;
        reader.readerIndex = 12;
        read.DeSerializationDataByte(reader, Map.of(2, s.first), reader.bytes.position());
        copy.S_Copy(read);
        copy.first.m__serializeId = 2;
        printed(copy);
        if (!copy.toString().equals(s.toString())) throw new Error(copy + " is not " + s);
    }
}
