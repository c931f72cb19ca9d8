// The generated methods name fields without "this.", so the fields are the context's own.
const fields = {
    flag: true, small: 0, index: 0, wideShort: 0, whole: -5, wideWhole: 0, single: 0, value: 0, huge: 0, wideHuge: 0,
    title: "la", mood: 0, beats: { Length: 2 }, bars: null, first: null, 拍: 4, m_typeId: { a: 90, b: 1, c: 2, d: 3 }, m_InstanceId: 1,
};
const context = {
    ...fields,
    WeProtoDic: {},
    AField: function (index, type, label) { this.label = label; },
    EBaseType: {},
    string: { IsNullOrEmpty: text => !text },
    CSUtils: { WeProtoTools: { S_ReadStringObj: Number } },
};
require("vm").runInNewContext(require("fs").readFileSync("records.js", "utf8"), context);
// Number drops the zeros that pad each part of the id, so 90_01_002_003 is printed as 90.1.2.3.
for (const [id, record] of Object.entries(context.WeProtoDic)) console.log(id.split("_").map(Number).join("."), record.m_typeTag);

const song = context.WeProtoDic["90_01_002_003"], calls = [];
// The proxy answers every method name with a recorder. A name containing Writer leaves a bar in
// calls, and other names leave the argument's Length if it has one, so an object like beats leaves
// 2.
song.SerializeDataByte(new Proxy({}, { get: (_, name) => value => calls.push(name.includes("Writer") ? "|" : value.Length ?? value) }));
// Key 5 is the number that whole carries in its AField.
song.DeSerializationDataString(["5=7"], {});
console.log(calls.slice(0, -1).join(" "));
console.log(song.whole, song.m_fieldArr[1].label);
