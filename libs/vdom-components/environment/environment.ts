/** The user's settings, the theme and the translations that all components of a tree share. */
export interface Environment {
  readonly user: User;
  readonly theme: Theme;
  /** By id of the bundle. */
  readonly translations?: Translations;
}

export interface User {
  /** Language tag, such as "en-US". */
  readonly locale: string;
  readonly direction: 'ltr' | 'rtl';
  readonly forcedColors: 'active' | 'none';
}

export interface Theme {
  readonly name: string;
  readonly colorScheme: string;
  readonly scale: string;
}

/** Texts of a component in one language, by key. */
export type TranslationBundle = Readonly<Record<string, unknown>>;

type Translations = Readonly<Record<string, TranslationBundle>>;

export interface EnvironmentOverrides {
  readonly user?: Partial<User>;
  readonly theme?: Partial<Theme>;
  readonly translations?: Translations;
}

/** Reads the user's settings from the root element of the page. */
export function readUser(root: HTMLElement): User {
  const colors = globalThis.matchMedia?.('(forced-colors: active)');
  return {
    locale: root.getAttribute('lang') || 'en',
    direction: root.getAttribute('dir') === 'rtl' ? 'rtl' : 'ltr',
    forcedColors: colors?.matches ? 'active' : 'none',
  };
}

/** Reads the page each time, since the app sets its language and direction long after this module has loaded. */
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
