// The program around the document. Nobody sits before it: what asks a person gets the answer of one who cancels.

var alertAnswers = [1, 2, 3, 2];  // by the kind of buttons: OK, OK and Cancel, Yes and No, Yes and No and Cancel

function showAlert(message) {
  var record = message !== null && typeof message === "object" ? message : { cMsg: toText(message) };
  document.Native_Event(document.p_doc, "alert", JSON.stringify(record));
}

defineAll(document, {
  app: {
    activeDocs: [document], calculate: true, doc: document, focusRect: true, formsVersion: 11, fromPDFConverters: [],
    fs: { isFullScreen: false }, fullscreen: false, language: "ENU", numPlugIns: 0, openInPlace: true, platform: "UNIX",
    plugIns: [], printColorProfiles: [], printerNames: [], runtimeHighlight: false, runtimeHighlightColor: ["T"],
    thermometer: { begin: function () {}, end: function () {}, cancelled: false, duration: 0, text: "", value: 0 },
    toolbar: true, toolbarHorizontal: true, toolbarVertical: true, viewerType: "Reader", viewerVariation: "Reader",
    viewerVersion: 11,

    alert: function () {
      var asked = namedArguments(arguments, ["cMsg", "nIcon", "nType", "cTitle"]);
      showAlert(asked);
      return alertAnswers[asked.nType] || 1;
    },
    execDialog: function () { return "cancel"; },
    popUpMenu: function () { return null; },
    popUpMenuEx: function () { return null; },
    response: function () { return null; },
    listMenuItems: function () { return []; },
    listToolbarButtons: function () { return []; },
    trustedFunction: function (trusted) { return trusted; },
    trustPropagatorFunction: function (trusted) { return trusted; }
  },
  global: { setPersistent: function () {}, subscribe: function () {} },
  identity: { corporation: "", email: "", loginName: "", name: "" },
  spell: { available: false }
});
defineIdle(document.app, "addMenuItem addSubMenu addToolButton beep beginPriv browseForDoc clearInterval clearTimeOut " +
  "endPriv execMenuItem getNthPlugInName getPath goBack goForward hideMenuItem hideToolbarButton launchURL mailGetAddrs " +
  "mailMsg newDoc newFDF openDoc openFDF removeToolButton setInterval setTimeOut");
document.console = {};
defineIdle(document.console, "clear hide println show");
