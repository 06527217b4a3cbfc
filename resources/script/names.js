// What the parts of the script runtime share. They are joined to one function, so scripts of documents see only what
// is put into `document`: the global object, which is their `this` as well.

function defineAll(target, members) {
  Object.keys(members).forEach(function (name) {
    var member = Object.getOwnPropertyDescriptor(members, name);
    member.enumerable = false;
    Object.defineProperty(target, name, member);
  });
}

// What needs a window, a network or a person has no effect here. It exists all the same: a call of a missing function
// would end the script and lose what follows.
function defineIdle(target, names) {
  names.split(" ").forEach(function (name) {
    Object.defineProperty(target, name, { value: function () {}, writable: true, configurable: true });
  });
}

// Scripts may call a function with its arguments one by one, or with one object that names them.
function namedArguments(values, names) {
  var first = values[0];
  if (first !== null && typeof first === "object" && !Array.isArray(first) && !(first instanceof Date)) return first;
  var result = {};
  names.forEach(function (name, index) {
    result[name] = values[index];
  });
  return result;
}

// Documents may have things of their own under these names, so the runtime itself doesn't use them.
var visible = 0, hidden = 1;
defineAll(document, {
  display: { visible: visible, hidden: hidden, noPrint: 2, noView: 3 },
  border: { s: "solid", b: "beveled", d: "dashed", i: "inset", u: "underline" },
  style: { ch: "check", cr: "cross", di: "diamond", ci: "circle", st: "star", sq: "square" },
  font: {
    Times: "Times-Roman", TimesB: "Times-Bold", TimesI: "Times-Italic", TimesBI: "Times-BoldItalic",
    Helv: "Helvetica", HelvB: "Helvetica-Bold", HelvI: "Helvetica-Oblique", HelvBI: "Helvetica-BoldOblique",
    Cour: "Courier", CourB: "Courier-Bold", CourI: "Courier-Oblique", CourBI: "Courier-BoldOblique",
    Symbol: "Symbol", ZapfD: "ZapfDingbats"
  },
  highlight: { n: "none", i: "invert", p: "push", o: "outline" },
  position: { textOnly: 0, iconOnly: 1, iconTextV: 2, textIconV: 3, iconTextH: 4, textIconH: 5, overlay: 6 },
  scaleHow: { proportional: 0, anamorphic: 1 },
  scaleWhen: { always: 0, never: 1, tooBig: 2, tooSmall: 3 },
  zoomtype: {
    none: "NoVary", fitP: "FitPage", fitW: "FitWidth", fitH: "FitHeight", fitV: "FitVisibleWidth", pref: "Preferred",
    refW: "ReflowWidth"
  }
});
