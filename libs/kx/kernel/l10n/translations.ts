import { Config } from './config.ts';
import { fillPattern, type PatternParameters } from './pattern.ts';
import { findString, type StringGroup } from './stringGroup.ts';

function isParameters(value: unknown): value is PatternParameters {
  return typeof value === 'object' && value !== null;
}

class FrameworkTranslations {
  #bundle: StringGroup | undefined;

  /** Texts to use instead of the configuration's. */
  setBundle(bundle: StringGroup | undefined): void {
    this.#bundle = bundle;
  }

  /** A text, or a group whose texts may be replaced; "labels.save" is the text "save" of the group "labels". */
  getResource(key: string): string | StringGroup | undefined {
    return findString(this.#bundle ?? Config.getConfigBundle(), key);
  }

  /**
   * The text with its placeholders filled: from one list or record, or from single values by their number. A key without
   * a text comes back as it is.
   */
  getTranslatedString(key: string, ...parameters: readonly unknown[]): string {
    const pattern = this.getResource(key);
    if (pattern === undefined) return key;
    if (typeof pattern !== 'string') return '';
    const [first] = parameters;
    return fillPattern(pattern, parameters.length === 1 && isParameters(first) ? first : parameters);
  }

  applyParameters(pattern: string | null | undefined, parameters?: PatternParameters | null): string {
    return fillPattern(pattern ?? '', parameters ?? {});
  }

  /** A copy of the texts of one component. */
  getComponentTranslations(name: string): StringGroup {
    const bundle = this.#bundle ?? Config.getConfigBundle();
    const group = Object.hasOwn(bundle, name) ? bundle[name] : undefined;
    return typeof group === 'object' ? { ...group } : {};
  }
}

export const Translations = new FrameworkTranslations();
