/** Signs that each locale, numbering system or currency writes in its own way. */
export type PatternSign = 'currency' | 'percent' | 'perMill' | 'minus';

/** What stands before or after the digits: literal text and signs. */
export type Affix = readonly (string | { readonly sign: PatternSign })[];

export interface Affixes<Side = Affix> {
  readonly prefix: Side;
  readonly suffix: Side;
}

/** How many digits a number has, and how they are grouped. */
export interface DigitPattern {
  readonly minimumIntegerDigits: number;
  readonly minimumFractionDigits: number;
  readonly maximumFractionDigits: number;
  /** Digits of the group next to the decimal separator; 0 without groups. */
  readonly groupingSize: number;
  /** Digits of the further groups. */
  readonly groupingSize0: number;
  /** 0 when the number is not written in scientific form. */
  readonly minExponentDigits: number;
}

export interface NumberPattern extends DigitPattern {
  /** What the signs make of the number, the last one counting; missing when it stays what it is. */
  readonly style: 'currency' | 'percent' | 'perMill' | undefined;
  readonly positive: Affixes;
  /** Missing when negative numbers only have a minus sign more. */
  readonly negative: Affixes | undefined;
}

interface Subpattern {
  readonly prefix: Affix[number][];
  digits: string;
  readonly suffix: Affix[number][];
}

/** An apostrophe, a quoted text, digits, a currency sign, or any other character. */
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
  // With "#.##" a number has at least a digit before the separator, with ".##" one after it.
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

const signsOf = ({ prefix, suffix }: Affixes) =>
  [...prefix, ...suffix].flatMap((part) => (typeof part === 'string' || part.sign === 'minus' ? [] : part.sign));

/** Reads a decimal pattern in the notation of the Unicode LDML, such as "#,##0.00 ¤;(#,##0.00 ¤)". */
export function parsePattern(pattern: string): NumberPattern {
  const { positive, negative } = readSubpatterns(pattern);
  const signs = [signsOf(positive), negative ? signsOf(negative) : []];
  if (signs.some((ofOne) => ofOne.filter((sign) => sign !== 'currency').length > 1)) throw malformed(pattern);
  return {
    ...readDigits(pattern, positive.digits),
    style: signs.flat().at(-1),
    positive,
    negative,
  };
}
