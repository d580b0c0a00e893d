/** Signs that depend on the locale, the numbering system or the currency. */
export type PatternSign = 'currency' | 'percent' | 'perMill' | 'minus';

/** Literal text and signs before or after the digits. */
export type Affix = readonly (string | { readonly sign: PatternSign })[];

export interface Affixes<Side = Affix> {
  readonly prefix: Side;
  readonly suffix: Side;
}

/** Number of digits, and how they are grouped. */
export interface DigitPattern {
  readonly minimumIntegerDigits: number;
  readonly minimumFractionDigits: number;
  readonly maximumFractionDigits: number;
  /** Number of digits in the group next to the decimal separator. 0 without groups. */
  readonly groupingSize: number;
  /** Number of digits in the other groups. */
  readonly groupingSize0: number;
  /** 0 if the number isn't written in scientific notation. */
  readonly minExponentDigits: number;
}

export interface NumberPattern extends DigitPattern {
  /** Style that the signs define. If there are several, the last one counts. Undefined without such a sign. */
  readonly style: 'currency' | 'percent' | 'perMill' | undefined;
  readonly positive: Affixes;
  /** Undefined if negative numbers only have an additional minus sign. */
  readonly negative: Affixes | undefined;
}

interface Subpattern {
  readonly prefix: Affix[number][];
  digits: string;
  readonly suffix: Affix[number][];
}

/** Matches an apostrophe, a quoted text, digits, a currency sign, or any other character. */
const tokens = /''|'((?:[^']|'')*)'|([#0,.]+(?:[Ee]0*)?)|¤¤?|./gsu;

const digitGrammar = /^([#,]*[0,]*)(?:\.(0*#*))?(?:E(0+))?$/i;

const signs: ReadonlyMap<string, PatternSign> = new Map([
  ['¤', 'currency'],
  ['¤¤', 'currency'],
  ['%', 'percent'],
  ['‰', 'perMill'],
  ['-', 'minus'],
]);

const malformed = (pattern: string) => new SyntaxError(`The number pattern "${pattern}" is malformed.`);

function readSubpatterns(pattern: string): { positive: Subpattern; negative: Subpattern | undefined } {
  const positive: Subpattern = { prefix: [], digits: '', suffix: [] };
  let negative: Subpattern | undefined;
  for (const [token, quoted, digits] of pattern.matchAll(tokens)) {
    const current = negative ?? positive;
    if (digits !== undefined) {
      current.digits += digits;
    } else if (token === ';') {
      if (!current.digits || negative) throw malformed(pattern);
      negative = { prefix: [], digits: '', suffix: [] };
    } else if (token === "'") {
      throw malformed(pattern);
    } else {
      const sign = signs.get(token);
      const text = quoted?.replaceAll("''", "'") ?? (token === "''" ? "'" : token);
      (current.digits ? current.suffix : current.prefix).push(sign ? { sign } : text);
    }
  }
  return { positive, negative };
}

function readDigits(pattern: string, digits: string): DigitPattern {
  const [match, whole = '', fraction, exponent = ''] = digitGrammar.exec(digits) ?? [];
  const groups = whole.split(',');
  const groupingSize = groups.length > 1 ? (groups.at(-1) ?? '').length : 0;
  if (match === undefined || (groups.length > 1 && !groupingSize)) throw malformed(pattern);
  const minimumIntegerDigits = whole.replace(/[^0]/g, '').length;
  const minimumFractionDigits = (fraction ?? '').replace(/[^0]/g, '').length;
  // With "#.##", a number has at least one digit before the separator. With ".##", it has at least one after it.
  const isOptional = fraction !== undefined && match.includes('#') && !minimumIntegerDigits && !minimumFractionDigits;
  return {
    minimumIntegerDigits: isOptional && whole ? 1 : minimumIntegerDigits,
    minimumFractionDigits: isOptional && !whole ? 1 : minimumFractionDigits,
    maximumFractionDigits: (fraction ?? '').length,
    groupingSize,
    groupingSize0: (groups.length > 2 && groups.at(-2)?.length) || groupingSize,
    minExponentDigits: exponent.length,
  };
}

const styleSignsOf = ({ prefix, suffix }: Affixes) =>
  [...prefix, ...suffix].flatMap((part) => (typeof part === 'string' || part.sign === 'minus' ? [] : part.sign));

/** Parses a Unicode LDML decimal pattern, such as "#,##0.00 ¤;(#,##0.00 ¤)". */
export function parsePattern(pattern: string): NumberPattern {
  const { positive, negative } = readSubpatterns(pattern);
  const styleSigns = [styleSignsOf(positive), negative ? styleSignsOf(negative) : []];
  if (styleSigns.some((subpatternSigns) => subpatternSigns.filter((sign) => sign !== 'currency').length > 1))
    throw malformed(pattern);
  return {
    ...readDigits(pattern, positive.digits),
    style: styleSigns.flat().at(-1),
    positive,
    negative,
  };
}
