import { isPlainRecord } from '../../kernel/plainRecord.ts';
import { splitOutsideBrackets } from './cssValues.ts';

/** Style properties by name, either "fontSize" or "font-size", for the inline style of an element. */
export type Css = Readonly<Record<string, string | number | null | undefined>>;

/** Returns the properties of a style text, in order. Omits those without a name or a value. */
export function readStyleText(text: string | undefined): readonly (readonly [name: string, value: string])[] {
  const parts = [...splitOutsideBrackets(text ?? '', /;/)];
  const pairs: [string, string][] = [];
  while (parts.length > 0) {
    const part = parts.shift() ?? '';
    const colon = part.indexOf(':');
    const name = part.slice(0, Math.max(0, colon)).trim();
    let value = part.slice(colon + 1).trim();
    // A data URL can contain semicolons before its comma. The text was split there, so this joins the parts again.
    while (/data:image\/[^,]*$/.test(value) && parts.length > 0) value += `;${parts.shift()}`;
    if (name && value) pairs.push([name, value]);
  }
  return pairs;
}

/** Converts "font-size" to "fontSize". Custom properties keep their names. */
export function camelCase(name: string): string {
  return name.startsWith('--') ? name : name.replace(/-([a-z])/g, (_, letter: string) => letter.toUpperCase());
}

export function hyphenated(name: string): string {
  return name.startsWith('--') ? name : name.replace(/([a-z])([A-Z])/g, '$1-$2').toLowerCase();
}

const isCssValue = (value: unknown) => (value ?? undefined) === undefined || /string|number/.test(typeof value);

/** Whether a value from the options can be read as a style. */
export function isCss(value: unknown): value is string | Css {
  return typeof value === 'string' || (isPlainRecord(value) && Object.values(value).every(isCssValue));
}
