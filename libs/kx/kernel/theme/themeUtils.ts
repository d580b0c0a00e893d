import './index.css';
import { Logger } from '../logger.ts';
import { appendProbe, fontFamilyOf } from './probe.ts';

/** What the theme sends for a marker class. All callers share it. */
export type ThemeRecord = Readonly<Record<string, unknown>>;

/** Browsers quote and escape what they compute. Blanks go too, also inside values: the theme writes none. */
function cleanValue(text: string): string {
  return text.replace(/^['"]+|\s+|\\|;\s?\}|['"]$/g, '');
}

/** The theme may name a font before the text. */
function parseAfterFont(text: string): ThemeRecord | undefined {
  const comma = text.indexOf(',');
  if (comma < 0) return undefined;
  try {
    return JSON.parse(text.slice(comma + 2));
  } catch {
    return undefined;
  }
}

function parseRecord(marker: string, text: string): ThemeRecord {
  try {
    return JSON.parse(text);
  } catch (error) {
    const record = parseAfterFont(text);
    if (record) return record;
    Logger.error(`Error parsing json for selector ${marker}.\nString being parsed is ${text}. Error is:\n`, error);
    throw error;
  }
}

class ThemeReader {
  /** By marker class; null where the theme sends nothing. */
  readonly #records = new Map<string, ThemeRecord | null>();
  #headFont: string | undefined;
  readonly #variables = new Map<string, string>();

  /** What the theme sends for a marker class as its font family, or null. Throws when that is no JSON. */
  parseJSONFromFontFamily(marker: string): ThemeRecord | null {
    if (typeof document === 'undefined') return null;
    let record = this.#records.get(marker);
    if (record === undefined) {
      record = this.#readRecord(marker);
      this.#records.set(marker, record);
    }
    return record;
  }

  getThemeName(): string | undefined {
    return this.#readThemeText('name');
  }

  getThemeTargetPlatform(): string | undefined {
    return this.#readThemeText('targetPlatform');
  }

  /** Values of custom properties of the page, in the order of their names; empty where the theme sets none. */
  getCachedCSSVarValues(names: readonly string[]): string[] {
    return names.map((name) => {
      let value = this.#variables.get(name);
      if (value === undefined) {
        value = cleanValue(getComputedStyle(document.documentElement).getPropertyValue(name));
        this.#variables.set(name, value);
      }
      return value;
    });
  }

  /** After this the theme is read again. */
  clearCache(): void {
    this.#records.clear();
    this.#headFont = undefined;
    this.#variables.clear();
  }

  /** Called before bindings are applied. There is one theme, which comes with the framework. */
  verifyThemeVersion(): void {}

  #readThemeText(member: string): string | undefined {
    const text = this.parseJSONFromFontFamily('kx-theme-json')?.[member];
    return typeof text === 'string' ? text : undefined;
  }

  #readRecord(marker: string): ThemeRecord | null {
    this.#headFont ??= fontFamilyOf(document.head);
    const probe = appendProbe(marker);
    try {
      const font = fontFamilyOf(probe);
      if (font === this.#headFont) {
        Logger.warn(
          'parseJSONFromFontFamily: When the selector ',
          marker,
          ' is applied the font-family read off the dom element is ',
          font,
          '. The parent dom elment has the same font-family value.',
          ' This is interpreted to mean that no value was sent down for selector ',
          marker,
          '. Null will be returned.',
        );
        return null;
      }
      const text = cleanValue(font);
      return text ? parseRecord(marker, text) : null;
    } finally {
      probe.remove();
    }
  }
}

export const ThemeUtils = new ThemeReader();
