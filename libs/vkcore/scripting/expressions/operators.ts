/** Precedence of the operators. Higher values are evaluated first. */
export const precedence = {
  '||': 1,
  '&&': 2,
  '==': 3,
  '!=': 3,
  '===': 3,
  '!==': 3,
  '<': 4,
  '<=': 4,
  '>': 4,
  '>=': 4,
  '-': 5,
} as const;

export type Operator = keyof typeof precedence;

const dateText = /^\d{4}-\d\d-\d\d(T\d\d:\d\d.*)?$/;

/**
 * Returns the time of a date in milliseconds. Without a time of day, that's midnight in the user's time zone, like
 * "[$sysdate]". Undefined for values that aren't dates.
 */
function toTime(value: unknown): number | undefined {
  if (typeof value !== 'string' || !dateText.test(value)) return undefined;
  const time = Date.parse(value.includes('T') ? value : `${value}T00:00:00`);
  return Number.isNaN(time) ? undefined : time;
}

/** Converts two dates to times, whatever their formats. Leaves other values unchanged. */
function toComparable(left: unknown, right: unknown): readonly [unknown, unknown] {
  const times = [toTime(left), toTime(right)] as const;
  return times[0] === undefined || times[1] === undefined ? [left, right] : times;
}

/** Servers, records and definitions may represent the same code as a number, a flag or a text. */
function isSame(one: unknown, other: unknown): boolean {
  const [left, right] = toComparable(one ?? null, other ?? null);
  if (left === null || right === null) return left === right;
  return typeof left === 'number' || typeof right === 'number'
    ? Number(left) === Number(right)
    : String(left) === String(right);
}

/**
 * Returns a negative number if the left value comes first. NaN if a value is missing, so that no comparison is true.
 */
function compare(one: unknown, other: unknown): number {
  const [left, right] = toComparable(one ?? Number.NaN, other ?? Number.NaN);
  const areTexts = typeof left === 'string' && typeof right === 'string';
  if (!areTexts || (isNumeric(left) && isNumeric(right))) return Number(left) - Number(right);
  return left === right ? 0 : left < right ? -1 : 1;
}

const isNumeric = (text: string) => text.trim() !== '' && !Number.isNaN(Number(text));

/** All operators except `||` and `&&`, which may skip their right side. */
export const operations: Readonly<Record<Exclude<Operator, '||' | '&&'>, (left: unknown, right: unknown) => unknown>> =
  {
    '==': isSame,
    '!=': (left, right) => !isSame(left, right),
    '===': isSame,
    '!==': (left, right) => !isSame(left, right),
    '<': (left, right) => compare(left, right) < 0,
    '<=': (left, right) => compare(left, right) <= 0,
    '>': (left, right) => compare(left, right) > 0,
    '>=': (left, right) => compare(left, right) >= 0,
    /** For two dates, the milliseconds between them. */
    '-': (left, right) => {
      const [from, subtracted] = toComparable(left, right);
      return Number(from) - Number(subtracted);
    },
  };
