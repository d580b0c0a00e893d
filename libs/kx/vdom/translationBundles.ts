import { bundleLocales, matchTranslationBundle, type TranslationBundle } from 'vdom-components';
import { Config } from '../kernel/l10n/config.ts';
import type { TranslationBundleMap } from './definition.ts';

/** One load for all elements. */
const bundles = new Map<string, Promise<TranslationBundle>>();

/** The texts of a component in the language of the framework. */
export async function loadTranslationBundles(
  loaders: TranslationBundleMap,
): Promise<Readonly<Record<string, TranslationBundle>>> {
  const locale = matchTranslationBundle([Config.getLocale()], bundleLocales);
  const loaded = Object.entries(loaders).map(async ([id, load]) => {
    const key = `${id} ${locale}`;
    let bundle = bundles.get(key);
    if (!bundle) {
      bundle = load(locale);
      bundles.set(key, bundle);
      // The next element tries again.
      bundle.catch(() => bundles.delete(key));
    }
    return [id, await bundle] as const;
  });
  return Object.fromEntries(await Promise.all(loaded));
}
