import { AgentUtils, type DeviceType } from '../agent.ts';
import { Logger } from '../logger.ts';
import { frameworkStrings } from '../strings/index.ts';
import { type BindingTemplateEngine, loadTemplateEngine, type TemplateEngineOptions } from '../templateEngine.ts';
import { type LocaleBundle, loadBundle } from './localeBundle.ts';
import { replaceStrings, type StringGroup } from './stringGroup.ts';

/** Loads data for a locale. Returns a function that puts the data into use. */
export type LocaleFollower = (locale: string) => Promise<() => void>;

interface LocaleListener {
  readonly listener: () => void;
  readonly prepare: (() => void) | undefined;
}

/** Evaluates binding expressions in place of the framework's own evaluator. */
export interface ExpressionEvaluator {
  createEvaluator(expression: string): { evaluate(contexts: readonly unknown[]): unknown };
}

class FrameworkConfig {
  readonly #strings: StringGroup = {};
  readonly #followers = new Set<LocaleFollower>();
  readonly #stringsListeners = new Set<(texts: StringGroup) => void>();
  readonly #localeListeners = new Set<LocaleListener>();
  #locale = 'en';
  /** Last requested locale, which may still be loading. */
  #nextLocale = this.#locale;
  #findWordsLocale: (() => string) | undefined;
  #evaluator: ExpressionEvaluator | undefined;

  constructor(strings: LocaleBundle<StringGroup>) {
    void this.addStrings(strings);
  }

  getLocale(): string {
    return this.#locale;
  }

  /** Returns the locale for the words in formatted dates and numbers, such as names of months and "million". */
  getWordsLocale(): string {
    return this.#findWordsLocale?.() ?? this.#locale;
  }

  /**
   * Sets a separate locale for the words in formatted dates and numbers. For applications whose texts are in another
   * language than the user's locale, which still determines how numbers and dates are written.
   */
  setWordsLocale(find: (() => string) | undefined): void {
    this.#findWordsLocale = find;
  }

  /**
   * Switches the locale. Calls back when its texts and data are in use, unless another locale was requested in the
   * meantime.
   */
  setLocale(locale: string, callback?: () => void): void {
    this.#nextLocale = locale;
    this.#switchTo(locale, callback).catch((error) => {
      if (this.#nextLocale === locale) this.#nextLocale = this.#locale;
      Logger.error('Failed to switch to the locale "%s": %o', locale, error);
    });
  }

  /**
   * Calls `listener` after each change of the locale, to format values again, and `prepare` directly before, while
   * typed texts can still be parsed. Returns a function that removes both.
   */
  onLocaleChange(listener: () => void, prepare?: () => void): () => void {
    const entry = { listener, prepare };
    this.#localeListeners.add(entry);
    return () => void this.#localeListeners.delete(entry);
  }

  /** Adds a follower that loads data for each locale. Resolves when the data of the current locale is in use. */
  async followLocale(follower: LocaleFollower): Promise<void> {
    this.#followers.add(follower);
    const locale = this.#nextLocale;
    const apply = await follower(locale);
    if (this.#nextLocale === locale) apply();
  }

  /** Returns the texts of the current locale. Changes to the returned groups affect all later lookups. */
  getConfigBundle(): StringGroup {
    return this.#strings;
  }

  /** Adds texts. English is available immediately. Resolves when the texts of the current locale are in use. */
  async addStrings(strings: LocaleBundle<StringGroup>): Promise<void> {
    this.#useStrings(strings.root);
    // Dozens of groups exist only in English, so they don't need to follow the locale.
    if (strings.locales) await this.followLocale((locale) => this.#loadStrings(strings, locale));
  }

  /**
   * Calls the listener with all texts that are put into use from now on, so that the application can replace some of
   * them again. Returns a function that removes the listener.
   */
  followStrings(listener: (texts: StringGroup) => void): () => void {
    this.#stringsListeners.add(listener);
    return () => void this.#stringsListeners.delete(listener);
  }

  getDeviceType(): DeviceType {
    return AgentUtils.getAgentInfo().deviceType;
  }

  /** Components use their phone layout if this is "phone". */
  getDeviceRenderMode(): DeviceType {
    return this.getDeviceType();
  }

  /** "enabled" while a program controls the browser. */
  getAutomationMode(): 'enabled' | 'disabled' {
    return navigator.webdriver ? 'enabled' : 'disabled';
  }

  /** Returns the URL of a framework file. These files are in "kxs/", next to the start page. */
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
    // Throws if the locale is invalid. Otherwise, formatting would fail later.
    Intl.getCanonicalLocales(locale.replaceAll('_', '-'));
    const applyFunctions = await Promise.all([...this.#followers].map((follower) => follower(locale)));
    if (this.#nextLocale !== locale) return;
    for (const { prepare } of [...this.#localeListeners]) prepare?.();
    this.#locale = locale;
    for (const apply of applyFunctions) apply();
    for (const { listener } of [...this.#localeListeners]) listener();
    callback?.();
  }

  async #loadStrings(strings: LocaleBundle<StringGroup>, locale: string): Promise<() => void> {
    // The application may change texts while these are loading. Its changes must be kept.
    const textsBeforeLoading = structuredClone(this.#strings);
    const texts = await loadBundle(strings, locale);
    return () => this.#useStrings(texts, textsBeforeLoading);
  }

  #useStrings(texts: StringGroup, textsBeforeLoading?: StringGroup): void {
    replaceStrings(this.#strings, texts, textsBeforeLoading);
    for (const listener of this.#stringsListeners) listener(texts);
  }
}

export const Config = new FrameworkConfig(frameworkStrings);
