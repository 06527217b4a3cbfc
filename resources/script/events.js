// Events, and the scripts that answer them. A field's scripts get their event as the global `event`: they reject it with
// `rc`, and change `value` or `change`.

function createEvent(kind, field, members) {
  var event = {
    type: "Field", name: kind, target: field, targetName: field ? field.name : "", source: field, rc: true, value: "",
    change: "", changeEx: "", selStart: 0, selEnd: 0, willCommit: false, commitKey: 0, fieldFull: false, keyDown: false,
    modifier: false, shift: false, richChange: [], richChangeEx: [], richValue: []
  };
  Object.keys(members || {}).forEach(function (name) { event[name] = members[name]; });
  if (field && field.state.options.indexOf(event.change) >= 0) event.changeEx = event.change;
  return event;
}

var runningScripts = 0;

// Scripts that never end would take all the time of each event, so they run once only.
var endless = Object.create(null);  // by their texts
var running = null;                 // the innermost script, and when it began
var firstBegin = 0;                 // of the event's scripts
var now = Date.now;

// Runs as if it stood in the document: its variables and functions are there for all other scripts.
function runScript(script, event) {
  if (endless[script]) return;
  var outer = document.event, outerScript = running;
  document.event = event;
  ++runningScripts;
  running = { text: script, begin: now() };
  if (!firstBegin) firstBegin = running.begin;
  try {
    (0, eval)(script);
  } finally {
    running = outerScript;
    --runningScripts;
    document.event = outer;
    if (runningScripts === 0) calculateDue();
  }
}

// Values that scripts set change others. These are calculated when somebody asks for them, at the latest when the
// script ends: a script may set thousands.
var changedField = null;
var isCalculating = false;

function calculateLater(field) {
  if (isCalculating || !document.calculate) return;
  changedField = field;
  if (runningScripts === 0) calculateDue();
}

function calculateDue() {
  if (changedField && !isCalculating) calculate(changedField);
}

function calculateField(field, source) {
  var before = field.value;
  var event = createEvent("Calculate", field, { value: before, source: source });
  field.triggerAction("C", event);
  if (!event.rc) return;
  var check = createEvent("Validate", field, { value: event.value, source: source });
  field.triggerAction("V", check);
  // A value that the scripts leave alone stays as it is written: "020", not 20.
  if (check.rc && check.value !== before && toText(check.value) !== field.state.value) storeValue(field, check.value);
}

// A script that runs out of time stops at once: nothing behind `finally` runs any more. It may just have been the last
// of many, so it counts as endless only when it took more time than all before it.
function endEvent() {
  if (running && running.begin - firstBegin < now() - running.begin) endless[running.text] = true;
  running = null;
  firstBegin = 0;
  runningScripts = 0;
  isCalculating = false;
}

function calculate(source) {
  changedField = null;
  if (isCalculating) return;
  isCalculating = true;
  try {
    calculated.forEach(function (field) {
      try {
        if (field.state.actions.C) calculateField(field, source);
      } catch (error) {
        // The other fields are calculated all the same.
      }
    });
  } finally {
    isCalculating = false;
  }
}

// Of the named fields, or of all. Signatures stay.
function resetFields(targets) {
  targets.forEach(function (field) {
    if (field.type === "signature" || field.type === "button") return;
    var value = field.state.defaultValue || (isToggle(field) ? "Off" : "");
    if (value !== field.state.value) storeValue(field, value);
  });
  calculate(null);
}

function allFields() {
  return Object.keys(fields).map(function (name) { return fields[name]; });
}
