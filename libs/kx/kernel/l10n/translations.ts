import { Config } from './config.ts';
import { fillPattern, type PatternParameters } from './pattern.ts';
import { findString, type StringGroup } from './stringGroup.ts';

function isParameters(value: unknown): value is PatternParameters {
  return typeof value === 'object' && value !== null;
}

class FrameworkTranslations {
  #bundle: StringGroup | undefined;

  /** Replaces the texts from the configuration. */
  setBundle(bundle: StringGroup | undefined): void {
    this.#bundle = bundle;
  }

  /**
   * Returns a text or a group of texts: "labels.save" is the text "save" in the group "labels". Changing the returned
   * group changes the texts that are used from then on.
   */
  getResource(key: string): string | StringGroup | undefined {
    return findString(this.#bundle ?? Config.getConfigBundle(), key);
  }

  /**
   * Returns a text with its placeholders filled, from one array or record, or from separate values. Returns the key if
   * it has no text.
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

  /** Returns a copy of a component's texts. */
  getComponentTranslations(name: string): StringGroup {
    const bundle = this.#bundle ?? Config.getConfigBundle();
    const group = Object.hasOwn(bundle, name) ? bundle[name] : undefined;
    return typeof group === 'object' ? { ...group } : {};
  }
}

export const Translations = new FrameworkTranslations();
