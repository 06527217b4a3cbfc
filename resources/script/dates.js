// Dates as text. A format holds yyyy yy mmmm mmm mm m dddd ddd dd d HH H hh h MM M ss s tt t; other characters, and
// those behind a backslash, stand for themselves.

var monthNames = ["January", "February", "March", "April", "May", "June", "July", "August", "September", "October",
  "November", "December"];
var dayNames = ["Sunday", "Monday", "Tuesday", "Wednesday", "Thursday", "Friday", "Saturday"];
var formatPattern = /\\.|y{4}|yy|m{1,4}|d{1,4}|HH?|hh?|MM?|ss?|tt?|[^]/g;

function pad(number, width) {
  var text = String(number);
  while (text.length < width) text = "0" + text;
  return text;
}

var dateWriters = {
  yyyy: function (d) { return pad(d.getFullYear(), 4); },
  yy: function (d) { return pad(d.getFullYear() % 100, 2); },
  mmmm: function (d) { return monthNames[d.getMonth()]; },
  mmm: function (d) { return monthNames[d.getMonth()].substring(0, 3); },
  mm: function (d) { return pad(d.getMonth() + 1, 2); },
  m: function (d) { return String(d.getMonth() + 1); },
  dddd: function (d) { return dayNames[d.getDay()]; },
  ddd: function (d) { return dayNames[d.getDay()].substring(0, 3); },
  dd: function (d) { return pad(d.getDate(), 2); },
  d: function (d) { return String(d.getDate()); },
  HH: function (d) { return pad(d.getHours(), 2); },
  H: function (d) { return String(d.getHours()); },
  hh: function (d) { return pad(d.getHours() % 12 || 12, 2); },
  h: function (d) { return String(d.getHours() % 12 || 12); },
  MM: function (d) { return pad(d.getMinutes(), 2); },
  M: function (d) { return String(d.getMinutes()); },
  ss: function (d) { return pad(d.getSeconds(), 2); },
  s: function (d) { return String(d.getSeconds()); },
  tt: function (d) { return d.getHours() < 12 ? "am" : "pm"; },
  t: function (d) { return d.getHours() < 12 ? "a" : "p"; }
};

function printDate(format, date) {
  return format.replace(formatPattern, function (part) {
    if (part.length > 1 && part.charAt(0) === "\\") return part.charAt(1);
    return dateWriters.hasOwnProperty(part) ? dateWriters[part](date) : part;
  });
}

function fullYear(text) {
  var year = Number(text);
  if (text.length > 2) return year;
  return year < 50 ? 2000 + year : 1900 + year;
}

function findMonth(text) {
  var start = text.substring(0, 3).toLowerCase();
  for (var i = 0; i < 12; ++i)
    if (monthNames[i].substring(0, 3).toLowerCase() === start) return i + 1;
  return 0;
}

// Null for a day that no calendar has, such as February 30.
function makeDate(parts) {
  var date = new Date(parts.year, parts.month - 1, parts.day, parts.hour, parts.minute, parts.second);
  date.setFullYear(parts.year);
  var exists = date.getMonth() === parts.month - 1 && date.getDate() === parts.day && parts.hour < 24 &&
      parts.minute < 60 && parts.second < 60;
  return exists ? date : null;
}

// What a text doesn't say is taken from today; the day is the first when it says a month but no day.
function emptyParts() {
  var today = new Date();
  return { year: today.getFullYear(), month: today.getMonth() + 1, day: today.getDate(), hour: 0, minute: 0, second: 0 };
}

function setAfternoon(parts, text) {
  if (/^p/i.test(text) && parts.hour < 12) parts.hour += 12;
  if (/^a/i.test(text) && parts.hour === 12) parts.hour = 0;
}

// What each part of a format matches in a text, and what it says.
var dateReaders = {
  yyyy: ["(\\d{4})", function (p, text) { p.year = Number(text); }],
  yy: ["(\\d{2})", function (p, text) { p.year = fullYear(text); }],
  mmmm: ["([a-z]{3,})", function (p, text) { p.month = findMonth(text); }],
  mm: ["(\\d{1,2})", function (p, text) { p.month = Number(text); }],
  dddd: ["([a-z]{3,})", function () {}],
  dd: ["(\\d{1,2})", function (p, text) { p.day = Number(text); }],
  HH: ["(\\d{1,2})", function (p, text) { p.hour = Number(text); }],
  MM: ["(\\d{1,2})", function (p, text) { p.minute = Number(text); }],
  ss: ["(\\d{1,2})", function (p, text) { p.second = Number(text); }],
  tt: ["([ap]m?)", function (p, text) { p.afternoon = text; }]
};
[["mmm", "mmmm"], ["m", "mm"], ["ddd", "dddd"], ["d", "dd"], ["H", "HH"], ["hh", "HH"], ["h", "HH"], ["M", "MM"],
  ["s", "ss"], ["t", "tt"]].forEach(function (same) {
  dateReaders[same[0]] = dateReaders[same[1]];
});

// The date that the text says in exactly this format, or null.
function scanDate(format, text) {
  var readers = [];
  var pattern = format.replace(formatPattern, function (part) {
    if (dateReaders.hasOwnProperty(part)) {
      readers.push(dateReaders[part][1]);
      return dateReaders[part][0];
    }
    return part.substring(part.length - 1).replace(/[\\^$.*+?()[\]{}|\/]/, "\\$&");
  });
  var found = new RegExp("^\\s*" + pattern + "\\s*$", "i").exec(text);
  if (!found) return null;
  var parts = emptyParts();
  if (/m/.test(format) && !/d/.test(format)) parts.day = 1;
  readers.forEach(function (read, i) { read(parts, found[i + 1]); });
  setAfternoon(parts, parts.afternoon);
  return makeDate(parts);
}

// The order of year, month and day in a format: "mdy".
function orderOf(format) {
  var order = "";
  format.replace(/\\./g, "").replace(/[ymd]/g, function (letter) {
    if (order.indexOf(letter) < 0) order += letter;
  });
  return order || "mdy";
}

// People write dates as they like. The format tells only in which order the numbers are meant.
function parseDate(format, text) {
  var exact = scanDate(format, text);
  if (exact) return exact;
  var parts = emptyParts();
  var rest = text.replace(/(\d{1,2}):(\d{1,2})(?::(\d{1,2}))?\s*([ap]m?\b)?/i, function (all, h, m, s, afternoon) {
    parts.hour = Number(h);
    parts.minute = Number(m);
    parts.second = Number(s || 0);
    setAfternoon(parts, afternoon);
    return " ";
  });
  return parseDay(parts, orderOf(format), rest) ? makeDate(parts) : null;
}

function parseDay(parts, order, text) {
  var numbers = text.match(/\d+/g) || [];
  var word = (text.match(/[a-z]{3,}/gi) || []).filter(findMonth)[0];
  if (word) {
    parts.month = findMonth(word);
    order = order.replace("m", "");
  }
  if (numbers.length === 1 && word) order = numbers[0].length > 2 ? "y" : order.replace("y", "") || "d";
  if (numbers.length === 2 && !word) order = numbers[1].length > 2 ? "my" : order.replace("y", "");
  if (numbers.length === 3 && numbers[0].length > 2) order = "ymd";
  if (numbers.length === 0 || numbers.length !== order.length) return false;
  if (order.indexOf("d") < 0) parts.day = 1;
  numbers.forEach(function (number, i) {
    if (order.charAt(i) === "y") parts.year = fullYear(number);
    else parts[order.charAt(i) === "m" ? "month" : "day"] = Number(number);
  });
  return true;
}
