import { lazyTable } from '../data/lazy.ts';

/** The ten digits from 0 on of each numbering system except the Latin one. */
export const numeringSystems = lazyTable<readonly string[]>(
  Intl.supportedValuesOf('numberingSystem').filter((system) => system !== 'latn'),
  (system) => {
    const format = new Intl.NumberFormat(`en-u-nu-${system}`);
    return Array.from({ length: 10 }, (_, digit) => format.format(digit));
  },
);

/** Converts the digits of a numbering system to Latin ones. Doesn't change other characters. */
export function getLatnDigits(text: string, system: string): string {
  const digits = numeringSystems[system];
  if (!digits) return text;
  return Array.from(text, (character) => {
    const digit = digits.indexOf(character);
    return digit < 0 ? character : digit;
  }).join('');
}

export function padZeros(value: number, width: number): string {
  return `${value < 0 ? '-' : ''}${String(Math.abs(value)).padStart(width, '0')}`;
}

export function zeroPad(text: string, width: number, atStart: boolean): string {
  return atStart ? text.padStart(width, '0') : text.padEnd(width, '0');
}

export function trimRightZeros(text: string): string {
  return text.replace(/0+$/, '');
}
