// The least that the generated C++ needs.
#pragma once
#include <sys/types.h>
#define byte unsigned char
struct A_Field;
namespace cpp_util {
    struct CInt4 {
        int d;
        static CInt4 *Get(int, int, int, int d) { return new CInt4{d}; }
    };
}
namespace WeProto {
    struct Record {
        using WeProto = Record;
        virtual cpp_util::CInt4 *m_typeId() = 0;
        virtual const char *m_typeTag() = 0;
        virtual Record *S_GetNewObj() = 0;
        static void S_RegisterWeProtoType(int a, int b, int c, int, Record *record, const char *, void *) {
            printf("%d.%d.%d.%d %s\n", a, b, c, record->m_typeId()->d, record->S_GetNewObj()->m_typeTag());
        }
    };
    using WeProto = Record;
}
