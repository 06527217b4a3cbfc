// The side that the library sees: it describes the form with loadDocument, lets events run, and takes over what
// takeUpdates and `docViewer._pageNum` say afterwards.

var scripting = {
  compileScript: function (text) { return text; },
  runScript: function (script, event) { runScript(script, event); }
};

function ResetForm(options) { this.options = options; }
ResetForm.prototype.onTriggered = function () {
  var named = fieldsOf(this.options.fields || []);
  var isExcluding = Boolean(this.options.exclude);
  if (!this.options.fields) return resetFields(allFields());
  resetFields(allFields().filter(function (field) { return named.indexOf(field) >= 0 !== isExcluding; }));
};

defineAll(document, {
  docViewer: {
    _pageNum: -1,  // the page that a script wants to be shown, from 1 on
    getDocument: function () {
      return { getJSImplementation: function () { return scripting; } };
    }
  },
  annotationManager: { fieldManager: { getField: findField } },
  window: {
    alert: showAlert,
    Core: { Annotations: { Forms: { PDFJS: { Events: { Field: { create: createEvent } } } } } }
  },
  Actions: { ResetForm: ResetForm },
  obj_2_json: function (value) {  // the library reads the results of each event so
    endEvent();
    return JSON.stringify(value);
  },
  loadDocument: function (text) { loadFields(JSON.parse(text)); }
});
// Entries of users would be lost with it, so scripts can't put anything in its place.
Object.defineProperty(document, "takeUpdates", {
  value: function () {
    endEvent();
    var taken = updates;
    updates = Object.create(null);
    return writeJSON(taken);
  }
});
document.loadDocument(document.jsonpdfinfo);
