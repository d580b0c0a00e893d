/** What all components of a tree know of their user and of their surroundings. */
export interface Environment {
  readonly user: User;
  readonly theme: Theme;
  /** By the id of the bundle. */
  readonly translations?: Translations;
}

export interface User {
  /** A language tag. */
  readonly locale: string;
  readonly direction: 'ltr' | 'rtl';
  readonly forcedColors: 'active' | 'none';
}

export interface Theme {
  readonly name: string;
  readonly colorScheme: string;
  readonly scale: string;
}

/** The texts of a component in one language, by key. */
export type TranslationBundle = Readonly<Record<string, unknown>>;

type Translations = Readonly<Record<string, TranslationBundle>>;

export interface EnvironmentOverrides {
  readonly user?: Partial<User>;
  readonly theme?: Partial<Theme>;
  readonly translations?: Translations;
}

/** What the page says of its user. */
export function readUser(root: HTMLElement): User {
  const colors = globalThis.matchMedia?.('(forced-colors: active)');
  return {
    locale: root.getAttribute('lang') || 'en',
    direction: root.getAttribute('dir') === 'rtl' ? 'rtl' : 'ltr',
    forcedColors: colors?.matches ? 'active' : 'none',
  };
}

/** Asks the page each time: the app gives it a language and a direction long after this module has loaded. */
export const pageEnvironment: Environment = {
  get user() {
    return readUser(document.documentElement);
  },
  theme: { name: 'fernwick', colorScheme: 'light', scale: 'lg' },
};

export function mergeEnvironments(base: Environment, overrides: EnvironmentOverrides): Environment {
  return {
    user: { ...base.user, ...overrides.user },
    theme: { ...base.theme, ...overrides.theme },
    translations: mergeTranslations(base.translations ?? {}, overrides.translations ?? {}),
  };
}

function mergeTranslations(base: Translations, overrides: Translations): Translations {
  const merged = Object.entries(overrides).map(([id, bundle]) => {
    const outer = base[id];
    return [id, outer ? { ...outer, ...bundle } : bundle];
  });
  return { ...base, ...Object.fromEntries(merged) };
}
