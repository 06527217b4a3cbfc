// Colours: an array with the name of the space and the parts from 0 to 1, such as ["RGB", 1, 0, 0]; ["T"] is none.

var colorParts = { T: 0, G: 1, RGB: 3, CMYK: 4 };

var toRGB = {
  G: function (c) { return [c[1], c[1], c[1]]; },
  RGB: function (c) { return c.slice(1); },
  CMYK: function (c) {
    return [1, 2, 3].map(function (i) { return 1 - Math.min(1, c[i] + c[4]); });
  }
};

var fromRGB = {
  T: function () { return ["T"]; },
  G: function (c) { return ["G", 0.3 * c[0] + 0.59 * c[1] + 0.11 * c[2]]; },
  RGB: function (c) { return ["RGB"].concat(c); },
  CMYK: function (c) {
    var black = 1 - Math.max(c[0], c[1], c[2]);
    return ["CMYK"].concat(c.map(function (part) { return 1 - part - black; }), black);
  }
};

function isColor(value) {
  return Array.isArray(value) && colorParts[value[0]] === value.length - 1;
}

function convertColor(value, space) {
  if (!isColor(value) || value[0] === "T" || value[0] === space || !fromRGB[space]) return value;
  return fromRGB[space](toRGB[value[0]](value));
}

defineAll(document, {
  color: {
    transparent: ["T"], black: ["G", 0], white: ["G", 1], dkGray: ["G", 0.25], gray: ["G", 0.5], ltGray: ["G", 0.75],
    red: ["RGB", 1, 0, 0], green: ["RGB", 0, 1, 0], blue: ["RGB", 0, 0, 1],
    cyan: ["CMYK", 1, 0, 0, 0], magenta: ["CMYK", 0, 1, 0, 0], yellow: ["CMYK", 0, 0, 1, 0],

    convert: convertColor,
    equal: function (a, b) {
      if (!isColor(a) || !isColor(b)) return false;
      if (a[0] !== "T" && b[0] !== "T") b = convertColor(b, a[0]);
      return a.length === b.length && a.every(function (part, i) { return part === b[i]; });
    }
  }
});
