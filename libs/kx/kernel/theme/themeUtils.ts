import './index.css';
import { Logger } from '../logger.ts';
import { appendProbe, fontFamilyOf } from './probe.ts';

/** Settings that the theme defines for a marker class. All callers share the same object. */
export type ThemeRecord = Readonly<Record<string, unknown>>;

/**
 * Removes the quotes and escapes that browsers add to computed values. Also removes spaces, even inside values, since
 * the theme contains none.
 */
function cleanValue(text: string): string {
  return text.replace(/^['"]+|\s+|\\|;\s?\}|['"]$/g, '');
}

/** Parses a record that comes after the name of a font. */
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
  /** Settings by marker class. Null if the theme has none. */
  readonly #records = new Map<string, ThemeRecord | null>();
  #headFont: string | undefined;
  readonly #variables = new Map<string, string>();

  /**
   * Returns the settings that the theme stores in the font family of a marker class, or null. Throws if they aren't
   * valid JSON.
   */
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

  /**
   * Returns the values of custom CSS properties, in the order of `names`. Empty for properties that the theme doesn't
   * set.
   */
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

  /** Makes the next calls read the theme again. */
  clearCache(): void {
    this.#records.clear();
    this.#headFont = undefined;
    this.#variables.clear();
  }

  /** Called before bindings are applied. Does nothing, because the only theme is part of the framework. */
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
