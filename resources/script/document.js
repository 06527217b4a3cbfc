// The document as its scripts see it: `this`, and the global object.

defineAll(document, {
  calculate: true,  // false: a script calculates itself when it has set all it wants to
  dataObjects: null, delay: false, dirty: false, disclosed: false, documentFileName: "", external: true, filesize: 0,
  hidden: false, icons: null, info: {}, author: "", creator: "", keywords: "", producer: "", subject: "", title: "",
  layout: "SinglePage", metadata: "", mouseX: 0, mouseY: 0, noautocomplete: false, nocache: false, path: "", URL: "",
  securityHandler: null, sounds: null, templates: null, zoom: 100, zoomType: "NoVary",
  bookmarkRoot: { children: null, name: "Root", open: true },

  getField: findField,
  getNthFieldName: function (index) { return Object.keys(fields)[index]; },
  get numFields() { return Object.keys(fields).length; },
  get pageNum() { return document.docViewer._pageNum > 0 ? document.docViewer._pageNum - 1 : 0; },
  set pageNum(index) { document.docViewer._pageNum = index + 1; },

  calculateNow: function () { calculate(null); },
  resetForm: function (names) {
    if (names !== null && typeof names === "object" && !Array.isArray(names)) names = names.aFields;
    resetFields(names ? fieldsOf([].concat(names)) : allFields());
  },

  getAnnot: function () { return null; },
  getAnnots: function () { return null; },
  getDataObject: function () { return null; },
  getOCGs: function () { return null; },
  getPageBox: function () { return [0, 0, 0, 0]; },
  getPageLabel: function (index) { return String(index + 1); },
  getPageNthWord: function () { return ""; },
  getPageNumWords: function () { return 0; },
  getPageRotation: function () { return 0; },
  getTemplate: function () { return null; },
  getURL: function () { return null; }
});
defineIdle(document, "addAnnot addBookmark addIcon addLink addScript addWatermarkFromFile addWatermarkFromText " +
  "applyRedactions bringToFront closeDoc createDataObject createTemplate deletePages deleteSound embedDocAsDataObject " +
  "exportAsFDF exportAsText exportAsXFDF exportDataObject exportXFAData extractPages flattenPages getIcon getLegalWarnings " +
  "getLinks getPageTransition getPrintParams getSound gotoNamedDest importAnFDF importAnXFDF importDataObject importIcon " +
  "importSound importTextData importXFAData insertPages mailDoc mailForm movePage newPage openDataObject removeDataObject " +
  "removeIcon removeLinks removeScript removeTemplate replacePages saveAs scroll selectPageNthWord setAction " +
  "setDataObjectContents setOCGOrder setPageAction setPageBoxes setPageLabels setPageRotations setPageTabOrder " +
  "setPageTransitions spawnPageFromTemplate submitForm syncAnnotScan");
