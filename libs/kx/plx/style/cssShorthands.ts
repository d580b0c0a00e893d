import { colorOfName } from './colorNames.ts';
import { CSSColorUtils } from './cssColorUtils.ts';
import { leadingCall, splitOutsideBrackets } from './cssValues.ts';

const namedWidths: ReadonlyMap<string, string> = new Map([
  ['thin', '2'],
  ['medium', '4'],
  ['thick', '6'],
]);

/** Used for the margin "auto". */
export const AUTO_MARGIN = '8';

export const beginsWithNumber = (text: string): boolean => /^[-+]?\.?\d/.test(text);

const splitWords = (value: string) => splitOutsideBrackets(value, /\s/);

/** Functions that split the value of a shorthand, such as "1px 2px", into the values of the sides. */
export const sideItems = {
  padding: splitWords,
  margin: (value: string): readonly string[] => splitWords(value).map((item) => (item === 'auto' ? AUTO_MARGIN : item)),
  'border-width': (value: string): readonly string[] =>
    splitWords(value).map((item) => namedWidths.get(item) ?? (beginsWithNumber(item) ? item : '0px')),
  'border-color': (value: string): readonly string[] => {
    const colors: string[] = [];
    let rest = value;
    let count = -1;
    while (count < colors.length) {
      count = colors.length;
      rest = CSSColorUtils.parseLeadingColor(rest, colors);
    }
    return colors;
  },
} as const;

export type SidesShorthand = keyof typeof sideItems;

interface Border {
  readonly width?: string | undefined;
  readonly color?: string | undefined;
}

/** Returns the width and color of a border. Ignores its style, since the toolkit draws all borders as solid lines. */
export function readBorder(value: string): Border {
  if (value.trim() === 'none') return { width: '0' };
  let width: string | undefined;
  let color: string | undefined;
  for (const item of splitWords(value)) {
    const named = colorOfName(item);
    if (named || item.startsWith('#')) color = named ?? CSSColorUtils.parseHexColor(item);
    else if (leadingCall(item)) color = item.replace(/\s*([(),])\s*/g, '$1');
    else if (namedWidths.has(item) || beginsWithNumber(item)) width = namedWidths.get(item) ?? item;
  }
  return { width, color };
}

/** Returns one radius for all corners, or a horizontal and a vertical one. */
export function readRadius(value: string): string {
  const [horizontal = '', ...others] = value.split('/');
  const radius = (item = '') => (beginsWithNumber(item) ? item : '0px');
  const vertical = others.length === 1 ? splitWords(others[0] ?? '') : [];
  const first = radius(splitWords(horizontal)[0]);
  return vertical.length === 1 ? `${first} ${radius(vertical[0])}` : first;
}

/** Combines the words for both directions into one if possible, such as "repeat-x". */
export function readRepeat(value: string): string {
  const [horizontal, vertical, ...others] = splitWords(value);
  if (vertical === undefined || others.length > 0) return value;
  if (horizontal === vertical) return vertical;
  if (horizontal === 'repeat' && vertical === 'no-repeat') return 'repeat-x';
  return horizontal === 'no-repeat' && vertical === 'repeat' ? 'repeat-y' : value;
}

/** Returns the value of a color. Returns undefined for other words, such as "inherit". */
export function readColor(value: string): string | undefined {
  const text = value.trim();
  const isColor = text.startsWith('#') || leadingCall(text) !== undefined;
  return colorOfName(text) ?? (isColor ? value : undefined);
}
