// The fields of the form. A name stands for a field, for all fields below it ("person" for "person.name"), or for one
// widget of a field ("sex.0").

var fields = Object.create(null);  // by full name
var calculated = [];               // fields whose scripts calculate their values, in the order to do so

var fieldTypes = { Tx: "text", Sig: "signature" };

function typeOf(description) {
  var flags = description.flags;
  if (description.type === "Btn")
    return flags.indexOf("PushButton") >= 0 ? "button" : flags.indexOf("Radio") >= 0 ? "radiobutton" : "checkbox";
  if (description.type === "Ch") return flags.indexOf("Combo") >= 0 ? "combobox" : "listbox";
  return fieldTypes[description.type] || "text";
}

// Texts that are numbers are worth a number to scripts: they add them up. More digits than a number has stay a text.
function toScriptValue(text) {
  var isNumber = /^\s*[-+]?(\d+\.?\d*|\.\d+)\s*$/.test(text) && text.length < 16;
  return isNumber ? Number(text) : text;
}

function isToggle(field) { return field.type === "checkbox" || field.type === "radiobutton"; }

// What the library takes over when the event is done: new values and displays, by the names of fields. The objects
// inherit nothing that scripts can change.
var updates = Object.create(null);
var writeJSON = JSON.stringify;

function noteChange(field, key, value) {
  if (!updates[field.name]) updates[field.name] = Object.create(null);
  updates[field.name][key] = value;
}

// Calculations leave tiny errors behind: six decimals count, and fifteen digits in all.
function roundOff(number) {
  if (number % 1 === 0) return number;
  return Math.abs(number) < 1e9 ? Math.round(number * 1e6) / 1e6 : Number(number.toPrecision(15));
}

// As the document will keep it.
function toText(value) {
  if (value === null || value === undefined) return "";
  if (typeof value !== "number") return String(value);
  if (!isFinite(value)) return "";  // of a division by an empty field
  return String(roundOff(value));
}

function storeValue(field, value) {
  var state = field.state;
  if (isToggle(field) && typeof value === "boolean") value = value ? state.onStates[0] || "Yes" : "Off";
  state.value = toText(value);
  noteChange(field, "value", typeof value === "number" && isFinite(value) ? roundOff(value) : state.value);
}

function Field(name) {
  Object.defineProperty(this, "name", { value: name, enumerable: true });
  Object.defineProperty(this, "state", { value: {}, writable: true });
}

// A reload keeps the field, with all that scripts have put into it.
function describe(field, description) {
  field.state = {
    type: typeOf(description),
    value: description.value || "",
    defaultValue: description.defaultValue || "",
    options: (description.options || []).map(function (option) { return option.value; }),
    shownOptions: (description.options || []).map(function (option) { return option.displayValue || option.value; }),
    flags: description.flags,
    actions: description.actions || {},
    onStates: [],  // of its widgets
    display: undefined
  };
}

function hasFlag(name) {
  return { get: function () { return this.state.flags.indexOf(name) >= 0; }, set: function () {} };
}

Object.defineProperties(Field.prototype, {
  type: { get: function () { return this.state.type; } },
  doc: { get: function () { return document; } },
  value: {
    get: function () {
      var text = this.valueAsString;
      return this.type === "text" || this.type === "combobox" ? toScriptValue(text) : text;
    },
    set: function (value) {
      if (this.type === "signature" || this.type === "button") return;
      if (typeof value !== "boolean" && toText(value) === this.state.value) return;
      storeValue(this, value);
      calculateLater(this);
    }
  },
  valueAsString: {
    get: function () {
      if (this.state.actions.C) calculateDue();
      return this.state.value;
    }
  },
  defaultValue: {
    get: function () { return this.state.defaultValue; },
    set: function (value) { this.state.defaultValue = toText(value); }
  },
  display: {
    get: function () { return this.state.display || visible; },
    set: function (value) {
      this.getArray().forEach(function (field) {
        if (field.state.display === value) return;
        field.state.display = value;
        noteChange(field, "display", value);
      });
    }
  },
  hidden: {
    get: function () { return this.display === hidden; },
    set: function (value) { this.display = value ? hidden : visible; }
  },
  multiline: hasFlag("Multiline"),
  multipleSelection: hasFlag("MultiSelect"),
  editable: hasFlag("Edit"),
  readonly: {
    get: function () { return this.state.flags.indexOf("ReadOnly") >= 0; },
    set: function (value) {
      this.state.flags = this.state.flags.filter(function (flag) { return flag !== "ReadOnly"; });
      if (value) this.state.flags.push("ReadOnly");
    }
  },
  numItems: { get: function () { return this.state.options.length; } },
  currentValueIndices: {
    get: function () { return this.state.options.indexOf(this.valueAsString); },
    set: function (index) { this.value = this.getItemAt(Array.isArray(index) ? index[0] : index); }
  },
  exportValues: { get: function () { return this.state.onStates; }, set: function () {} }
});

