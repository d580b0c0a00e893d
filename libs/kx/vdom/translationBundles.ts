import { bundleLocales, matchTranslationBundle, type TranslationBundle } from 'vdom-components';
import { Config } from '../kernel/l10n/config.ts';
import { tagsFor } from '../kernel/l10n/localeBundle.ts';
import { Logger } from '../kernel/logger.ts';
import type { TranslationBundleMap } from './definition.ts';

/** Loaded only once for all elements. */
const bundles = new Map<string, Promise<TranslationBundle>>();

function loadOnce(key: string, load: () => Promise<TranslationBundle>): Promise<TranslationBundle> {
  let bundle = bundles.get(key);
  if (!bundle) {
    bundle = load();
    bundles.set(key, bundle);
    // If loading fails, the next element tries again.
    bundle.catch(() => bundles.delete(key));
  }
  return bundle;
}

/** Returns the texts of a component in the language of the framework, or in English if loading fails. */
export async function loadTranslationBundles(
  loaders: TranslationBundleMap,
): Promise<Readonly<Record<string, TranslationBundle>>> {
  const current = Config.getLocale();
  // Only the longer forms of "zh-TW" show that it's written in the script "Hant".
  const locale = matchTranslationBundle([current, ...tagsFor(current).toReversed()], bundleLocales);
  const loaded = Object.entries(loaders).map(async ([id, load]) => {
    const bundle = loadOnce(`${id} ${locale}`, () => load(locale)).catch((error) => {
      Logger.error('Failed to load the texts of "%s" for "%s": %o', id, locale, error);
      return load(null);
    });
    return [id, await bundle] as const;
  });
  return Object.fromEntries(await Promise.all(loaded));
}
