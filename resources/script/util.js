// The object `util`: numbers, dates and masks as text.

// 0 "1,234.56", 1 "1234.56", 2 "1.234,56", 3 "1234,56", 4 "1'234.56"
var separators = [[",", "."], ["", "."], [".", ","], ["", ","], ["'", "."]];

function groupDigits(digits, separator) {
  return separator ? digits.replace(/\B(?=(\d{3})+$)/g, separator) : digits;
}

// Without its sign.
function formatNumber(number, decimals, style) {
  var marks = separators[style] || separators[0];
  var parts = Math.abs(number).toFixed(Math.max(0, Math.min(decimals, 15))).split(".");
  if (!/^\d+$/.test(parts[0])) return parts.join(marks[1]);  // 1e+21 and more
  parts[0] = groupDigits(parts[0], marks[0]);
  return parts.join(marks[1]);
}

// %[,STYLE][flags][width][.precision]type, where the type is d, f, s or x
var printfPattern = /%(,[0-4])?([+ 0#]*)(\d*)(?:\.(\d+))?([dfsx])|%%/g;

function printNumber(number, style, flags, precision, type) {
  if (type === "d") number = number < 0 ? Math.ceil(number) : Math.floor(number);
  var sign = number < 0 ? "-" : flags.indexOf("+") >= 0 ? "+" : flags.indexOf(" ") >= 0 ? " " : "";
  var decimals = type === "d" ? 0 : precision === undefined ? 6 : Number(precision);
  return sign + formatNumber(number, decimals, style ? Number(style.charAt(1)) : 1);
}

function printArgument(value, style, flags, width, precision, type) {
  var text;
  if (type === "s") text = precision === undefined ? String(value) : String(value).substring(0, Number(precision));
  else if (type === "x") text = (flags.indexOf("#") >= 0 ? "0x" : "") + Math.floor(Number(value)).toString(16);
  else text = printNumber(Number(value), style, flags, precision, type);
  var missing = Math.min(Number(width), 1000) - text.length;
  if (missing <= 0) return text;
  if (type === "s" || flags.indexOf("0") < 0) return new Array(missing + 1).join(" ") + text;
  return text.replace(/^(0x|[-+ ])?/, "$&" + new Array(missing + 1).join("0"));
}

// A mask: ? one character, X a letter or digit, A a letter, 9 a digit, * all that remains; > and < change the case from
// there on, = keeps it; a backslash takes the next character as it is.
var maskTests = { "?": /[^]/, X: /[0-9a-z]/i, A: /[a-z]/i, "9": /[0-9]/ };

function printMask(mask, source) {
  var result = "", position = 0, changeCase = String;
  for (var i = 0; i < mask.length; ++i) {
    var sign = mask.charAt(i);
    if (sign === "*") {
      result += changeCase(source.substring(position));
      position = source.length;
    } else if (maskTests.hasOwnProperty(sign)) {
      while (position < source.length && !maskTests[sign].test(source.charAt(position))) ++position;
      if (position >= source.length) break;
      result += changeCase(source.charAt(position++));
    } else if (sign === ">") {
      changeCase = function (text) { return text.toUpperCase(); };
    } else if (sign === "<") {
      changeCase = function (text) { return text.toLowerCase(); };
    } else if (sign === "=") {
      changeCase = String;
    } else {
      result += sign === "\\" ? mask.charAt(++i) : sign;
    }
  }
  return result;
}

var numberedDateFormats = ["D:yyyymmddHHMMss", "yyyy.mm.dd HH:MM:ss", "m/d/yy h:MM:ss tt"];

defineAll(document, {
  util: {
    printd: function (format, date) {
      if (!(date instanceof Date) || isNaN(date.getTime())) throw new TypeError("util.printd needs a date");
      return printDate(typeof format === "number" ? numberedDateFormats[format] || "" : String(format), date);
    },
    printf: function (format) {
      var values = arguments, next = 1;
      return String(format).replace(printfPattern, function (all, style, flags, width, precision, type) {
        return type ? printArgument(values[next++], style, flags, width, precision, type) : "%";
      });
    },
    printx: function (format, source) { return printMask(String(format), String(source)); },
    scand: function (format, text) {
      return scanDate(typeof format === "number" ? numberedDateFormats[format] || "" : String(format), String(text));
    },
    byteToChar: function (byte) { return String.fromCharCode(byte & 255); },
    charToByte: function (text) { return String(text).charCodeAt(0) & 255; },
    spansToXML: function (spans) {
      return (spans || []).map(function (span) { return span.text; }).join("");
    },
    xmlToSpans: function (text) { return [{ text: String(text).replace(/<[^>]*>/g, "") }]; }
  }
});
defineIdle(document.util, "crackURL iconStreamFromIcon readFileIntoStream streamFromString stringFromStream");
