type Ranges = readonly (readonly [from: number, to: number])[];

const arabic: Ranges = [[0x600, 0x6ff]];
const devanagariAndThai: Ranges = [
  [0x900, 0x97f],
  [0xe00, 0xe7f],
];
const hangul: Ranges = [
  [0x1100, 0x11ff],
  [0x3130, 0x318f],
  [0xa960, 0xa97f],
  [0xac00, 0xd7ff],
];
/** Chinese characters and Japanese syllables, and related symbols. */
const chineseAndJapanese: Ranges = [
  [0x2e80, 0x2fdf],
  [0x3000, 0x312f],
  [0x3190, 0x31ff],
  [0x3300, 0x4dbf],
  [0x4e00, 0x9fff],
  [0xf900, 0xfaff],
  [0x1b000, 0x1b0ff],
  [0x1f200, 0x1f2ff],
  [0x20000, 0x2a6df],
  [0x2a700, 0x2b73f],
  [0x2b740, 0x2b81f],
  [0x2b820, 0x2ceaf],
  [0x2f800, 0x2fa1f],
];

/** Halves of a surrogate pair whose other half is missing. */
const surrogates: Ranges = [[0xd800, 0xdfff]];

const isIn = (ranges: Ranges, code: number) => ranges.some(([from, to]) => code >= from && code <= to);
const firstCharacter = (name: string) => Array.from(name)[0] ?? '';

/** Returns the text that an avatar shows for a name: initials, if they are common in the script. */
export function getInitials(firstName: string | null | undefined, lastName: string | null | undefined): string {
  const [first, last] = [firstName ?? '', lastName ?? ''];
  const firstCode = first.codePointAt(0) ?? 0;
  if (isIn(arabic, firstCode)) return '';
  if (isIn(devanagariAndThai, firstCode)) return firstCharacter(first);
  if (isIn(hangul, firstCode)) return first;
  const lastCode = last.codePointAt(0) ?? firstCode;
  if (isIn(chineseAndJapanese, lastCode)) return last;
  if (isIn(surrogates, lastCode)) return '';
  return `${firstCharacter(first)}${firstCharacter(last)}`.toUpperCase();
}
