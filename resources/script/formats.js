// What programs that make forms put into the actions of fields: AFNumber_Format and its kin. Each works on the global
// `event`. A keystroke comes once for each change, and once more, with `willCommit`, when the entry is complete.

function isPresent(value) { return value !== null && value !== undefined && value !== ""; }

function reject(event, message) {
  if (event.willCommit) showAlert(message + (event.targetName ? " [" + event.targetName + "]" : ""));
  event.rc = false;
}
var wrongFormat = "The value entered does not match the format of the field";

// The number that a text says in any of the usual styles; null when it says none. The last of two different marks is
// the decimal one, and so is a single mark.
function readNumber(value) {
  if (typeof value === "number") return isFinite(value) ? value : null;
  var text = String(isPresent(value) ? value : "").replace(/[\s']/g, "");
  var mark = Math.max(text.lastIndexOf("."), text.lastIndexOf(","));
  if (mark >= 0) {
    var isRepeated = text.indexOf(text.charAt(mark)) !== mark;
    var whole = text.substring(0, mark).replace(/[.,]/g, "");
    text = whole + (isRepeated ? "" : ".") + text.substring(mark + 1);
  }
  return /^[-+]?(\d+\.?\d*|\.\d+)(e[-+]?\d+)?$/i.test(text) ? Number(text) : null;
}

// The text of the field as it will be after the change.
function mergeChange(event) {
  var value = toText(event.value);
  if (event.willCommit) return value;
  var start = event.selStart < 0 ? value.length : event.selStart;
  return value.substring(0, start) + event.change + value.substring(Math.max(start, event.selEnd));
}

function setNumber(event, text, number, negativeStyle) {
  var isNegative = number < 0 && /[1-9]/.test(text);
  if (negativeStyle === 1 || negativeStyle === 3) event.target.textColor = isNegative ? ["RGB", 1, 0, 0] : ["G", 0];
  if (isNegative) text = negativeStyle >= 2 ? "(" + text + ")" : "-" + text;
  event.value = text;
}

// Entries may have the mark of their style or a point, as values that programs set.
function numberPattern(style, isComplete) {
  var mark = style === 2 || style === 3 ? "[.,]" : "\\.";
  return new RegExp(isComplete ? "^[-+]?(\\d+(" + mark + "\\d*)?|" + mark + "\\d+)$" : "^[-+]?\\d*" + mark + "?\\d*$");
}

function keepNumbers(event, style) {
  var text = mergeChange(event).trim();
  if (text === "") return;
  if (!numberPattern(style, event.willCommit).test(text)) reject(event, wrongFormat);
  else if (event.willCommit) event.value = text.replace(",", ".");
}

var dateFormats = ["m/d", "m/d/yy", "mm/dd/yy", "mm/yy", "d-mmm", "d-mmm-yy", "dd-mmm-yy", "yy-mm-dd", "mmm-yy", "mmmm-yy",
  "mmm d, yyyy", "mmmm d, yyyy", "m/d/yy h:MM tt", "m/d/yy HH:MM"];
var timeFormats = ["HH:MM", "h:MM tt", "HH:MM:ss", "h:MM:ss tt"];

function formatDate(event, format, read) {
  var date = isPresent(event.value) ? read(format, String(event.value)) : null;
  if (date) event.value = printDate(format, date);
}

function checkDate(event, format, read) {
  if (event.willCommit && isPresent(event.value) && !read(format, String(event.value)))
    reject(event, wrongFormat + " (" + format + ")");
}

function parseTime(format, text) {
  var time = /^\s*(\d{1,2}):(\d{1,2})(?::(\d{1,2}))?\s*([ap]m?)?\s*$/i.exec(text);
  if (!time) return null;
  var parts = emptyParts();
  parts.hour = Number(time[1]);
  parts.minute = Number(time[2]);
  parts.second = Number(time[3] || 0);
  setAfternoon(parts, time[4]);
  return makeDate(parts);
}

// Postcode, the same with four digits more, telephone, social security number
var specialMasks = ["99999", "99999-9999", "(999) 999-9999", "999-99-9999"];
var specialDigits = [/^\d{5}$/, /^\d{9}$/, /^(\d{7}|\d{10})$/, /^\d{9}$/];

function specialMask(kind, text) {
  return kind === 2 && text.replace(/\D/g, "").length < 8 ? "999-9999" : specialMasks[kind] || "*";
}

var entryTests = { "9": /\d/, A: /[a-z]/i, O: /[0-9a-z]/i, X: /[^]/ };

function fitsMask(text, mask) {
  for (var i = 0; i < text.length; ++i) {
    var sign = mask.charAt(i), letter = text.charAt(i);
    if (entryTests.hasOwnProperty(sign) ? !entryTests[sign].test(letter) : sign !== letter) return false;
  }
  return true;
}

var calculations = {
  SUM: function (a, b) { return a + b; },
  AVG: function (a, b) { return a + b; },
  PRD: function (a, b) { return a * b; },
  MIN: Math.min,
  MAX: Math.max
};

function listOf(names) { return Array.isArray(names) ? names : String(names).split(/\s*,\s*/); }

defineAll(document, {
  AFMakeNumber: readNumber,
  AFMergeChange: mergeChange,
  AFMakeArrayFromList: listOf,
  AFExtractNums: function (text) { return String(text).match(/\d+/g); },
  AFParseDateEx: function (text, order) { return parseDate(String(order), String(text)); },

  AFNumber_Format: function (decimals, style, negativeStyle, currencyStyle, currency, isBefore) {
    var event = document.event, number = readNumber(event.value);
    if (number === null) {
      event.value = "";
      return;
    }
    var text = formatNumber(number, decimals, style);
    currency = isPresent(currency) ? String(currency) : "";
    setNumber(event, isBefore ? currency + text : text + currency, number, negativeStyle);
  },
  AFNumber_Keystroke: function (decimals, style) { keepNumbers(document.event, style); },

  AFPercent_Format: function (decimals, style, isBefore) {
    var event = document.event, number = readNumber(event.value);
    if (number === null) {
      event.value = "";
      return;
    }
    var text = formatNumber(number * 100, decimals, style);
    setNumber(event, isBefore ? "%" + text : text + "%", number, 0);
  },
  AFPercent_Keystroke: function (decimals, style) { keepNumbers(document.event, style); },

  AFDate_Format: function (index) { formatDate(document.event, dateFormats[index] || dateFormats[0], parseDate); },
  AFDate_FormatEx: function (format) { formatDate(document.event, String(format), parseDate); },
  AFDate_Keystroke: function (index) { checkDate(document.event, dateFormats[index] || dateFormats[0], parseDate); },
  AFDate_KeystrokeEx: function (format) { checkDate(document.event, String(format), parseDate); },
  AFTime_Format: function (index) { formatDate(document.event, timeFormats[index] || timeFormats[0], parseTime); },
  AFTime_FormatEx: function (format) { formatDate(document.event, String(format), parseTime); },
  AFTime_Keystroke: function (index) { checkDate(document.event, timeFormats[index] || String(index), parseTime); },
  AFTime_KeystrokeEx: function (format) { checkDate(document.event, String(format), parseTime); },

  AFSpecial_Format: function (kind) {
    var event = document.event, text = toText(event.value);
    if (text !== "") event.value = printMask(specialMask(kind, text), text);
  },
  AFSpecial_Keystroke: function (kind) {
    var event = document.event, text = mergeChange(event);
    if (text === "") return;
    var isRight = event.willCommit ? specialDigits[kind].test(text.replace(/[-() .]/g, "")) : /^[-\d() .]*$/.test(text);
    if (!isRight) reject(event, wrongFormat);
  },
  AFSpecial_KeystrokeEx: function (mask) {
    var event = document.event, text = mergeChange(event);
    if (text === "") return;
    var isLong = text.length > mask.length || (event.willCommit && text.length < mask.length);
    if (isLong || !fitsMask(text, mask)) reject(event, wrongFormat + " (" + mask + ")");
  },

  AFRange_Validate: function (hasLowest, lowest, hasHighest, highest) {
    var event = document.event, number = readNumber(event.value);
    if (number === null) return;
    if ((hasLowest && number < lowest) || (hasHighest && number > highest)) {
      showAlert("Invalid value: it must be " + (hasLowest ? "at least " + lowest : "") +
          (hasLowest && hasHighest ? " and " : "") + (hasHighest ? "at most " + highest : ""));
      event.rc = false;
    }
  },

  AFSimple: function (name, a, b) {
    var result = calculations[name](Number(a), Number(b));
    return name === "AVG" ? result / 2 : result;
  },
  AFSimple_Calculate: function (name, names) {
    var numbers = fieldsOf(listOf(names)).map(function (field) { return readNumber(field.valueAsString) || 0; });
    var result = numbers.length > 0 ? numbers.reduce(function (a, b) { return calculations[name](a, b); }) : 0;
    if (name === "AVG" && numbers.length > 0) result /= numbers.length;
    document.event.value = roundOff(result);
  }
});
