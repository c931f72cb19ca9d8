/* The least that the generated C needs: one big-endian buffer, arrays of int, and one held record. */
#pragma once
#include <stdlib.h>
#include <string.h>
typedef unsigned char byte, cp_bool;
typedef unsigned short ushort;
typedef unsigned int uint, cp_uint;
typedef unsigned long ulong, cp_ulong;
typedef struct { int o_id; } CInt4;
typedef struct { int count; int items[4]; } Array;
typedef struct { int count; Array *rows[4]; } ArrayArray;
typedef struct { byte data[512]; size_t offect; } BinaryWriter, BinaryReader;
typedef void A_Field, HashTable;
enum { cp_false, e006_int, e012_string, e021_WeProto };
#define LogErrorFormat printf
#define Array_add(list, record) ((list)->count += (record) != NULL)
#define WeProto_RegisterWeProtoType(a, b, c, d, record, tag, link) printf("%d.%d.%d.%d %s\n", a, b, c, d, (record)->m_typeTag)
#define string_IsNullOrEmpty(text) (!(text) || !*(text))
static CInt4 *CInt4_Get(int a, int b, int c, int d) { CInt4 *id = malloc(4); id->o_id = a << 24 | b << 16 | c << 8 | d; return id; }

#define WIDTH(word, type) \
    static void Binary_Write##word(BinaryWriter *w, type v) { for (int i = sizeof v; i--;) w->data[w->offect++] = ((byte *)&v)[i]; } \
    static type Binary_Read##word(BinaryReader *r) { type v; for (int i = sizeof v; i--;) ((byte *)&v)[i] = r->data[r->offect++]; return v; }
WIDTH(Char, byte) WIDTH(Byte, byte) WIDTH(Boolean, byte) WIDTH(Int16, short) WIDTH(int16, short) WIDTH(UInt16, ushort)
WIDTH(Int32, int) WIDTH(UInt32, uint) WIDTH(Int64, long) WIDTH(UInt64, ulong) WIDTH(Float, float) WIDTH(Double, double)

static uint Binary_WriterByteHead(BinaryWriter *w) { return (w->offect += 4) - 4; }
static void Binary_WriterByteEnd(BinaryWriter *w, uint start) {
    size_t end = w->offect;
    w->offect = start;
    Binary_WriteInt32(w, end - start - 4);
    w->offect = end;
}
static void Binary_WriteByteObj(BinaryWriter *w, void *value, int kind) {
    if (kind == e021_WeProto) { Binary_WriteInt32(w, *(int *)value); return; }
    Binary_WriteInt16(w, strlen(value));
    for (char *letter = value; *letter; letter++) Binary_WriteByte(w, *letter);
}
static void *Binary_ReadByteObj(BinaryReader *r, int kind, HashTable *held) {
    if (kind == e021_WeProto) return Binary_ReadInt32(r) == *(int *)held ? held : NULL;
    int length = Binary_ReadInt16(r);
    return strndup((char *)r->data + (r->offect += length) - length, length);
}
#define WRITE_ITEMS(each) Binary_WriteInt32(w, a->count); uint head = Binary_WriterByteHead(w); \
    for (int i = 0; i < a->count; i++) each; Binary_WriterByteEnd(w, head);
#define READ_ITEMS(type, each) type *a = malloc(sizeof *a); a->count = Binary_ReadInt32(r); r->offect += 4; \
    for (int i = 0; i < a->count; i++) each; return a;
static void Binary_WriteByteArray(BinaryWriter *w, Array *a, int kind) { WRITE_ITEMS(Binary_WriteInt32(w, a->items[i])) }
static void Binary_WriteByteArrayArray(BinaryWriter *w, ArrayArray *a, int kind) { WRITE_ITEMS(Binary_WriteByteArray(w, a->rows[i], kind)) }
static Array *Binary_ReadByteArray(BinaryReader *r, int kind, HashTable *held) { READ_ITEMS(Array, a->items[i] = Binary_ReadInt32(r)) }
static ArrayArray *Binary_ReadByteArrayArray(BinaryReader *r, int kind, HashTable *held) {
    READ_ITEMS(ArrayArray, a->rows[i] = Binary_ReadByteArray(r, kind, held))
}
