import { AgentUtils, type DeviceType } from '../agent.ts';
import { Logger } from '../logger.ts';
import { frameworkStrings } from '../strings/index.ts';
import { type BindingTemplateEngine, loadTemplateEngine, type TemplateEngineOptions } from '../templateEngine.ts';
import { type LocaleBundle, loadBundle } from './localeBundle.ts';
import { replaceStrings, type StringGroup } from './stringGroup.ts';

/** Loads what it needs for a locale, and returns what puts it to use. */
export type LocaleFollower = (locale: string) => Promise<() => void>;

/** Another way to evaluate binding expressions than the framework's own. */
export interface ExpressionEvaluator {
  createEvaluator(expression: string): { evaluate(contexts: readonly unknown[]): unknown };
}

class FrameworkConfig {
  readonly #strings: StringGroup = {};
  readonly #followers = new Set<LocaleFollower>();
  readonly #stringsListeners = new Set<(texts: StringGroup) => void>();
  #locale = 'en';
  /** The locale asked for last, while it loads. */
  #nextLocale = this.#locale;
  #findWordsLocale: (() => string) | undefined;
  #evaluator: ExpressionEvaluator | undefined;

  constructor(strings: LocaleBundle<StringGroup>) {
    void this.addStrings(strings);
  }

  getLocale(): string {
    return this.#locale;
  }

  /** The locale whose words for days, months and millions the page shows. */
  getWordsLocale(): string {
    return this.#findWordsLocale?.() ?? this.#locale;
  }

  /** For an application whose texts are in another language than that of its user, who still writes numbers and dates there. */
  setWordsLocale(find: (() => string) | undefined): void {
    this.#findWordsLocale = find;
  }

  /** Calls back once the texts and data of the locale are in use, unless another one was asked for in the meantime. */
  setLocale(locale: string, callback?: () => void): void {
    this.#nextLocale = locale;
    this.#switchTo(locale, callback).catch((error) => {
      if (this.#nextLocale === locale) this.#nextLocale = this.#locale;
      Logger.error('Config.setLocale: the locale "%s" is not in use: %o', locale, error);
    });
  }

  /** For data that goes with the locale. Settles when that of the current one is in use. */
  async followLocale(follower: LocaleFollower): Promise<void> {
    this.#followers.add(follower);
    const locale = this.#nextLocale;
    const use = await follower(locale);
    if (this.#nextLocale === locale) use();
  }

  /** Texts of the current locale, in place: what is written into its groups is found by every later look. */
  getConfigBundle(): StringGroup {
    return this.#strings;
  }

  /** Adds to the texts: English at once; settles when those of the current locale are in use. */
  async addStrings(strings: LocaleBundle<StringGroup>): Promise<void> {
    this.#useStrings(strings.root);
    // Dozens of topics are English alone, and have no part in a change of the locale.
    if (strings.locales) await this.followLocale((locale) => this.#loadStrings(strings, locale));
  }

  /**
   * Hands on all texts that are put to use from now on, to code that has others for their places. Returns a function
   * that ends it.
   */
  followStrings(listener: (texts: StringGroup) => void): () => void {
    this.#stringsListeners.add(listener);
    return () => void this.#stringsListeners.delete(listener);
  }

  getDeviceType(): DeviceType {
    return AgentUtils.getAgentInfo().deviceType;
  }

  /** Components take their phone layout on "phone". */
  getDeviceRenderMode(): DeviceType {
    return this.getDeviceType();
  }

  /** "enabled" while a program drives the page. */
  getAutomationMode(): 'enabled' | 'disabled' {
    return navigator.webdriver ? 'enabled' : 'disabled';
  }

  /** Where a file of the framework stands: below "kxs/" beside the start page. */
  getResourceUrl(path: string): string {
    return new URL(path, new URL('kxs/', document.baseURI)).href;
  }

  getExpressionEvaluator(): ExpressionEvaluator | undefined {
    return this.#evaluator;
  }

  setExpressionEvaluator(evaluator: ExpressionEvaluator | undefined): void {
    this.#evaluator = evaluator;
  }

  __getTemplateEngine(options: TemplateEngineOptions): Promise<BindingTemplateEngine> {
    return loadTemplateEngine.current(options);
  }

  async #switchTo(locale: string, callback?: () => void): Promise<void> {
    // Throws when there can't be such a locale. Nothing could be formatted in it.
    Intl.getCanonicalLocales(locale.replaceAll('_', '-'));
    const uses = await Promise.all([...this.#followers].map((follower) => follower(locale)));
    if (this.#nextLocale !== locale) return;
    this.#locale = locale;
    for (const use of uses) use();
    callback?.();
  }

  async #loadStrings(strings: LocaleBundle<StringGroup>, locale: string): Promise<() => void> {
    // The application may write its own texts while these load, and they have to stay.
    const before = structuredClone(this.#strings);
    const texts = await loadBundle(strings, locale);
    return () => this.#useStrings(texts, before);
  }

  #useStrings(texts: StringGroup, before?: StringGroup): void {
    replaceStrings(this.#strings, texts, before);
    for (const listener of this.#stringsListeners) listener(texts);
  }
}

export const Config = new FrameworkConfig(frameworkStrings);