defineAll(Field.prototype, {
  getArray: function () { return [this]; },
  getItemAt: function (index, isStored) {
    var options = isStored === false ? this.state.shownOptions : this.state.options;
    return options[index < 0 ? options.length - 1 : index];
  },
  checkThisBox: function (widget, isOn) {
    var state = this.state.onStates[widget];
    if (state === undefined) return;
    if (isOn === undefined || isOn) this.value = state;
    else if (this.valueAsString === state) this.value = "Off";
  },
  isBoxChecked: function (widget) {
    return this.state.onStates.length > widget && this.state.onStates[widget] === this.valueAsString;
  },
  isDefaultChecked: function (widget) { return this.state.onStates[widget] === this.state.defaultValue; },
  // A new value from outside: all that depends on it follows.
  setValue: function (value) {
    storeValue(this, value);
    calculate(this);
  },
  triggerAction: function (trigger, event) {
    var scripts = this.state.actions[trigger] || [];
    for (var i = 0; i < scripts.length && event.rc; ++i) {
      try {
        runScript(scripts[i].javascript, event);
      } catch (error) {
        // What it has done until then counts: the entry or the total isn't lost with it.
      }
    }
    if (trigger === "F") event.value = toText(event.value);
    if (trigger === "K") event.change = toText(event.change);
  },
  // Attributes that scripts ask for. What they set is theirs alone.
  alignment: "left", borderStyle: "solid", charLimit: 0, comb: false, delay: false, doNotScroll: false, lineWidth: 1,
  doNotSpellCheck: false, fileSelect: false, fillColor: ["T"], page: 0, password: false, rect: [0, 0, 0, 0],
  required: false, richText: false, rotation: 0, strokeColor: ["T"], submitName: "", textColor: ["G", 0],
  textFont: "Helvetica", textSize: 0, userName: ""
});
defineIdle(Field.prototype, "browseForFileToSubmit buttonGetCaption buttonGetIcon buttonImportIcon buttonSetCaption " +
  "buttonSetIcon clearItems deleteItemAt getLock insertItemAt setAction setExportValues setFocus setItems setLock " +
  "signatureGetModifications signatureGetSeedValue signatureInfo signatureSetSeedValue signatureSign " +
  "signatureValidate");

// The fields below a name: what is set for one of these is set for all of them.
function findGroup(name) {
  var below = Object.keys(fields).filter(function (known) { return known.indexOf(name + ".") === 0; });
  if (below.length === 0) return null;
  var group = new Field(name);
  describe(group, { flags: [] });
  defineAll(group, {
    getArray: function () { return below.map(function (known) { return fields[known]; }); }
  });
  return group;
}

function findField(name) {
  name = String(name);
  return fields[name] || findGroup(name) || fields[name.replace(/\.\d+$/, "")] || null;
}

function fieldsOf(names) {
  var found = [];
  names.forEach(function (name) {
    var field = findField(name);
    if (field) found = found.concat(field.getArray());
  });
  return found;
}

function loadFields(description) {
  var known = fields;
  fields = Object.create(null);
  description.fields.forEach(function (entry) {
    fields[entry.name] = known[entry.name] || new Field(entry.name);
    describe(fields[entry.name], entry);
  });
  description.widgets.forEach(function (widget) {
    var field = fields[widget.fieldName];
    if (!field) return;
    var states = Object.keys(widget.appearances).filter(function (state) { return state !== "Off"; });
    field.state.onStates.push(states[0] || "Yes");
  });
  calculated = description.calculationOrder.map(function (name) { return fields[name]; }).filter(Boolean);
}
