#include "WeProto/dto/WeProto_Register.h"
#include "WeProto/dto/Sample/Sample_Song.h"

static BinaryWriter printed(Sample_Song *song) {
    BinaryWriter writer = {0};
    song->m__serializeId = 1;
    song->SerializeDataByte(song, &writer);
    for (size_t i = 4; i < writer.offect; i++) printf("%02X", writer.data[i]);
    puts("");
    return writer;
}

int main() {
    S_RegisterAllWeProtoType();
    Sample_Song *s = Sample_Song_new(), *read = s->S_new();
    s->flag = 1, s->small = 200, s->index = -3, s->wideShort = 60000, s->whole = -5, s->wideWhole = 4000000000;
    s->single = 1.5, s->value = 2.5, s->huge = -9, s->wideHuge = 10, s->title = "la", s->mood = -2, s->a_25293 = 4;
    s->beats = &(Array){2, {1, 2}};
    s->bars = &(ArrayArray){1, {&(Array){1, {3}}}};
    s->first = Sample_Note_new();
    s->first->m__serializeId = 2;
    BinaryReader reader = printed(s);
    size_t end = reader.offect;
    reader.offect = 12;
    read->DeSerializationDataByte(read, &reader, end, s->first);
    printed(read);
    return read->mood != -2;
}
