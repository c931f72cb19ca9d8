#include "WeProto/dto/WeProto_Register.cpp"
#include "WeProto/dto/Sample/Song.cpp"
#include "WeProto/dto/Sample/CNote.cpp"

int main() { WeProto::WeProto_Register::S_RegisterWeProtoType(); }
